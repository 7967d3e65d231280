// The guidebook: everything found in this game as cards, and how much is still out there.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "sandbox/menus/menu.h"

struct GuideRow {
  enum Kind { HEAD, FOUND, UNKNOWN, MORE };
  Kind kind = HEAD;
  Icon::Id icon = Icon::NONE;
  std::string title, text, info;
  std::vector<std::string> lines;  // of the text
  float height = 0;
};

class GuidePage : public Menu {
 public:
  explicit GuidePage(SimView& sim) : Menu(sim) {}

  std::string_view name() const override { return "guide"; }
  // Below the view: none, for they would hide its first heads.
  float toastTop() const override { return float(kit.height) + 10 * kit.density; }
  void layOut() override;

 private:
  void drawRows();

  // Kept until the guide or the list's width changes.
  struct {
    int64_t serial = -1;
    int revision = -1;
    float width = 0, height = 0;
    std::vector<GuideRow> rows;
  } book;
};
