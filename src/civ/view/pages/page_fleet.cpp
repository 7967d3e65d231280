#include <fmt/format.h>

#include <algorithm>
#include <cmath>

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
    const double days = std::max(1.0, std::floor(ship.daysLeft + 0.5));
    page.text(fmt::format("{} → {} · {:.0f} days", ship.name, ship.toName, days), 0xFFFF8F5A, false, 12);
  }
}
