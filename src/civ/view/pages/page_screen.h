// The open page, as a screen over the shown system. Whatever sets Pages::open to another changes it, too.
#pragma once

#include <cstdint>
#include <vector>

#include "civ/view/civ_view.h"
#include "civ/view/pages/pages.h"
#include "ui/chart.h"
#include "ui/screen.h"

// Holds little state of its own: most overrides pass on to view.pages, or to its atlas while
// atlas() is true. Closing merely sets Pages::open to NONE, which makes over() true.
class PageScreen : public Screen, public Chart {
 public:
  explicit PageScreen(CivView& view) : Screen(view.sim), view(view) {}

  std::string_view name() const override { return view.pages->title(); }
  Cover cover() const override { return atlas() ? ALL : CONTROLS; }
  // Relies on Pages::NONE being zero.
  bool over() const override { return !view.pages->open; }
  float toastTop() const override { return float(kit.height) - 140 * kit.density; }
  bool leads(int id) const override;
  bool undoes(const Btn& control) const override;

  void layOut() override;
  void drawBehind(Canvas& canvas) const override;

  bool command(int id) override { return view.onUi(id); }
  // The simulation's shortcuts get the action only if the view hasn't used it.
  bool act(Controls::Act act) override { return view.act(act) || view.sim.shortcut(act); }
  void close() override { view.pages->open = Pages::NONE; }
  bool touch(const MotionEvent& event) override;
  bool wheel(float x, float y, float steps) override;
  bool scrolls() const override { return !atlas(); }
  void scrollBy(float pixels) override { view.pages->scrollBy(pixels); }

 private:
  // ---- the atlas, for the pad
  bool onShow() const override { return atlas(); }
  std::vector<Target> targets() const override;
  void moveInto(int id) override { view.pages->atlas.show(id); }
  int selected() const override;
  void deselect() override { view.pages->atlas.selected = -1; }
  void goOn() override { view.pages->atlas.start(view.civ()); }
  void pan(float dx, float dy) override { view.pages->atlas.pan(dx, dy); }
  void zoomAt(float factor, float x, float y) override { view.pages->atlas.zoomAt(factor, x, y); }

  // What slips() remembers of a press, to judge the next one by.
  struct Tap {
    float x = 0, y = 0;
    int id = 0;
    bool undoing = false;
    // Long before any real time, so the first tap never counts as a second one. It is halved
    // because subtracting INT64_MIN itself from an uptime would overflow.
    int64_t at = INT64_MIN / 2;
  };
  bool slips(float x, float y);
  // Both conditions are needed, since atlasShown can stay true while another page is open.
  bool atlas() const { return view.pages->open == Pages::RESEARCH && view.pages->atlasShown; }

  CivView& view;
  Tap tap;               // the last
  bool ignored = false;  // it is, to its end
};
