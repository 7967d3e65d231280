// The list side of the research page: what to research next, and the doctrines. Branches stand in the atlas.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>
#include <tuple>

#include "civ/rules/doctrine.h"
#include "civ/rules/research/research_orders.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/page_contents.h"
#include "civ/view/research/research_card.h"

namespace {

constexpr Argb NATIVE_COLOR = 0xFFB98CFF;

// The cheapest way to another technology of this age.
int stepInAge(const Civ& civ) {
  int best = -1;
  double least = std::numeric_limits<double>::infinity();
  for (const Tech& tech : Civ::TECHS) {
    if (tech.tier != civ.age() || Civ::isAge(tech.id) || !civ.forMe(tech)) continue;
    const int step = civ.stepToward(tech.id);
    if (step < 0) continue;
    double cost = civ.techWeight(tech) * (Civ::isBuff(tech) ? 1 : 1.6);
    if (step != tech.id) cost += civ.techWeight(Civ::TECHS[size_t(step)]);
    if (cost >= least) continue;
    least = cost;
    best = step;
  }
  return best;
}

// What stands next in a branch: if possible one that can be learned now, and of those the cheapest.
int frontOf(const Civ& civ, int branch) {
  const auto rank = [&civ](const Tech& tech) {
    return std::tuple(civ.has(tech.id), civ.stepToward(tech.id) != tech.id, tech.tier, civ.techWeight(tech));
  };
  const Tech* front = nullptr;
  for (const Tech& tech : Civ::TECHS) {
    if (tech.branch != branch || Civ::isAge(tech.id) || !civ.forMe(tech)) continue;
    if (!front || rank(tech) < rank(*front)) front = &tech;
  }
  return front ? front->id : -1;
}

int nextStep(const Civ& civ) {
  for (const int tech : Civ::PATH) {
    if (const int step = civ.stepToward(tech); step >= 0) return step;
  }
  return civ.ageShortOfTechs() ? stepInAge(civ) : -1;
}

// Two while only technologies are missing for the next age.
int buffsWanted(const Civ& civ) {
  if (!civ.ageShortOfTechs()) return 1;
  const auto& goals = Civ::AGE_GOALS[size_t(civ.age()) + 1];
  return std::ranges::all_of(goals, [&](int goal) { return civ.goalFlags[size_t(goal)]; }) ? 2 : 1;
}

void drawAgeNeeds(CivView& view, const std::string& needs) {
  Pages& page = *view.pages;
  const auto lines = page.wrap(needs, page.area.width() - 36 * view.sim.density, 11);
  LedgerRow row(view, Color::withAlpha(Tone::ATTENTION, 0x14),
                std::max(44.0f, 20 + 15 * float(lines.size())));
  float y = 24;
  for (const auto& line : lines) {
    row.text(line, 14, y, 11, row.width() - 28, Tone::ATTENTION);
    y += 15;
  }
}

void recommended(CivView& view) {
  const Civ& civ = view.civ();
  Pages& page = *view.pages;
  page.text(
      "The research that moves you toward the Ascension Gate fastest, and buffs that help everywhere. Every "
      "tech also sits in its own branch.",
      0x99FFFFFF, false, 11);
  if (civ.has(Tech::ASCENSION_GATE)) {
    page.text(
        "The Ascension Gate is researched: nothing left to recommend. Every branch is open to finish as you "
        "like.",
        0xCCFFFFFF, false, 11);
    return;
  }

  const int step = nextStep(civ);
  const bool behind = step >= 0 && Civ::TECHS[size_t(step)].tier < civ.age();
  const std::string needs = behind ? "" : civ.pathBlockText();
  if (step >= 0 || !needs.empty()) page.heading("Next step on the main road");
  if (step >= 0) drawResearchCard(view, Civ::TECHS[size_t(step)], {"★ Next step", Tone::ATTENTION});
  if (!needs.empty()) drawAgeNeeds(view, needs);

  const auto buffs = civ.recommendBuffs(buffsWanted(civ), step);
  if (!buffs.empty()) page.heading("Good buffs along the way");
  for (const int tech : buffs) drawResearchCard(view, Civ::TECHS[size_t(tech)], {"✦ Good buff", Tone::GOOD});
}

// ---- doctrines

void drawOption(CivView& view, int decision, int option) {
  const Civ& civ = view.civ();
  Pages& page = *view.pages;
  const auto& [name, description] = Doctrine::DECISIONS[size_t(decision)].options[size_t(option)];
  const bool open = Doctrine::open(civ, decision), chosen = Doctrine::is(civ, decision, option);
  const bool native = Doctrine::isNative(civ, decision, option);
  const auto lines = page.wrap(description, page.area.width() - 158 * view.sim.density, 11);

  LedgerRow row(view,
                chosen ? Color::withAlpha(Tone::GOOD, 0x2A)
                : open ? 0x1FFFFFFF
                       : 0x0FFFFFFF,
                std::max(60.0f, 34 + 15 * float(lines.size()) + (native ? 14 : 0)));
  if (!row.visible()) return;
  const float room = row.width() - 150;
  row.title(name, 14, 22, 14, room, chosen ? Tone::GOOD : open ? Tone::WHITE : Tone::IDLE);
  float y = 40;
  for (const auto& line : lines) {
    row.text(line, 14, y, 11, room, open ? 0xAAFFFFFF : 0x66FFFFFF);
    y += 15;
  }
  if (native) row.text("Your people's way: +3% to everything you make", 14, y, 10, room, NATIVE_COLOR);

  const bool first = civ.doctrine[size_t(decision)] < 0;
  const std::string label = chosen  ? "Followed"
                            : !open ? "Locked"
                            : first ? "Choose"
                                    : "Reform · " + Civ::fmt(Doctrine::reformCost(civ)) + " cr";
  const float top = row.height() / 2 - 19;
  row.button(
      Cmd::DOCTRINE + 3 * decision + option,
      {label, chosen ? Icon::FLAG : Icon::BOOK, chosen, Doctrine::block(civ, decision, option).empty()},
      row.width() - 132, top, row.width() - 10, top + 38);
}

void doctrines(CivView& view) {
  const Civ& civ = view.civ();
  Pages& page = *view.pages;
  page.text(
      "Doctrines are the big choices about how your empire grows and deals with others. Each decision opens "
      "with a space age. The first choice is free; changing it later is a reform: " +
          Civ::fmt(Doctrine::reformCost(civ)) +
          " credits, −3 reputation, and 720 days before the next reform.",
      0xCCFFFFFF, false, 11);
  page.text(Doctrine::nativeText(civ), NATIVE_COLOR, false, 11);
  if (civ.doctrineCooldown > 0) {
    page.text("Next reform possible in " + wholeDays(std::ceil(civ.doctrineCooldown)), Tone::ATTENTION, false,
              11);
  }
  for (int d = 0; d < int(Doctrine::DECISIONS.size()); ++d) {
    const auto& decision = Doctrine::DECISIONS[size_t(d)];
    const bool open = Doctrine::open(civ, d);
    page.heading(std::string(decision.name) +
                 (!open ? " · opens in the " + std::string(Civ::ERA_NAMES[size_t(decision.age)])
                  : civ.doctrine[size_t(d)] < 0 ? " · choose"
                                                : ""));
    if (open) page.text(decision.ask, 0x99FFFFFF, false, 11);
    for (int option = 0; option < int(decision.options.size()); ++option) drawOption(view, d, option);
  }
}

}  // namespace

