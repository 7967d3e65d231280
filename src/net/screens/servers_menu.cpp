/*
 * Lists the found games a page at a time and turns the row that is chosen back into a game to
 * join. fill and command share online.serverPage and both derive the page size from the number of
 * games, so a row's id means the same game in both while the list stays as it is. command only
 * counts the page up or down, and the next fill brings the number back into range.
 */
#include "net/screens/servers_menu.h"

#include <algorithm>
#include <string>

#include "civ/rules/words.h"
#include "net/screens/address_page.h"
#include "net/screens/server_list.h"
#include "sandbox/menus/online_commands.h"

ServersMenu::ServersMenu(OnlineScreens& online) : OnlineMenu(online) {
  previousPage = Cmd::FOUND_PREV;
  nextPage = Cmd::FOUND_NEXT;
}

void ServersMenu::fill(Column& column) {
  // Rounds up: 7 games at 3 a page make (7 + 2) / 3 = 3 pages. No games make no pages, and the
  // clamp below still gives page 0.
  const int n = count(), rows = onPage(), pages = (n + rows - 1) / rows;
  int& page = online.serverPage;
  page = std::clamp(page, 0, std::max(0, pages - 1));
  const int first = page * rows, end = std::min(n, first + rows);
  for (int i = first; i < end; ++i) {
    const FoundGame& game = online.serverRows[size_t(i)];
    column.add(Cmd::FOUND_GAME + i - first, game.name, serverRowSub(game), Icon::GALAXY, i == 0).disabled =
        game.version != PROTOCOL_VERSION;
  }
  if (pages > 1) {
    const std::string at = "Page " + std::to_string(page + 1) + " of " + std::to_string(pages);
    const std::string more = std::to_string(n - end) + " more";
    const auto [previous, next] = column.pair({Cmd::FOUND_PREV, "Previous", at, Icon::CROSS},
                                              {Cmd::FOUND_NEXT, "Next", more, Icon::GALAXY});
    previous.disabled = page == 0;
    next.disabled = page == pages - 1;
  }
  const bool busy = online.searching;
  column
      .add(Cmd::SEARCH_GAMES, busy ? "Searching..." : "Search again",
           busy     ? "Looking on Wi-Fi, public relays and private servers"
           : n == 0 ? "No games found yet"
                    : ::count(n, "game found", "games found"),
           Icon::PLANET, n == 0)
      .disabled = busy;
  column.add(Cmd::ADD_SERVER, "Add private server",
             std::to_string(online.settings.privateServers().size()) +
                 " saved; direct connection without public relay listing",
             Icon::GALAXY);
  column.add(Cmd::PAGE_BACK, "Back", {}, Icon::CROSS);
}

bool ServersMenu::command(int id) {
  if (id >= Cmd::FOUND_GAME && id < Cmd::FOUND_GAME + onPage()) {
    // The id holds only the place on the page: with serverPage 2 and 3 rows, the second row is
    // game 2 * 3 + 1 = 7.
    const int at = online.serverPage * onPage() + id - Cmd::FOUND_GAME;
    // An id beyond the last game joins nothing but still counts as handled.
    if (at < count()) online.join(FoundGame(online.serverRows[size_t(at)]));
    return true;
  }
  switch (id) {
    case Cmd::FOUND_PREV: --online.serverPage; return true;
    case Cmd::FOUND_NEXT: ++online.serverPage; return true;
    case Cmd::SEARCH_GAMES: online.findServers(); return true;
    case Cmd::ADD_SERVER: AddressPage::open(online, false); return true;
    default: return OnlineMenu::command(id);
  }
}
