#include "civ/view/flight/craft_texts.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/words.h"
#include "civ/view/flight/flight.h"
#include "civ/view/hud/body_panel.h"

namespace PanelTexts {

std::string dv(double value) { return Civ::fixed(value, 2); }
std::string dvNeeded(double value) { return dv(std::ceil(100 * value - 1e-6) / 100); }

std::string craftStatus(const Civ& civ, const CraftRec& craft, const Orbit* orbit) {
  if (!craft.placed || !orbit || !orbit->host) return {};
  const Body& host = *orbit->host;
  switch (craft.kind) {
    case Civ::GAS_HARVESTER:
      if (host.isStar || Civ::solid(host.type)) return " · INACTIVE: needs a gas/ice giant";
      break;
    case Civ::SOLAR_MIRROR:
    case Civ::RING_HABITAT:
    case Civ::TERRAFORMING_ARRAY:
      if (!civ.worlds->settled(craft.sys, host.name)) return " · INACTIVE: needs a settled world";
      break;
    case Civ::ASCENSION_GATE:
      return " · " + Civ::fixed(100 * civ.gateProgress / civ.gateNeed(), 0) + "% built";
    case Civ::STAR_BASE:
      if (!Civ::baseActive(craft)) return " · INACTIVE";
      break;
  }
  return " · ACTIVE";
}

std::string operationOutput(const Civ& civ, const WorldOp& operation) {
  Civ::Output out = operation.out;
  if (std::ranges::none_of(out, [](double amount) { return amount > 0; })) {  // built today
    out = Civ::OP_OUT[size_t(operation.kind)];
    for (double& amount : out) amount *= Civ::OP_LEVEL_MUL[size_t(operation.level - 1)];
  }
  std::string text;
  for (size_t r = 0; r < out.size(); ++r) {
    if (out[r] <= 0) continue;
    if (!text.empty()) text += ' ';
    text += '+' + (out[r] < 0.1 ? Civ::fixed(out[r], 2) : Civ::fmt(out[r])) + ' ' +
            lower(Civ::resShort(civ.species)[r]);
  }
  return text + "/day";
}

std::string operationLine(const Civ& civ, const WorldOp& operation) {
  return std::string(Civ::OP_NAMES[size_t(operation.kind)]) + " Lv" + std::to_string(operation.level) +
         " · " + operationOutput(civ, operation) +
         (operation.status.empty() ? "" : " · " + operation.status);  // until its first day has passed
}

Argb operationColor(const WorldOp& operation) {
  return operation.running || operation.status.empty() ? Tone::GOOD : Tone::ATTENTION;
}

}  // namespace PanelTexts
