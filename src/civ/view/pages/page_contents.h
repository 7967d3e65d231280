// What stands on the pages that this area has itself. Each function draws through the rows of view.pages,
// from the cursor down; those that take an id do what the page's buttons ask for and say whether it was one
// of them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class CivView;

namespace PageContents {

void research(CivView& view);
bool researchUi(CivView& view, int id);

void empire(CivView& view);
bool empireUi(CivView& view, int id);

void fleet(CivView& view);

void market(CivView& view);
bool marketUi(CivView& view, int id);

void goals(CivView& view);

void drop(CivView& view);
bool dropUi(CivView& view, int id);

void ascension(CivView& view);

}  // namespace PageContents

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
