// What the panel says of stars and worlds, of the colonies there, and what can be built.
#include <algorithm>
#include <cmath>

#include "civ/rules/economy/colony_works.h"
#include "civ/rules/economy/industry_lines.h"
#include "civ/rules/exploration/surveys.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/events/arsenal.h"
#include "civ/view/events/catastrophes.h"
#include "civ/view/flight/craft_texts.h"
#include "civ/view/hud/body_panel.h"
#include "civ/view/system/surface_sites.h"
#include "world/catalogue/tags.h"
#include "world/galaxy/wilds.h"

namespace {

constexpr Argb PLAYER_COLOR = 0xFFFFD166, NATURE = 0xFF9FD8FF;
// Indexed by the player's species, so the order must follow that enumeration.
constexpr std::array<std::string_view, 3> HOME_CITIES{
    "Your species is aquatic · its cities rise from the seas",
    "Your species lives on land · its cities spread over the continents",
    "Your species is robotic · its cities are cut into the rock"};

// Rounded up: 2.1 days read as 3, and a last fraction of a day never reads as zero.
std::string daysLeft(double days) { return wholeDays(std::ceil(days)); }

std::string_view welcome(double habitability) {
  return habitability >= 1.1    ? "Welcoming"
         : habitability >= 1    ? "Mild"
         : habitability >= 0.85 ? "Tolerable"
         : habitability >= 0.65 ? "Harsh"
                                : "Hostile";
}

// All that is known of one star, world or visitor, gathered for a single call of tell(), which
// picks the methods that apply. The caller gives the first five fields. The others are worked out
// from them in the order in which they are declared, so `colony` must stay above `settled` and
// `theirs` above `rival`.
struct NatureSection {
  BodyPanel& panel;
  const CivView& view;
  Civ& civ;
  Body& body;
  int sys;
  const Colony* colony = civ.colony(sys, body.name);  // or an outpost of machines
  // False for an outpost of machines, which still has a colony record. Code that speaks of people
  // asks this and not just `colony`.
  bool settled = colony && colony->active;
  // Stars are never looked up, so `theirs` and `rival` are null for them.
  const RCol* theirs = body.isStar ? nullptr : civ.rivalAt(sys, body.name);
  const Rival* rival = theirs ? civ.rival(theirs->rival) : nullptr;

  // ---- a star
  void star() const {
    const Galaxy::StarSys& star = *view.sysAt(sys);
    // The home system has no line on habitability. Elsewhere the colour follows nearly the same
    // limits as the word: 0.9 is "Tolerable" in the plain tone, 0.7 "Harsh" as a caution, and from
    // 1 upwards it is good.
    if (sys != civ.homeSys) {
      const double hab = Civ::STAR_HAB[size_t(star.kind)];
      panel.line(std::string(welcome(hab)) + " star · colony capacity ×" + Civ::fixed(hab, 2) + " · " +
                     std::string(Civ::STAR_HAB_NOTE[size_t(star.kind)]),
                 hab >= 1      ? Tone::GOOD
                 : hab >= 0.85 ? Tone::CLEAR
                 : hab >= 0.65 ? Tone::ATTENTION
                               : Tone::BAD);
    }
    const auto wilds = Wilds::of(view.galaxy());
    // An empty line means that the star lies in no region worth a mention.
    if (const std::string region = wilds->line(star); !region.empty()) {
      // The alpha is forced to full, so that the region's colour can be read as text.
      panel.line("◈ " + Wilds::cap1(region),
                 Color::withAlpha(Wilds::KINDS[size_t(wilds->kindAt(star))].color, 0xFF));
    }
    // Several changes may be at work in one system, and each gets a line. A factor of 1 or more
    // counts as good news.
    for (const SysMod& mod : civ.sysMods) {
      if (mod.sys != sys) continue;
      panel.line(mod.text + " · " + daysLeft(mod.days) + " left",
                 mod.factor >= 1 ? Tone::GOOD : Tone::ATTENTION);
    }
    for (const auto& [where, days] : civ.novae) {
      // Entries whose days have run out are passed over.
      if (where == sys && days > 0)
        panel.line("COLLAPSING · supernova in about " + daysLeft(days) + "!", Tone::BAD);
    }
    // Shown at every star once the player has a colony anywhere. A system without an entry in the
    // stock reads "empty", just like one whose materials come out as no text.
    if (!civ.colonies.empty()) {
      const auto stock = civ.matStock.find(sys);
      const std::string held = stock == civ.matStock.end() ? "" : Civ::matsText(stock->second);
      panel.line("Stockpile here: " + (held.empty() ? "empty" : held), Tone::CLEAR);
    }
    const bool collectors = civ.has(Tech::DYSON_COLLECTOR);
    panel.line(
        "Star · mass " + Civ::fmt(body.mass) + (collectors ? " · Dyson collectors can orbit here" : ""),
        Tone::PLAIN);
    // The swarm's lines make sense only once collectors are known; the line on the star's mass is
    // told either way.
    if (!collectors) return;
    for (const std::string& text : civ.swarmCard(sys)) panel.line(text, Tone::PLAIN);
  }

