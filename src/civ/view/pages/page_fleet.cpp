/*
 * Stacks the dockyard, ship and craft ledgers on one page and ends with the starships under way,
 * if there are any.
 */
#include <algorithm>

#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/ledgers.h"
#include "civ/view/pages/page_contents.h"

void PageContents::fleet(CivView& view) {
  Pages& page = *view.pages;
  page.ledgers->dockyards();
  page.ledgers->ships();
  page.ledgers->craft();

  const auto& starships = view.civ().starships;
  if (!starships.empty()) page.heading("Starships in transit");
  for (const Starship& ship : starships) {
    // A ship due in less than a day, say 0.3, is still listed with 1.
    page.text(ship.name + " → " + ship.toName + " · " + wholeDays(std::max(1.0, ship.daysLeft)), 0xFFFF8F5A,
              false, 12);
  }
}
