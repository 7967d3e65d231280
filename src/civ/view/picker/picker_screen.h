// The open option sheet, as a screen over pages and the galaxy map.
#pragma once

#include "civ/view/civ_view.h"
#include "civ/view/picker/picker.h"
#include "ui/screen.h"

class PickerScreen : public Screen {
 public:
  explicit PickerScreen(CivView& view) : Screen(view.sim), view(view) {}

  std::string_view name() const override { return "options of a choice"; }
  bool over() const override { return !view.picker->isOpen(); }
  float toastTop() const override { return 14 * kit.density; }
  void frame() override { view.picker->frame(); }
  void layOut() override { view.picker->layOut(sheet); }
  bool command(int id) override { return view.picker->onUi(id); }
  void close() override { view.picker->close(); }
  bool scrolls() const override { return true; }
  void scrollBy(float pixels) override { view.picker->scrollBy(pixels); }

 private:
  CivView& view;
};