  // ---- a world
  void deposits() const {
    const Worlds::Deposits d = civ.worlds->deposits(sys, body.name, body.type);
    // A robotic species reads the world's energy where the others read its fertility. The seams
    // that follow are the same for all.
    const std::string life = civ.robotic() ? "Energy " + Civ::fixed(civ.energyRich(d), 1)
                                           : "Fertility " + Civ::fixed(d.fertility, 1);
    panel.line(life + "  ·  Structurals " + Civ::fixed(d.seams[0], 1) + "  ·  Volatiles " +
                   Civ::fixed(d.seams[1], 1) + "  ·  Exotics " + Civ::fixed(d.seams[2], 1),
               Tone::CLEAR);
  }

  void riches() const {
    // The home system gets no note on rich seams, whatever its worlds hold.
    if (sys == civ.homeSys) return;
    const std::string_view rich = Materials::richLine(civ.worlds->world(sys, body.name, body.type).rich);
    if (!rich.empty()) {
      panel.line(std::string(rich) + " · mines here dig up to twice as much of it", Tone::GOOD);
    }
  }

  void helium() const {
    if (sys == civ.homeSys) {
      panel.line("Helium-3: none left worth scooping in your home system", Tone::PLAIN);
    } else {
      panel.line(std::string("Helium-3: ") + (body.type == World::GAS_GIANT ? "rich" : "thin") +
                     " · a Helium-3 Scoop or Gas Harvester stockpiles it here",
                 Tone::CLEAR);
    }
  }

  std::string roomNote(const Civ::Zones& share) const {
    // How many of the player's people the given zones could hold; 0 for a type of world that they
    // can't settle at all.
    const auto room = [&](const Civ::Zones& zones) {
      return civ.canSettle(body.type) ? Civ::baseCap(civ.species, body.type, zones, body.moon, body.mass) : 0;
    };
    const double people = room(share);
    // A rival who doesn't share rules out settling, so it is named before any number is given.
    if (rival && !civ.mayShare(*theirs)) return "the " + rival->name + " live here";
    if (people > 0 && rival) {
      // Beside a rival only the player's part of each zone counts, so the zones are divided first
      // and the room is worked out from what remains.
      return "room for " + Civ::fmtPop(room(Civ::sharedZones(civ.species, rival->species, share))) +
             " of your people beside them";
    }
    if (people > 0) return "room for " + Civ::fmtPop(people) + " of your people";
    // No room is left to report here. If domes would change that, their name in this species'
    // words is given instead of a plain refusal.
    return civ.needsDomes(body.type)
               ? "needs " + std::string(Civ::techName(civ.species, Civ::TECHS[Tech::HABITAT_DOMES]))
               : "no room for your species";
  }

