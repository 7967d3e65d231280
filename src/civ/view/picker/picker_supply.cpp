// The sheets that send something to a star system: a satellite, or materials that it keeps in stock.
#include <algorithm>

#include "civ/rules/launches/base_ships.h"
#include "civ/rules/launches/launches.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/supply/supply_orders.h"
#include "civ/view/civ_view.h"
#include "civ/view/map/civ_map.h"
#include "civ/view/picker/picker.h"
#include "civ/view/picker/picker_sheet.h"
#include "store/text.h"
#include "world/catalogue/materials.h"

namespace {

struct SatelliteChoice : PickerChoice {
  SatelliteChoice(CivView& view, int star) : PickerChoice(view), star(star) { pick[0] = satKind(); }

  int& satKind() const { return view.map->card.satKind; }
  static std::string techOf(int kind) {
    return std::string(Civ::TECHS[size_t(Civ::KIND_TECH[size_t(kind)])].name);
  }

  Group kinds(int source) const {
    constexpr std::array<std::string_view, BaseShips::SAT_KINDS.size()> EFFECTS{
        "maps deposits · +1 sci/day", "lava, gas, ice, toxic worlds", "lava, toxic, rocky worlds",
        "ringed worlds only",         "icy and rocky worlds",         "+20% credits in its system"};
    Group group{"SATELLITE", {}};
    for (size_t i = 0; i < EFFECTS.size(); ++i) {
      const int kind = BaseShips::SAT_KINDS[i];
      Opt opt{.value = kind,
              .label = std::string(Civ::KIND_NAMES[size_t(kind)]),
              .lines = {std::string(EFFECTS[i])},
              .now = kind == satKind()};
      if (Launches::known(civ(), kind)) {
        const Civ::Cost cost = BaseShips::satCost(civ(), kind);
        const Civ::Mats mats = civ().kindMats(kind);
        opt.lines.insert(opt.lines.end(), {Civ::costText(cost), Civ::matsText(mats)});
        if (!civ().afford(cost))
          opt.hint = civ().missing(cost);
        else if (source >= 0 && !civ().affordMats(source, mats))
          opt.hint = civ().needMats(source, mats);
      } else {
        opt.block = "Research " + techOf(kind);
      }
      group.opts.push_back(std::move(opt));
    }
    return group;
  }

  std::optional<Sheet> sheet() override {
    const int source = BaseShips::satSource(civ(), star), kind = pick[0];
    const std::string days = std::to_string(BaseShips::satDays(civ(), star));
    const bool reached = source >= 0, known = Launches::known(civ(), kind);
    Sheet sheet{
        .title = "Satellite for " + civ().systemName(star),
        .intro = reached ? "Leaves " + civ().systemName(source) + "'s star base · " + days + " days to arrive"
                         : "Too far: needs a crewed star base within " + std::to_string(civ().satRange()) +
                               " jumps",
        .commitLabel = reached ? "Send · " + days + " d" : "Choose",
        .groups = {kinds(source)}};
    if (!known) {
      sheet.block = std::string(Civ::KIND_NAMES[size_t(kind)]) + ": research " + techOf(kind) + " first";
      return sheet;
    }
    const auto& opts = sheet.groups[0].opts;
    if (const auto chosen = std::ranges::find(opts, kind, &Opt::value); reached && chosen != opts.end())
      sheet.block = chosen->hint;
    const Civ::Cost cost = BaseShips::satCost(civ(), kind);
    const auto spent = [&](std::string_view label, int resource) {
      const double have = civ().res[size_t(resource)], price = cost[size_t(resource)];
      if (price > 0) sheet.diffs.push_back(diff(label, have, have - price, Better::MORE, Civ::fmt));
    };
    spent("Credits", Civ::CREDITS);
    spent("Fuel", Civ::VOLATILES);
    return sheet;
  }

  Outcome commit() override {
    satKind() = pick[0];
    if (BaseShips::satSource(civ(), star) < 0)
      return {Outcome::DONE, std::string(Civ::KIND_NAMES[size_t(pick[0])]) + " chosen"};
    return BaseShips::sendSatellite(civ(), pick[0], star);
  }

  const int star;
};

struct KeepChoice : PickerChoice {
  KeepChoice(CivView& view, int system, int material)
      : PickerChoice(view), system(system), material(material) {
    pick[0] = int(Civ::halfUp(Supply::keepOf(civ(), system, material)));
  }

  std::optional<Sheet> sheet() override {
    const double stock = civ().matStockOf(system, material);
    const double coming = Supply::incoming(civ(), system, material);
    const double before = Supply::keepOf(civ(), system, material), after = pick[0];
    const double least = Supply::leastMissing(civ(), system, material);
    const auto missing = [&](double level) {
      const double short_ = level - stock - coming;
      return short_ < least * level ? 0 : short_;
    };
    const auto level = [](double l) { return l < 1 ? "off" : Civ::fmt(l); };

    Group levels{"STOCK LEVEL", {}};
    for (const double step : Supply::KEEP_STEPS) {
      const std::string orders = step <= 0             ? "orders nothing"
                                 : missing(step) > 0.5 ? "orders " + Civ::fmt(missing(step)) + " now"
                                                       : "enough here";
      levels.opts.push_back({.value = int(step),
                             .label = step <= 0 ? "Off" : Civ::fmt(step),
                             .lines = {orders},
                             .now = std::abs(step - before) < 0.5});
    }
    const std::string here = Civ::fmt(stock) + (coming > 0.5 ? " + " + Civ::fmt(coming) + " coming" : "");
    Sheet sheet{
        .title = "Keep " + lower(Materials::KEY_NAMES[size_t(material)]) + " · " + civ().systemName(system),
        .intro =
            "Once a tenth of this level is missing (a quarter of a dry world's water) the system orders "
            "more; what's coming counts. Stock held for it isn't sent elsewhere.",
        .commitLabel = after < 1 ? "Turn off" : "Keep " + Civ::fmt(after),
        .groups = {std::move(levels)}};
    sheet.diffs = {
        diff("Level", before, after, Better::LESS, level), diff("Stock here", here, here),
        diff("Ordered now", missing(before), missing(after), Better::LESS, Civ::fmt),
        diff("Held back here", std::min(stock, before), std::min(stock, after), Better::LESS, Civ::fmt)};
    if (after >= 1 && !Supply::hub(civ(), system)) sheet.block = "No spaceport here: no line can bring it";
    return sheet;
  }

  Outcome commit() override { return SupplyOrders::keep(civ(), system, material, pick[0]); }

  const int system, material;
};

}  // namespace

void Picker::openSatellite(int star) { open(std::make_unique<SatelliteChoice>(view, star)); }
void Picker::openKeep(int system, int material) {
  open(std::make_unique<KeepChoice>(view, system, material));
}
