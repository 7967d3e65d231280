// The page of a resource's materials: how much there is of each, and where.
#include <algorithm>
#include <cmath>

#include "civ/rules/fleet/vessels.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/supply_pages.h"
#include "world/catalogue/materials.h"

namespace {

// Indexed by material, like Materials::KEY_NAMES, so the entries must stay in that order. They
// carry no full stop, because materialSystems() adds its own after them.
constexpr std::array<std::string_view, Materials::KEYS> WHERE{
    "Every rocky world; dug with structurals",
    "A trickle from every rocky crust, much more from rich worlds outside home",
    "Rock brought up with structurals",
    "Rocky worlds dug with structurals (rich worlds most), a little from exotics",
    "Ice, oceans and wet worlds; dug with volatiles",
    "Gas and ice giants outside home, by Gas Harvester or Helium-3 Scoop",
};
// As many as the run of MATERIAL_SYSTEM ids in onUi(). A row past it is drawn but can't be tapped,
// as its id would lie outside the run.
constexpr size_t MOST_TAPPED = 200;

std::string nameOf(int material) { return std::string(Materials::KEY_NAMES[size_t(material)]); }

// Rates closer to zero than 0.05 a day count as standing still: 0.03 and -0.03 both get the idle
// color, 0.05 already the good one.
Argb rateColor(double rate) {
  if (rate < -0.05) return Tone::BAD;
  return rate >= 0.05 ? Tone::GOOD : Tone::IDLE;
}

}  // namespace

// The arrays are static, so the span stays valid after the return. A resource with no key
// materials gets an empty span, and the loops over it then draw nothing.
std::span<const int> SupplyPages::materialsOf(int resource) {
  static constexpr int DUG[] = {Civ::IRON, Civ::TITANIUM, Civ::RARE_METALS, Civ::SILICATES};
  static constexpr int WET[] = {Civ::WATER}, RARE[] = {Civ::HELIUM_3};
  switch (resource) {
    case Civ::STRUCTURALS: return DUG;
    case Civ::VOLATILES: return WET;
    case Civ::EXOTICS: return RARE;
    default: return {};
  }
}

void SupplyPages::materials() {
  // One page has two views: with a material chosen it lists that one's systems, until
  // closeMaterial() sets it back to -1.
  if (material >= 0) return materialSystems();
  const Civ& civ = view.civ();
  Pages& pages = *view.pages;
  view.help->infoRow(
      "How materials work",
      "The bar shows the class total. These are the named materials your builds use. Each stays "
      "in the system where it was dug until a ship moves it; you build with the stock where you "
      "build. Tap one to see it by system.");
  pages.heading("Key materials");
  // Summed once for all rows; each row gets only its own share.
  const Civ::Mats inTransit = Logistics::inTransit(civ);
  for (int key : materialsOf(resource)) materialRow(key, inTransit[size_t(key)]);
  if (resource == Civ::EXOTICS)
    pages.text("Rare metals are listed under " + std::string(Civ::resNames(civ.species)[Civ::STRUCTURALS]) +
                   ": most come from rocky worlds dug for structurals, not from exotics.",
               Tone::PLAIN, false, 11);
  pages.heading("Where they come from");
  for (int key : materialsOf(resource))
    pages.text(nameOf(key) + ": " + std::string(WHERE[size_t(key)]), 0xAAFFFFFF, false, 11);
}

void SupplyPages::materialRow(int key, double inTransit) {
  const Civ& civ = view.civ();
  LedgerRow row(view, Tone::CARD, 52);
  // The id carries the material itself, not the row's place, so openMaterial() needs no list to
  // turn it back.
  row.tap(Cmd::MATERIAL + key);
  const float w = row.width();
  const double rate = civ.matRateTotal(key);
  std::string stock = Civ::fmt(civ.matTotal(key)) + " in stock";
  if (inTransit > 0.05) stock += " · " + Civ::fmt(inTransit) + " in transit";
  row.dot(Civ::resColor(civ.species, resource), 16, 20, 5);
  row.title(nameOf(key), 30, 20, 13, 0.5f * w);
  row.text(stock, 30, 37, 10, 0.62f * w);
  row.title(Civ::fmtRate(rate) + "/d", 0.72f * w, 31, 14, 0.22f * w, rateColor(rate));
  row.arrow();
}

void SupplyPages::materialSystems() {
  const Civ& civ = view.civ();
  Pages& pages = *view.pages;
  const float dp = view.sim.density, left = pages.area.left + 4 * dp;
  pages.button(Cmd::MATERIALS_BACK, {"Back", Icon::LEFT},
               {left, pages.cursorY, left + 90 * dp, pages.cursorY + 32 * dp});
  pages.cursorY += 40 * dp;
  pages.heading(nameOf(material) + " by system");

  // Filled anew each frame and read by openHolder() when a row is tapped.
  holders.clear();
  // Looks up with find, as a system may have stock but no rate; its rate is then 0.
  const auto rateIn = [&](int sys) {
    const auto at = civ.matRate.find(sys);
    return at == civ.matRate.end() ? 0 : at->second[size_t(material)];
  };
  // An empty store is still listed if its rate is beyond 0.001 either way, so a system that has
  // just begun digging shows up.
  for (const auto& [sys, stock] : civ.matStock)
    if (stock[size_t(material)] > 0.005 || std::abs(rateIn(sys)) > 0.001) holders.push_back(sys);
  // Largest stock first, with equal ones left in the order of matStock. It has to come before the
  // rows are made, since their ids are places in the sorted list.
  std::ranges::stable_sort(holders, std::greater(), [&](int sys) { return civ.matStockOf(sys, material); });
  if (holders.empty())
    pages.text("None stockpiled yet. " + std::string(WHERE[size_t(material)]) + ".", 0xBBFFFFFF, false, 12);

  for (size_t i = 0; i < holders.size(); ++i) {
    const int sys = holders[i];
    LedgerRow row(view, Tone::CARD, 44);
    // Skipping a row out of view doesn't shift the ids of the rest: each comes from i, its place
    // in holders.
    if (!row.visible()) continue;
    if (i < MOST_TAPPED) row.tap(Cmd::MATERIAL_SYSTEM + int(i));
    const float w = row.width();
    const double rate = rateIn(sys);
    row.title(civ.systemName(sys) + (sys == civ.homeSys ? "  (home)" : ""), 14, 19, 12.5f, 0.6f * w);
    row.text(Civ::fmt(civ.matStockOf(sys, material)) + " in stock", 14, 35, 10, 0.6f * w);
    row.title(Civ::fmtRate(rate) + "/d", 0.72f * w, 27, 13, 0.26f * w, rateColor(rate));
  }
}