  // Where both live, each zone is split by how well it suits them.
  void zones() const {
    BodyPanel::Zones bar;
    bar.share = civ.worlds->zones(sys, body.name, body.type, body.mass);
    // The first colour belongs to whoever lives here: the player, also on an empty world, or the
    // rival where the player hasn't settled. The second is used only when both live here.
    bar.colorA = settled || !rival ? PLAYER_COLOR : rival->color;
    bar.colorB = rival ? rival->color : 0;
    // The index of the line added below, so it must be taken before that line is added. With three
    // lines already there it is 3, and the bar is drawn above the fourth.
    bar.line = panel.lines.size();
    for (size_t z = 0; z < bar.share.size(); ++z) {
      // How well the species does in this zone. It may exceed 1, so it is capped below before it
      // becomes a share of the bar.
      const double fit = Civ::ZONE_FIT[size_t(civ.species)][z];
      // How full the colony is, times how well the zone suits it. Both are held to 1, and a colony
      // without capacity counts as empty instead of dividing by zero.
      const double mine =
          settled && colony->cap > 0 ? std::min(colony->pop / colony->cap, 1.0) * std::min(fit, 1.0) : 0;
      const double theirFit = rival ? Civ::ZONE_FIT[size_t(rival->species)][z] : 0;
      // The same for the rival, where a capacity under 1 counts as 1 so that the division holds.
      const double others =
          rival ? std::min(theirs->pop / std::max(theirs->cap, 1.0), 1.0) * std::min(theirFit, 1.0) : 0;
      if (settled && rival) {
        // With fits of 0.9 and 0.3 the player has 0.75 of the zone. A colony half full uses 0.45 ×
        // 0.75, about 0.34 of it, and a full rival 0.3 × 0.25, about 0.08. If the zone suits
        // neither, it is halved.
        const double split = fit + theirFit > 0 ? fit / (fit + theirFit) : 0.5;
        bar.usedA[z] = mine * split;
        bar.usedB[z] = others * (1 - split);
      } else {
        // With one people there is nothing to split, and the rival's use goes into the first slot,
        // which then carries their colour.
        bar.usedA[z] = settled ? mine : others;
      }
    }
    panel.zones = bar;
    // What could still settle here is told only while the player hasn't; people() gives the
    // numbers after that.
    panel.line("Ocean " + percent(bar.share[Civ::OCEAN]) + " · Land " + percent(bar.share[Civ::LAND]) +
                   " · Rock " + percent(bar.share[Civ::ROCK]) + (settled ? "" : " · " + roomNote(bar.share)),
               NATURE);
    if (!rival) return;
    // Both the system and the world's name must match for it to be their homeworld.
    const bool capital = rival->capitalSys == sys && rival->capitalWorld == body.name;
    panel.line("The " + rival->full() + (capital ? " homeworld" : " colony") + " · " +
                   Civ::fmtPop(theirs->pop) + " of " + Civ::fmtPop(theirs->cap) + " · " +
                   std::string(SPECIES_WORD[size_t(rival->species)]) + " · " +
                   lower(Civ::moodName(rival->mood)),
               rival->color);
  }

  // Built operations are listed even on an unsurveyed world. What could be built is told only once
  // the world is known, and then either who can build it or which study is missing.
  void operations(bool known) const {
    for (int op : Civ::opsFor(body.type, body.ringed)) {
      const std::string name = "⚙ " + std::string(Civ::OP_NAMES[size_t(op)]);
      if (const WorldOp* built = civ.worldOp(sys, body.name, op)) {
        panel.line("⚙ " + PanelTexts::operationLine(civ, *built), PanelTexts::operationColor(*built));
      } else if (!known) {
        continue;
      } else if (civ.opReady(sys, body.name, op)) {
        panel.line(name + " possible · an Orbital Station here can build it", Tone::INFO);
      } else {
        panel.line(
            name + " · study with " + Surveys::studyNeeds(civ, sys, body.name, Civ::OP_STUDIES[size_t(op)]),
            Tone::PLAIN);
      }
    }
  }

