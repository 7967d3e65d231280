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
  const int n = int(relays.size()), last = std::max(0, (n - 1) / ON_PAGE);
  page = std::clamp(page, 0, last);
  column.add(0, "Browse Relays", online.directoryStatus + " · + to add, - to remove", 16).disabled = true;

  const float toggle = std::min(68 * sim.density, 0.18f * (column.right - column.left));
  for (int i = page * ON_PAGE; i < std::min(n, (page + 1) * ON_PAGE); ++i) {
    const auto& relay = relays[size_t(i)];
    Btn& row = column.add(0, relay.name,
                          relay.address + (relay.regionCode.empty() ? "" : " - " + relay.regionCode), 16);
    row.disabled = true;
    const bool on = std::ranges::find(chosen, relay.address) != chosen.end();
    sim.btn(Cmd::TOGGLE_RELAY + i % ON_PAGE, Kind::ACTION, -1, on ? "−" : "+", false, row.rect.right - toggle,
            row.rect.top, row.rect.right, row.rect.bottom);
    row.rect.right -= toggle + column.gap;
  }
  if (last > 0) {
    const std::string at = "Page " + std::to_string(page + 1) + " of " + std::to_string(last + 1);
    const auto [previous, next] =
        column.pair({Cmd::RELAYS_PREV, "Previous", at, 25}, {Cmd::RELAYS_NEXT, "Next", {}, 33});
    previous.disabled = page == 0;
    next.disabled = page == last;
  }
  column.add(Cmd::ADD_RELAY, "Add private relay", "IP/hostname and port", 33);
  column.add(Cmd::RELAYS_REFRESH, online.directoryFetching ? "Refreshing..." : "Refresh public relays", {}, 2)
      .disabled = online.directoryFetching;
  column.add(Cmd::PAGE_BACK, "Back to Multiplayer", {}, 25);
}

bool RelaysMenu::command(int id) {
  if (id >= Cmd::TOGGLE_RELAY && id < Cmd::TOGGLE_RELAY + ON_PAGE) {
    const auto relays = online.relayRows();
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
