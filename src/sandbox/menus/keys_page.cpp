// The key map as a page of the options.
#include "sandbox/sim_view.h"

void SimView::buildKeysUi() {
  topBack(keysTitle());
  pages.listRect = keyMap.build(pages.listScroll, pages.listScrollMax);
}

std::string SimView::keysTitle() const { return std::string(controls.title()); }
std::string SimView::keysSubtitle() const { return "See and change every key"; }