  void world() const {
    // A colony or outpost makes its world known without a survey.
    const bool known = colony || civ.doneKeys.contains(Civ::key(sys, body.name));
    if (known) {
      deposits();
      riches();
    } else {
      panel.line(
          civ.has(Tech::SURVEY_SATELLITES)
              ? "Unsurveyed · put a Survey Satellite in orbit anywhere in this system to map its deposits"
              : "Unsurveyed · research Survey Satellites to map deposits from orbit",
          Tone::PLAIN);
    }
    if (!Civ::solid(body.type)) helium();
    // Only a solid world of full size has zones to show. Small bodies and comets go without the
    // bar, and with it without the line on the rival there.
    if (!body.small && Civ::solid(body.type) && body.type != World::COMET) zones();
    // Zero means that the world has no tag.
    if (const int tag = civ.tagOf(sys, body.name)) {
      panel.line("★ " + std::string(Tag::name(tag)) + " · " + std::string(Tag::description(tag)),
                 Tone::ATTENTION);
    }
    operations(known);
  }

  // ---- the player's colony
  void people() const {
    // Called only when `settled` holds, so the colony exists.
    const Colony& c = *colony;
    // A linked colony eats from the common supply and shares its level; one that isn't linked has
    // its own.
    const double fed = c.connected ? civ.fed : c.fedLevel;
    // The worst news wins: hunger, then a harvest that only just suffices, then growth, then a
    // full world. Growth counts up to 98% of the capacity, so 97 of 100 is growing and 99 is not.
    const auto [note, color] =
        c.hungry ? std::pair{" · STARVING (" + percent(fed) + " fed)", Tone::BAD}
        : c.foodLimited
            ? std::pair{std::string(" · food-limited: the harvest only just covers it"), Tone::STRAINED}
        : c.pop < 0.98 * c.cap
            ? std::pair{std::string(" · growing"), Tone::GOOD}
            : std::pair{std::string(civ.crowdStrain > 0.5 ? " · full: people want room" : " · at capacity"),
                        civ.overcrowded ? Tone::STRAINED : Tone::GOOD};
    panel.line("Settlement · " + Civ::fmtPop(c.pop) + " of " + Civ::fmtPop(c.cap) + note, color);

    if (civ.isHome(c)) {
      panel.line(HOME_CITIES[size_t(civ.species)], NATURE);
    } else if (SurfaceSites::waterCities(body, civ.species)) {
      panel.line("Floating cities out on the ocean", NATURE);
    }
    // Sharing is mentioned only after the two peoples have met.
    if (rival && rival->met) {
      panel.line("Shared with the " + rival->name + " · " + Civ::fmtPop(theirs->pop) +
                     " of them · you keep " + percent(c.share()) + " of the output",
                 rival->color);
    }
    if (const CraftRec* station = civ.stationOver(c)) {
      panel.line("🛰 " + station->name + " overhead · +15% output and population cap", Tone::INFO);
    }
  }

  void industry() const {
    const Colony& c = *colony;
    // Each part ends in three spaces, so the link to the network can be added at the end whatever
    // has been built.
    std::string built;
    if (c.farmLevel > 0)
      built += std::string(civ.farmNameOf(c)) + " Lv" + std::to_string(c.farmLevel) + "   ";
    if (c.mineLevel > 0) built += "Mine Lv" + std::to_string(c.mineLevel) + "   ";
    if (c.telescope) built += "Telescope   ";
    if (c.spaceport) built += "Spaceport   ";
    // Without a link the goods stay on this world, hence the cautioning colour.
    panel.line(built + (c.connected ? "Linked to network" : "Not linked: goods pile up here"),
               c.connected ? Tone::CLEAR : Tone::ATTENTION);

    std::string rates;
    for (size_t r = 0; r < c.out.size(); ++r) {
      // Only part of the science is kept, so the figure is scaled to match what arrives; the other
      // goods are shown as they come out.
      const double rate = c.out[r] * (r == Civ::SCIENCE ? Civ::SCIENCE_KEPT : 1);
      // Rates within 0.05 of zero are left out, losses as well as gains. If none remains, the line
      // is not written.
      if (std::abs(rate) > 0.05)
        rates += Civ::fmtRate(rate) + " " + lower(Civ::resShort(civ.species)[r]) + "  ";
    }
    if (!rates.empty()) panel.line(rates + "per day", Tone::CLEAR);
    for (const std::string& text : industryLines(civ, sys, body.name, body.type))
      panel.line(text, Tone::PLAIN);
  }

