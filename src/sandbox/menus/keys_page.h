// The key map as a page of the options.
#pragma once

#include "sandbox/menus/menu.h"

class KeysPage : public Menu {
 public:
  explicit KeysPage(SimView& sim) : Menu(sim) {}
  ~KeysPage() override { sim.keyMap.stopAsking(); }

  std::string_view name() const override { return "keys"; }
  Keys keys() const override { return sim.keyMap.asking() == Controls::NO_ACT ? BOUND : CODES; }
  float toastTop() const override {  // beside its rows, or below them
    const bool wide = 640 * kit.density <= float(kit.width);
    return wide ? 8 * kit.density : float(kit.height) - 80 * kit.density;
  }
  void frame() override { sim.keyMap.tick(); }
  void layOut() override;
  bool command(int id) override { return sim.keyMap.onUi(id) || Menu::command(id); }
  void key(int code) override { sim.keyMap.answer(Controls::canon(code), Controls::KEYS); }
};
