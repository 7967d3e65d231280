// The create-galaxy page: the settings beside a preview of the very galaxy that they make.
#pragma once

#include <string>
#include <string_view>

#include "sandbox/menus/menu.h"

class CreatePage : public Menu {
 public:
  explicit CreatePage(SimView& sim);

  std::string_view name() const override { return "create"; }
  void layOut() override;
  bool command(int id) override;
  void slide(int id, float share) override;
  void slid(int id) override;

 private:
  std::string previewStats() const;
  void drawPreview(Canvas& canvas) const;

  RectF preview;
};
