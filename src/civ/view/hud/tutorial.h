// Walks a new civilization through its first hours: a card that says what to do next and why, and a pulsing
// outline around the control or the world meant. Each step ends by itself once the player has done it. The
// same card explains the first famine or blackout.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "civ/rules/civ.h"
#include "gfx/path.h"
#include "ui/sheet.h"
#include "ui/ui_kit.h"
#include "world/bodies/body.h"

class CivView;

class Tutorial {
 public:
  enum Step : int {
    OVER = -1,
    STATION = 1,
    ORBITAL_AGE,
    MINING_RIG,
    FARM,
    HOME_SYSTEM,
    AUTOPILOT,
    FLY_ITSELF,
    NEXT_GOALS,
    SHORTAGE = 99,  // of food, power or repairs; stands aside of the others
  };

  explicit Tutorial(CivView& view) : view(view) {}

  void frame();                                          // takes the steps that are done
  float drawCard(Sheet& sheet, float width, float top);  // its height, 0 without one
  void drawCoach(Sheet& sheet);                          // around this frame's controls
  bool onUi(int id);
  void countHomeMoons();
  void keepInView();  // the station that has to be tapped, when home is shown close up

  int step() const;
  std::string text(int step) const;
  std::string onThisPage() const;  // what to do on the open page, or empty
  std::string why(int step) const;
  bool wants(int id) const;  // the outline shows this control
  BodyPtr wantedBody() const;

 private:
  bool shortageShown() const;
  void advance();
  void finish();
  bool done(int step) const;
  bool suggestAssist() const;
  // The panel of a selected body lies over the controls: it has to be closed first, unless it offers the
  // same.
  bool covered() const;
  bool launchesHere() const;
  std::string tap(std::string_view control) const;
  std::string launchText(std::string_view purpose) const;
  std::string aimText() const;
  std::string_view fasterHint() const;  // where the player may set the time
  std::string waiting(const std::string& what, double days) const;
  std::string waitFor(int step) const;  // why it can't be done now, or empty
  std::string researchWait(int tech) const;
  std::string priceWait(std::string_view what, const Civ::Cost& cost) const;
  std::string dropText() const;
  std::string flightText() const;
  bool longWait() const;           // for the autopilot's window
  Civ::CraftPtr station() const;   // to drop from
  Civ::CraftPtr underway() const;  // a station that is in no orbit yet
  bool dropping() const;           // something from it is on its way down
  bool astray(int step) const;     // what the step speaks of can't be tapped
  bool lostToView(const Body& body) const;
  int wantedPayload() const;
  bool onPage() const;  // the open page has what the step speaks of
  bool wantsLaunch(int id) const;
  bool wantsResearch(int id, int tech) const;
  bool wantsDrop(int id) const;
  bool wantsFlight(int id) const;

  CivView& view;
  Path arrow;
  bool wasOnMap = false;  // of research, in the frame before
  bool hidden = false;    // what the step speaks of lies under the controls, or beyond the screen
  float cardBottom = 0;

  // The first step, in the game with this serial number.
  struct FirstLaunch {
    int64_t game = 0;
    int before = 0;           // launches by hand in earlier games
    int64_t aimingSince = 0;  // 0: not yet
  };
  FirstLaunch& firstLaunch() const;
  mutable FirstLaunch first;
};
