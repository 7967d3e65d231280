/*
 * Lists the known relays three to a page, each with a button that adds or removes it, and offers
 * paging, a private relay and a refresh. Both fill() and command() fetch the rows anew from
 * OnlineScreens and find a relay by page and position, so the two must count alike. Whether a
 * relay is on comes from the settings, not from the rows.
 */
#include "net/screens/relays_menu.h"

#include <algorithm>
#include <string>

#include "net/screens/address_page.h"
#include "sandbox/menus/online_commands.h"

namespace {

constexpr int ON_PAGE = 3;

}  // namespace

RelaysMenu::RelaysMenu(OnlineScreens& online) : OnlineMenu(online) {
  previousPage = Cmd::RELAYS_PREV;
  nextPage = Cmd::RELAYS_NEXT;
}

void RelaysMenu::fill(Column& column) {
  const auto relays = online.relayRows();
  const auto chosen = online.settings.relays();
  // 7 relays give last = 6 / 3 = 2, hence pages 0 to 2; no relays give page 0.
  const int n = int(relays.size()), last = std::max(0, (n - 1) / ON_PAGE);
  page = std::clamp(page, 0, last);
  column.add(0, "Browse Relays", online.directoryStatus + " · + to add, - to remove", Icon::SYSTEM).disabled =
      true;

  // At most 18% of the column: one 300 units wide gets 54, one of 400 gets the full 68.
  const float toggle = std::min(68 * sim.density, 0.18f * (column.right - column.left));
  for (int i = page * ON_PAGE; i < std::min(n, (page + 1) * ON_PAGE); ++i) {
    const auto& relay = relays[size_t(i)];
    Btn& row =
        column.add(0, relay.name, relay.address + (relay.regionCode.empty() ? "" : " - " + relay.regionCode),
                   Icon::SYSTEM);
    row.disabled = true;
    const bool on = std::ranges::find(chosen, relay.address) != chosen.end();
    // Ids go by position on the page: the relay at index 4 stands on page 1 and gets TOGGLE_RELAY
    // + 1.
    sim.btn(Cmd::TOGGLE_RELAY + i % ON_PAGE, Kind::ACTION, Icon::NONE, on ? "−" : "+", false,
            row.rect.right - toggle, row.rect.top, row.rect.right, row.rect.bottom)
        .sub = on ? "Remove relay" : "Add relay";
    // Only now, since the toggle was placed by the row's full right edge.
    row.rect.right -= toggle + column.gap;
  }
  if (last > 0) {
    const std::string at = "Page " + std::to_string(page + 1) + " of " + std::to_string(last + 1);
    const auto [previous, next] = column.pair({Cmd::RELAYS_PREV, "Previous", at, Icon::CROSS},
                                              {Cmd::RELAYS_NEXT, "Next", {}, Icon::GALAXY});
    previous.disabled = page == 0;
    next.disabled = page == last;
  }
  column.add(Cmd::ADD_RELAY, "Add private relay", "IP/hostname and port", Icon::GALAXY);
  column
      .add(Cmd::RELAYS_REFRESH, online.directoryFetching ? "Refreshing..." : "Refresh public relays", {},
           Icon::PLANET)
      .disabled = online.directoryFetching;
  column.add(Cmd::PAGE_BACK, "Back to Multiplayer", {}, Icon::CROSS);
}

bool RelaysMenu::command(int id) {
  if (id >= Cmd::TOGGLE_RELAY && id < Cmd::TOGGLE_RELAY + ON_PAGE) {
    const auto relays = online.relayRows();
    // Reverses the numbering in fill(): page 1 and TOGGLE_RELAY + 1 give 3 + 1 = 4. The list may
    // have shrunk since it was drawn, hence the check below.
    const size_t at = size_t(page * ON_PAGE + id - Cmd::TOGGLE_RELAY);
    if (at < relays.size()) online.toggleRelay(relays[at].address);
    return true;
  }
  switch (id) {
    case Cmd::RELAYS_PREV: --page; return true;
    case Cmd::RELAYS_NEXT: ++page; return true;
    case Cmd::ADD_RELAY: AddressPage::open(online, true); return true;
    case Cmd::RELAYS_REFRESH: online.fetchRelays(); return true;
    default: return OnlineMenu::command(id);
  }
}
