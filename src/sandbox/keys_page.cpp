/*
 * Supplies the title and subtitle of the keys page; buildKeysUi adds nothing.
 */
#include "sandbox/sim_view.h"
void SimView::buildKeysUi() {}
std::string SimView::keysTitle() const { return "Keyboard & mouse"; }
std::string SimView::keysSubtitle() const { return "See and change every key"; }
