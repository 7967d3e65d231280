/*
 * Takes a host and a port in separate fields, for a relay or a private server alike, and leaves
 * checking, trying and saving to OnlineScreens::saveAddress. The fields live in OnlineScreens, so
 * they outlast the page.
 */
#include "net/screens/address_page.h"

#include "net/link/server_address.h"
#include "sandbox/menus/online_commands.h"
#include "store/text.h"

void AddressPage::open(OnlineScreens& online, bool relay) {
  // Set before the page opens, or it would show what was typed the last time.
  online.addressRelay = relay;
  online.addressHost.clear();
  online.addressPort = std::to_string(RELAY_PORT);
  online.sim.screens.open<AddressPage>(online);
}

void AddressPage::fill(Column& column) {
  // A heading that can't be pressed; with it there are five rows, as rows() promises.
  column
      .add(0, online.addressRelay ? "Add private relay" : "Add private server",
           "Enter an IP address / hostname and port separately", Icon::SYSTEM)
      .disabled = true;
  column.add(Cmd::ADDRESS_HOST,
             "IP / Hostname: " + (online.addressHost.empty() ? "Tap to enter" : online.addressHost),
             "Domain name or IPv4 address", Icon::SYSTEM);
  column.add(Cmd::ADDRESS_PORT, "Port: " + online.addressPort, "TCP port number · default 47620",
             Icon::SYSTEM);
  column
      .add(Cmd::ADDRESS_CONNECT, online.addressVerifying ? "Connecting..." : "Connect & Add",
           "Verify the endpoint before saving it", Icon::GALAXY)
      .disabled = online.addressVerifying;
  column.add(Cmd::PAGE_BACK, "Cancel", {}, Icon::CROSS);
}

bool AddressPage::command(int id) {
  switch (id) {
    case Cmd::ADDRESS_HOST:
      sim.host->editText(
          "IP address / hostname", online.addressHost,
          [&online = online](const std::string& typed) { online.addressHost = trimmed(typed); });
      return true;
    case Cmd::ADDRESS_PORT:
      // The typed port is only trimmed here; its range is checked together with the host when
      // connecting.
      sim.host->editNumber(
          "Port (1-65535)", online.addressPort,
          [&online = online](const std::string& typed) { online.addressPort = trimmed(typed); });
      return true;
    case Cmd::ADDRESS_CONNECT: online.saveAddress(); return true;
    default: return OnlineMenu::command(id);
  }
}
