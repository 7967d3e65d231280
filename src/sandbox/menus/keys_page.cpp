/*
 * Lays out the key map as a list, unless its question is showing.
 */
#include "sandbox/menus/keys_page.h"

void KeysPage::layOut() {
  if (sim.keyMap.layOutQuestion(sheet)) return;
  top(sim.controls.title());
  beginList(600, 34);
  endList(sim.keyMap.layOut(sheet, list, listScroll));
}
