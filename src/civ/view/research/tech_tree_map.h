// The technology atlas: the research tree as a spiral galaxy that lights up as the civilization learns. It
// draws and moves itself, selects technologies, and asks the view around it for everything else.
#pragma once

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/civ.h"
#include "civ/view/commands.h"
#include "civ/view/research/atlas_host.h"
#include "civ/view/research/tech_tree_map_art.h"
#include "civ/view/research/tech_tree_map_layout.h"
#include "gfx/canvas.h"
#include "gfx/view.h"
#include "ui/ui_kit.h"

class TechTreeMap {
 public:
  explicit TechTreeMap(UiKit& kit) : TechTreeMap(kit, nobody) {}
  TechTreeMap(UiKit& kit, AtlasHost& host) : kit(kit), host(host), art(kit) {}

  void layOut(Sheet& sheet, const Civ& civ);        // moves it on by a frame, too
  void draw(Canvas& canvas, const Civ& civ) const;  // the map below its header and card
  bool touch(const MotionEvent& event, const Civ& civ);
  void onUi(int id, const Civ& civ);  // Cmd::ATLAS_...

  void zoomAt(float factor, float x, float y);
  void pan(float dx, float dy);
  void reset();
  void fly(float seconds);  // from the whole atlas to an arm and back

  // ---- for the pad
  struct Target {
    int id;
    float x, y, radius;
  };
  std::vector<Target> targets() const;                       // of the latest frame, on the screen or not
  int hitCircle(const Btn* button, float x, float y) const;  // the button's id where it takes a tap, else -1
  void show(int id);                                         // moves the target into view
  void showSelected() { bringSelected = true; }              // gently, clear of its card
  bool cardOf(int id) const;                                 // whether the card on show is this target's
  void start(const Civ& civ);                                // research of the selected technology

  int selected = -1;  // technology
  std::string hint;   // what to do here next, in place of how to move; may be empty

 private:
  friend struct AtlasPainter;
  friend struct AtlasHeader;
  static AtlasHost nobody;

  void glide();
  void prepare(const Civ& civ);
  void ease(const Civ& civ);
  void addNodes();
  void tap(float x, float y, const Civ& civ);
  void pinch(const MotionEvent& event);
  float wholeZoom() const;
  int selectedTarget() const;
  TechTreeLayout::Point wayIntoView(int id) const;
  bool wide() const;  // enough for a header of one row

  TechTreeLayout::Point middle() const;  // of the screen below the header
  TechTreeLayout::Point centre() const;  // of the atlas, on the screen
  TechTreeLayout::Point at(TechTreeLayout::Point place) const;
  float scale() const { return zoom * kit.density; }  // pixels to a map unit
  float nodeRadius() const { return TechTreeLayout::NODE_RADIUS * scale(); }

  UiKit& kit;
  AtlasHost& host;
  mutable AtlasArt art;  // keeps pictures
  TechTreeLayout layout;

  float zoom = START_ZOOM, minZoom = 0.16f;
  float panX = 0, panY = 0;      // of the atlas's centre from the middle
  float glideX = 0, glideY = 0;  // what a move to show something has left
  float headerHeight = 0, cardHeight = 0;
  bool bringSelected = false;
  int frame = 0;

  mutable std::array<Path, Tech::BRANCHES + 1> linkPaths;  // by colour; kept for their storage, as the boxes
  mutable std::vector<RectF> nameBoxes;

  // As of the latest frame.
  std::vector<int> nodes;                             // technologies drawn as nodes
  std::array<float, Tech::COUNT> light = darkness();  // 0 to 1, slowly following research; negative: unknown

  struct {
    float lastX = 0, lastY = 0, downX = 0, downY = 0, span = 0;
    bool dragged = false, pinching = false;
    int pressed = -1;
  } finger;

  static constexpr float START_ZOOM = 0.85f, MAX_ZOOM = 2.3f;
  static constexpr std::array<float, Tech::COUNT> darkness() {
    std::array<float, Tech::COUNT> all;
    all.fill(-1);
    return all;
  }
};