void PageContents::research(CivView& view) {
  view.pages->researchTab == Cmd::RESEARCH_DOCTRINES - Cmd::RESEARCH_BRANCH ? doctrines(view)
                                                                            : recommended(view);
}

bool PageContents::researchUi(CivView& view, int id) {
  Pages& page = *view.pages;
  if (id >= Cmd::RESEARCH_TECH && id < Cmd::RESEARCH_TECH + Tech::COUNT) {
    view.show(ResearchOrders::toggle(view.civ(), id - Cmd::RESEARCH_TECH));
  } else if (id >= Cmd::RESEARCH_BRANCH && id <= Cmd::RESEARCH_RECOMMENDED) {
    page.researchTab = id - Cmd::RESEARCH_BRANCH;
    page.atlasShown = id < Cmd::RESEARCH_DOCTRINES;
    page.scroll = 0;
    if (page.atlasShown) {
      page.atlas.selected = frontOf(view.civ(), page.researchTab);
      page.atlas.showSelected();
    }
  } else if (id >= Cmd::DOCTRINE && id < Cmd::DOCTRINE + 3 * int(Doctrine::DECISIONS.size())) {
    view.show(ResearchOrders::follow(view.civ(), (id - Cmd::DOCTRINE) / 3, (id - Cmd::DOCTRINE) % 3));
  } else {
    return false;
  }
  return true;
}
