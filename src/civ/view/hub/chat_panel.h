// The open chat, above its icon: a tab for each channel, the lines of one, and the field to type in. The game
// goes on around it.
#pragma once

#include "civ/view/civ_view.h"
#include "ui/screen.h"

class ChatPanel : public Screen {
 public:
  explicit ChatPanel(CivView& view) : Screen(view.sim), view(view) {}

  std::string_view name() const override { return "chat"; }
  Cover cover() const override { return NOTHING; }
  // A pad needs it to move about in the panel; keys go on flying.
  Controls::Context context() const override {
    return view.sim.input->mouseInUse() ? Controls::MAP : Controls::MENUS;
  }
  void layOut() override;
  bool leads(int id) const override;
  bool command(int id) override { return view.onUi(id); }
  bool touch(const MotionEvent& event) override;
  bool wheel(float x, float y, float steps) override;
  void scrollBy(float pixels) override;
  void close() override;
  void toNewest() { listScroll = listMost; }

 private:
  void drawTabs();
  void drawLines();
  void drawField();

  CivView& view;
  RectF panel;
  bool held = false;  // this touch began on it
};