  void offerUpgrades() const {
    const Colony& c = *colony;
    if (civ.canFarm(c) && c.farmLevel < civ.maxFarm(c)) {
      // The cost is looked up by the present level and pays for the next: at level 0 it is that of
      // the first farm, and the label says "Build" instead of a level.
      const Civ::Cost cost = Civ::farmCost(c.farmLevel);
      const std::string label =
          c.farmLevel > 0 ? (civ.robotic() ? "Plant Lv" : "Farm Lv") + std::to_string(c.farmLevel + 1)
                          : "Build " + lower(civ.farmNameOf(c));
      // Needs both the price and the local materials. The label shows only the price, so the
      // button can be disabled though that is affordable.
      panel.action(Cmd::FARM_UPGRADE, Icon::SPROUT, label + " · " + Civ::costText(cost),
                   civ.afford(cost) && civ.affordMats(c.sys, civ.farmMats(c, c.farmLevel)));
    }
    // Only raises a mine that exists, and disappears when the highest level is reached or the
    // ground is worked out.
    if (c.mineLevel > 0 && c.mineLevel < civ.maxMine(c) && !ColonyWorks::workedOut(civ, c)) {
      const Civ::Cost cost = Civ::mineUpgradeCost(c.mineLevel);
      panel.action(Cmd::MINE_UPGRADE, Icon::PICKAXE,
                   "Mine Lv" + std::to_string(c.mineLevel + 1) + " · " + Civ::costText(cost),
                   civ.afford(cost));
    }
  }

  void offerDock() const {
    const Dock* dock = Logistics::dockAt(civ, sys, body.name);
    const bool orbital = dock && dock->orbital;
    // The level that the button would build: 1 without a dock, otherwise one above the present.
    const int next = dock ? dock->level + 1 : 1;
    if (dock) {
      panel.line((orbital ? "Orbital dockyard Lv" : "Dockyard Lv") + std::to_string(dock->level) +
                     " · sends up to " + count(Logistics::DOCK_CAP[size_t(dock->level)], "ship") +
                     (orbital ? " · cheap departures" : " · departures climb out of the gravity well"),
                 Tone::INFO);
      // The capacities are indexed by the level itself, so entry 0 is no dock's. With four entries
      // the highest level is 3: there `next` is 4, and no button follows.
      if (next >= int(Logistics::DOCK_CAP.size())) return;
    }
    const Civ::Cost cost = Logistics::dockCost(next, orbital);
    const std::string name =
        dock ? (orbital ? "Orbital dock Lv" : "Dockyard Lv") + std::to_string(next) : std::string("Dockyard");
    // An empty text from dockBlock() means that nothing stands in the way; the price is asked
    // separately.
    panel.action(Cmd::DOCKYARD, Icon::BOXED_PLUS, name + " · " + Civ::costText(cost),
                 Logistics::dockBlock(civ, colony, orbital).empty() && civ.afford(cost));
    // A dock in orbit is an alternative to the first dock on the ground, not an addition. It needs
    // its technology and a station overhead, and is no longer offered once any dock stands here.
    if (dock || !civ.has(Tech::ORBITAL_SHIPYARD) || !civ.stationOver(*colony)) return;
    const Civ::Cost above = Logistics::dockCost(1, true);
    panel.action(Cmd::ORBITAL_DOCK, Icon::SATELLITE, "Orbital dock · " + Civ::costText(above),
                 civ.afford(above));
  }

  void ownColony() const {
    // An outpost has no people to speak of, but it does have an industry and can be upgraded.
    if (settled) people();
    industry();
    offerUpgrades();
    // Without a spaceport neither launches nor docks are offered. Docks need the jump drive as
    // well.
    if (!colony->spaceport) return;
    panel.action(Cmd::LAUNCH_HERE, Icon::ROCKET, "Launch from here");
    if (civ.has(Tech::JUMP_DRIVE)) offerDock();
  }

