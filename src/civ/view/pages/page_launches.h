#pragma once

#include <string>
#include <vector>

class CivView;

// The launches that the player has put off, and the one being aimed, ready to join them.
class LaunchPlans {
 public:
  explicit LaunchPlans(CivView& view) : view(view) {}

  void draw();
  bool onUi(int id);

 private:
  void capture();
  void drawCaptured();
  void drawQueue();
  void drawHistory();

  CivView& view;
  struct Launch {
    int sys = -1;  // none is captured
    int kind = 0;
    std::string site, destination;
    double day = 0;
  };
  Launch captured;
  std::vector<int> rows;  // ids of the plans on show
};
