// What needs the player now, the most urgent first: the bar above names the first, a page lists them all.
#pragma once

#include <string>
#include <vector>

class CivView;

struct Alert {
  enum Leads : int { TO_SYSTEM, TO_SHIP, TO_RIVAL, TO_MARKET };  // where it is dealt with

  Leads leads = TO_SYSTEM;
  bool urgent = false;
  std::string title, detail;
  int place = -1;        // the system or rival
  std::string vessel{};  // the ship
};

class Alerts {
 public:
  explicit Alerts(CivView& view) : view(view) {}

  std::vector<Alert> list() const;
  void draw();  // the page, from its cursor down
  bool onUi(int id);

 private:
  void openList(size_t);
  void openAlert(size_t row);

  CivView& view;
  std::vector<Alert> shown;  // by the latest frame of the page
};
