// The star system on show, with the controls of the sandbox over it, or those of a civilization. It lies
// below all other screens.
#pragma once

#include <string>
#include <vector>

#include "sandbox/sim_view.h"
#include "ui/screen.h"
#include "world/catalogue/lore.h"

class SystemScreen : public Screen {
 public:
  explicit SystemScreen(SimView& sim) : Screen(sim), sim(sim) {}

  std::string_view name() const override { return "system"; }
  Cover cover() const override { return ALL; }
  bool over() const override { return false; }
  Controls::Context context() const override { return Controls::MAP; }
  float toastTop() const override;
  bool undoes(const Btn& control) const override;

  void layOut() override;
  void drawBehind(Canvas& canvas) const override { sim.drawSystem(canvas); }

  bool command(int id) override;
  bool act(Controls::Act act) override;
  bool back() override;
  bool touch(const MotionEvent& event) override;
  bool wheel(float x, float y, float steps) override;

 private:
  void layOutSandbox();
  void drawStatus();
  void contextRow(const RectF& row);  // what the tool needs
  void powerRow(const RectF& row);

  // ---- the panel of the selected body
  struct Level;
  struct ChipPlace {
    float x, width;
    int row;
  };
  void layOutBody();
  void renewStats();
  void fillTexts(const Level& level, float width);
  void placeControls(float left, float right);
  void drawBody();
  void leaveRoomFor(const RectF& panel);

  SimView& sim;

  struct {
    BodyPtr panelBody, statsBody;
    int statsFrame = 0;
    std::vector<std::string> stats, statLines, loreLines;
    std::vector<Lore::Res> chips;
    std::vector<ChipPlace> chipPlaces;  // of those that fit
    float headerTop = 0, loreTop = 0, statsTop = 0, chipsTop = 0, contentRight = 0;
    float loreHeight = 0, statsHeight = 0, chipsHeight = 0;
  } body;
};

// Pause, pace and following, and one more button at the end.
void clockRow(SimView& sim, const RectF& row, int lastId, Icon::Id lastIcon, std::string_view lastLabel,
              std::string_view unit = "per second");
