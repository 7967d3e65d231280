/*
 * Serves what the tables have in common: the sortable header, the order of the rows and the way
 * from a button id to its handler. A tap on a header changes the stored order of one table, and
 * inOrder applies it when the table is next drawn. The tables supply their sort keys through a
 * callback and get back row indexes, so the underlying lists are never rearranged.
 */
#include "civ/view/pages/ledgers.h"

#include <algorithm>
#include <numeric>

#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/row_commands.h"
#include "store/text.h"

// Indexed by the table's number and then by the column, so the rows must follow the Table values.
// Column 0 holds the name, on which inOrder falls back for ties.
const std::array<std::array<std::string_view, 4>, Ledgers::TABLES> Ledgers::COLUMNS{{
    {"World", "People", "Credits", "Status"},
    {"Ship", "Kind", "Route", "Status"},
    {"Line", "Jumps", "Loads", "Risk"},
    {"Craft", "Kind", "Where", "Status"},
}};

bool Ledgers::onUi(int id) {
  // An entry is a first id, a count and a handler. The counts go with the drawing limits: 200 for
  // worlds, 300 for craft, 400 for ships, and 200 for 50 docks with four kinds each. Sorting has
  // 40, ten for each table.
  static constexpr RowCommand<Ledgers> COMMANDS[] = {
      {Cmd::TABLE_SORT, 40, &Ledgers::sortBy},         {Cmd::WORLD_GO, 200, &Ledgers::goToWorld},
      {Cmd::WORLD_SUPPLY, 200, &Ledgers::supplyWorld}, {Cmd::WORLD_DROP, 200, &Ledgers::dropOnWorld},
      {Cmd::CRAFT_GO, 300, &Ledgers::goToCraft},       {Cmd::CRAFT_DROP, 300, &Ledgers::dropFromCraft},
      {Cmd::LINE_OPEN, 200, &Ledgers::openLine},       {Cmd::LINE_REROUTE, 200, &Ledgers::rerouteLine},
      {Cmd::DOCK_BUILD, 200, &Ledgers::build},         {Cmd::SHIP_HULL, 1, &Ledgers::openHull},
      {Cmd::SHIP_WEAPON, 1, &Ledgers::openWeapon},     {Cmd::SHIP_DESIGNS, 1, &Ledgers::openDesigns},
      {Cmd::VESSEL_ROUTE, 400, &Ledgers::routeShip},   {Cmd::VESSEL_DRIVE, 400, &Ledgers::driveShip},
      {Cmd::VESSEL_REFIT, 400, &Ledgers::refitShip},   {Cmd::VESSEL_CONVOY, 400, &Ledgers::holdShip},
      {Cmd::VESSEL_SCRAP, 400, &Ledgers::scrapShip},
  };
  return obey(*this, COMMANDS, id);
}

void Ledgers::header(Table table) {
  const auto& titles = COLUMNS[table];
  const Order order = orders[table];
  LedgerRow row(view, 0, 30);
  const float width = (row.width() - 15) / 4;
  for (int column = 0; column < 4; ++column) {
    const std::string title(titles[size_t(column)]);
    const bool chosen = column == order.column;
    // Ten ids are set aside per table, which sortBy divides out again: table 2, column 3 gives 23,
    // then 23 / 10 = 2 and 23 % 10 = 3.
    const int id = Cmd::TABLE_SORT + 10 * table + column;
    const float left = float(column) * (width + 5);
    row.button(id, {chosen ? title + (order.descending ? " ▼" : " ▲") : title, Icon::NONE, chosen}, left, 0,
               left + width, 30);
    view.help->add(
        id, "Sort by " + lower(title),
        "Tap to sort the table by this column; tap again to flip the order. Status puts what needs "
        "you first.");
  }
}

void Ledgers::sortBy(size_t button) {
  Order& order = orders[button / 10];
  const int column = int(button % 10);
  // Only four of a table's ten ids have a column; the rest are ignored.
  if (column >= 4) return;
  // A second tap on a column flips it. A new column starts descending, with the largest or most
  // urgent on top, except the name, which starts from A.
  order = column == order.column ? Order{column, !order.descending} : Order{column, column > 0};
}

std::vector<size_t> Ledgers::inOrder(Table table, size_t rows,
                                     const std::function<Key(size_t row, int column)>& key) const {
  // Compares numbers first and text only when they are equal, so a key can use either or both.
  const auto compare = [](const Key& a, const Key& b) {
    if (a.number != b.number) return a.number < b.number ? -1 : 1;
    return utf16Compare(a.text, b.text);
  };
  const auto [column, descending] = orders[table];
  // Names are always needed to settle ties; the second list stays empty when sorting by name.
  std::vector<Key> names(rows), keys(column > 0 ? rows : 0);
  for (size_t row = 0; row < rows; ++row) {
    names[row] = key(row, 0);
    if (column > 0) keys[row] = key(row, column);
  }
  const std::vector<Key>& chosen = column > 0 ? keys : names;

  std::vector<size_t> order(rows);
  std::iota(order.begin(), order.end(), size_t(0));
  std::stable_sort(order.begin(), order.end(), [&, descending = descending](size_t a, size_t b) {
    // Only the chosen column is reversed. Descending, the keys 5, 5, 7 with the names B, A, C give
    // C, A, B: equal rows still run by name from A. Rows equal in both keep their original order,
    // as the sort is stable.
    if (const int by = compare(chosen[a], chosen[b])) return descending ? by > 0 : by < 0;
    return compare(names[a], names[b]) < 0;
  });
  return order;
}