  // ---- a world that isn't the player's
  void rivalWorld() const {
    for (const Rival& enemy : civ.rivals) {
      // Only wars in which the player attacks, and only if the front is at this very world.
      if (!enemy.met || !enemy.atWar || enemy.defending || enemy.frontSys != sys ||
          enemy.frontWorld != body.name) {
        continue;
      }
      panel.line("Under your siege · " + percent(enemy.siege) + " · their fleet " +
                     Civ::fixed(War::theirStrength(enemy), 1) + ", yours " +
                     Civ::fixed(War::yourStrength(civ), 1),
                 Tone::ATTENTION);
    }
    // Needs `theirs`, which tell() has tested before calling.
    if (civ.mayShare(*theirs)) {
      panel.line("Shared by treaty · your settlers may land here beside them", Tone::GOOD);
    } else {
      panel.line("Their world · your rigs and settlers can't land here without a treaty or lease",
                 Tone::PLAIN);
    }
    panel.action(Cmd::RIVAL_OF_WORLD, Icon::FLAG, "Diplomacy");
  }

  void unclaimed() const {
    // A type that can't be settled may still be mined if it is solid; what remains is gas.
    panel.line(civ.canSettle(body.type) ? "Unclaimed · settle it from an orbiting station"
               : Civ::solid(body.type)  ? "Unclaimed · drop a mining rig from orbit"
                                        : "Gas world · orbit it with a Gas Harvester",
               Tone::PLAIN);
  }

  // ---- a comet, an object from afar, or a slug
  void visitor() const {
    const bool comet = body.visitorKind == Strike::COMET;
    panel.line(
        comet ? "Fallen in from the cold outer dark: its ice boils into a tail as it nears the star"
        : body.visitorKind == Strike::SLUG
            ? "A nickel-iron slug from your mass driver, falling on a planned path"
            : "From another star, beyond the galaxy: too fast for any star to hold, it will leave for good",
        Tone::CLEAR);
    // Worked out once, because the warning and the last line both quote it.
    const std::string share = whole(100 * impactShare(body.mass, comet ? 1.1 : 2.2)) + "%";
    const Catastrophes::Forecast& ahead = view.catastrophes->forecast(body);
    // Three outcomes: a hit, a near pass that names its world, or no world at all, of which
    // nothing is said.
    if (ahead.hits) {
      panel.line("ON COURSE FOR " + ahead.world + " · impact in about " + wholeDays(ahead.days) +
                     " · it would kill about " + share + " of the people there",
                 Tone::BAD);
      // The advice is given only if the threatened world is the player's and has no platforms yet.
      if (civ.colony(sys, ahead.world) && !War::platformsOver(civ, sys, ahead.world))
        panel.line("Defence platforms in orbit of " + ahead.world + " would break it up first",
                   Tone::ATTENTION);
    } else if (!ahead.world.empty()) {
      panel.line("Will pass " + ahead.world + " at a safe distance", Tone::GOOD);
    }
    panel.line(
        "Mass " + Civ::fixed(body.mass, 2) + " · a strike would kill about " + share + " of a world's people",
        Tone::PLAIN);
  }

  // The star and the visitor stand apart; any other body is told as a world first and then by who
  // holds it.
  void tell() const {
    if (body.isStar) {
      star();
    } else if (body.visitorKind) {
      visitor();
    } else {
      world();
      if (colony) ownColony();
      // An outpost on a rival's world gets both its own lines and the rival's. Once people have
      // settled, people() tells of the sharing instead.
      if (theirs && !settled) rivalWorld();
      if (!theirs && !colony) unclaimed();
    }
  }
};

}  // namespace

void BodyPanel::describeNature(const BodyPtr& body) {
  kind = body->typeName();
  kindColor = 0xFF9DB4FF;
  // The section exists only for this one statement, and what it adds goes directly into the
  // panel's lists.
  NatureSection{*this, view, view.civ(), *body, view.shownSystem()}.tell();
  // Comes after the section's own buttons, and only if the player knows weapons and the body is
  // one they can be used on.
  if (Weapons::known(view.civ()) && Arsenal::suits(*body)) action(Cmd::OPEN_WEAPONS, Icon::BURST, "Weapons");
}
