// The text of a saved civilization, section by section. Order matters: what names a rival comes after it.
#include <algorithm>
#include <unordered_map>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/launch_queue.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/recon.h"
#include "civ/rules/routes.h"
#include "civ/rules/save/civ_name.h"
#include "civ/rules/save/save_records.h"
#include "world/catalogue/hazard.h"

namespace {

// How one kind of line is saved and loaded. The writer puts out all lines of its kind, perhaps
// none; the reader is called once for each line found with the key. Plain function pointers
// suffice because the lambdas capture nothing, and so the table can be constexpr.
struct Section {
  std::string_view key;
  void (*write)(const Civ& civ, std::string_view key, std::string& out);
  void (*read)(Civ& civ, LoadLine& line);
};

// One line, always there.
template <auto describe>
constexpr Section one(std::string_view key) {
  // The same describe serves both ways: a SaveLine takes the fields from a const Civ, a LoadLine
  // fills them in. Changing the order of fields in a describe therefore changes the file's form.
  return {key,
          [](const Civ& civ, std::string_view key, std::string& out) {
            SaveLine line(out, key);
            describe(line, civ);
          },
          [](Civ& civ, LoadLine& line) { describe(line, civ); }};
}

template <auto member>
constexpr Section value(std::string_view key) {
  // The member is a template argument, so the lambda needs no capture to reach it.
  return one<[](auto& l, auto& civ) { l(civ.*member); }>(key);
}

// A line for each record of a list.
template <auto member, auto describe>
constexpr Section each(std::string_view key) {
  // Loading appends, so records keep their saved order. A record joins the list only once it has
  // been read whole; when describe throws, the list is untouched.
  return {key,
          [](const Civ& civ, std::string_view key, std::string& out) {
            for (const auto& record : civ.*member) {
              SaveLine line(out, key);
              describe(line, record);
            }
          },
          [](Civ& civ, LoadLine& line) {
            typename std::remove_reference_t<decltype(civ.*member)>::value_type record;
            describe(line, record);
            (civ.*member).push_back(std::move(record));
          }};
}

// A line for each entry of a map: its key, then what it holds.
template <auto member, auto describe>
constexpr Section entries(std::string_view key) {
  // A later line with the same key replaces the earlier entry. Both parts start from empty braces,
  // so numbers and arrays begin at zero.
  return {key,
          [](const Civ& civ, std::string_view key, std::string& out) {
            for (const auto& [id, held] : civ.*member) {
              SaveLine line(out, key);
              line(id);
              describe(line, held);
            }
          },
          [](Civ& civ, LoadLine& line) {
            typename std::remove_reference_t<decltype(civ.*member)>::key_type id{};
            typename std::remove_reference_t<decltype(civ.*member)>::mapped_type held{};
            describe(line(id), held);
            (civ.*member)[id] = held;
          }};
}

// All of a set on one line, which may be missing when it is empty.
template <auto member>
constexpr Section all(std::string_view key) {
  return {key,
          [](const Civ& civ, std::string_view key, std::string& out) {
            if ((civ.*member).empty()) return;
            SaveLine line(out, key);
            for (const auto& id : civ.*member) line(id);
          },
          [](Civ& civ, LoadLine& line) {
            while (line.left()) {
              // The blank test has to move past an empty field itself, since nothing else does so
              // before the loop goes round again.
              if (line.blank()) continue;
              typename std::remove_reference_t<decltype(civ.*member)>::value_type id{};
              line(id);
              (civ.*member).insert(id);
            }
          }};
}

// The places of an array's raised flags, all on one line.
template <auto member>
constexpr Section flags(std::string_view key) {
  // With places 0 and 3 raised, the line holds 0 and 3; with none raised, it holds just its key.
  // Loading only raises flags and never lowers one.
  return {key,
          [](const Civ& civ, std::string_view key, std::string& out) {
            SaveLine line(out, key);
            for (int i = 0; i < int((civ.*member).size()); ++i)
              if ((civ.*member)[size_t(i)]) line(i);
          },
          [](Civ& civ, LoadLine& line) {
            while (line.left()) {
              int i = 0;
              line(i);
              // Places beyond the array are passed over, so a line that names more flags than
              // there are still loads.
              if (i >= 0 && i < int((civ.*member).size())) (civ.*member)[size_t(i)] = true;
            }
          }};
}

// Small describes for members that are a plain number, a count of days or an array. They take part
// in the templates above just as the Saved functions do.
constexpr auto number = [](auto& l, auto& value) { l(value); };
constexpr auto days = [](auto& l, auto& value) { l.fixed(value, 3); };
constexpr auto amounts = [](auto& l, auto& values) {
  l.optional();
  for (auto& value : values) l(value);
};

// ---- sections with rules of their own

constexpr Section NAME{"civname",
                       [](const Civ& civ, std::string_view key, std::string& out) {
                         // Cleaned on the way out as well as in. Only safe is asked here, not
                         // valid, so an existing name shorter than a new one may be still loads.
                         SaveLine(out, key)(CivName::safe(civ.civName));
                       },
                       [](Civ& civ, LoadLine& line) {
                         std::string name;
                         line.optional()(name);
                         civ.civName = CivName::safe(name);
                       }};

// Free slots aren't written, so the others close up.
constexpr Section SLOTS{"slots",
                        [](const Civ& civ, std::string_view key, std::string& out) {
                          SaveLine line(out, key);
                          for (size_t i = 0; i < civ.slotTech.size(); ++i)
                            if (civ.slotTech[i] >= 0) line(civ.slotTech[i])(civ.slotLeft[i]);
                        },
                        [](Civ& civ, LoadLine& line) {
                          // Technology and remaining time come in pairs, so a lone last field is
                          // left unread.
                          for (size_t slot = 0; slot < civ.slotTech.size() && line.left() >= 2;) {
                            int tech = 0;
                            double left = 0;
                            line(tech)(left);
                            // An unknown technology uses up its pair but no slot: of three pairs
                            // with a bad one in the middle, the first and third land in slots 0
                            // and 1.
                            if (tech < 0 || tech >= Tech::COUNT) continue;
                            civ.slotTech[slot] = tech;
                            civ.slotLeft[slot++] = left;
                          }
                        }};

constexpr Section TOLLS{"toll",
                        [](const Civ& civ, std::string_view key, std::string& out) {
                          SaveLine line(out, key);
                          // Three fixed fields come first; whatever follows them on the line is
                          // the list of cut-off systems, however long.
                          line.fixed(civ.tollIncome, 4).fixed(civ.tollCost, 4)(civ.cutOffCount);
                          for (int sys : civ.cutOff) line(sys);
                        },
                        [](Civ& civ, LoadLine& line) {
                          line(civ.tollIncome)(civ.tollCost)(civ.cutOffCount);
                          while (line.left()) {
                            int sys = 0;
                            line(sys);
                            civ.cutOff.insert(sys);
                          }
                        }};

// Before farms could be told, every settled living world had two.
template <auto member>
constexpr Section colonies(std::string_view key) {
  return {key, each<member, Saved::colony>("").write, [](Civ& civ, LoadLine& line) {
            // Has to be asked before reading, which uses the fields up. Fewer than 16 fields mark
            // a line from before farms were saved.
            const bool old = line.left() < 16;
            each<member, Saved::colony>("").read(civ, line);
            // The reader above has just appended this colony, so the list can't be empty; a
            // damaged line throws before getting here.
            Colony& c = (civ.*member).back();
            if (old && c.active && c.type == World::BIO) c.farmLevel = 2;
          }};
}

// Craft are held by shared pointer, so the plain list template doesn't fit. Each is filled before
// it joins the list, which keeps a half-read one out.
constexpr Section CRAFT{"craft",
                        [](const Civ& civ, std::string_view key, std::string& out) {
                          for (const Civ::CraftPtr& c : civ.craft) {
                            SaveLine line(out, key);
                            Saved::craft(line, std::as_const(*c));
                          }
                        },
                        [](Civ& civ, LoadLine& line) {
                          auto c = std::make_shared<CraftRec>();
                          Saved::craft(line, *c);
                          civ.craft.push_back(std::move(c));
                        }};

// A plan that can't be is dropped, not the game.
constexpr Section LAUNCH_PLANS{"launchplan",
                               [](const Civ& civ, std::string_view key, std::string& out) {
                                 for (const LaunchQueue::Plan& p : civ.launchPlans) {
                                   SaveLine line(out, key);
                                   Saved::launchPlan(line, p);
                                 }
                               },
                               [](Civ& civ, LoadLine& line) {
                                 LaunchQueue::Plan p;
                                 // Caught here rather than in salvage, so that a bad plan isn't
                                 // counted as lost and load doesn't refuse the whole game over it.
                                 try {
                                   Saved::launchPlan(line, p);
                                 } catch (const LoadLine::Damaged&) {
                                   return;
                                 }
                                 // Of two plans with the same id the first is kept, and plans
                                 // beyond MOST are dropped.
                                 const bool there = std::any_of(
                                     civ.launchPlans.begin(), civ.launchPlans.end(),
                                     [&p](const LaunchQueue::Plan& other) { return other.id == p.id; });
                                 if (!p.valid() || there || civ.launchPlans.size() >= LaunchQueue::MOST)
                                   return;
                                 // Keeps the sequence at or above the id of every kept plan. The
                                 // saved sequence has to be read before the plans, as the table
                                 // orders it, or it would overwrite this.
                                 civ.launchSeq = std::max(civ.launchSeq, p.id);
                                 civ.launchPlans.push_back(std::move(p));
                               }};

constexpr Section DESIGNS{"design",
                          [](const Civ& civ, std::string_view key, std::string& out) {
                            for (const Design& d : civ.designs) {
                              SaveLine line(out, key);
                              Saved::design(line, d);
                            }
                          },
                          [](Civ& civ, LoadLine& line) {
                            Design d;
                            Saved::design(line, d);
                            // A design with an impossible mix of parts is left out without
                            // counting as lost.
                            if (!Design::valid(d.kind, d.hull, d.weapon, d.drive)) return;
                            // Names are unique among designs. Here the later line wins, unlike
                            // launch plans, where the earlier does.
                            std::erase_if(civ.designs,
                                          [&d](const Design& other) { return other.name == d.name; });
                            civ.designs.push_back(std::move(d));
                          }};

// The id comes first, for peers; its parts follow.
constexpr Section REQUESTS{"req",
                           [](const Civ& civ, std::string_view key, std::string& out) {
                             for (const Supply::Req& r : civ.supplyReqs) {
                               SaveLine line(out, key);
                               line(r.id());
                               Saved::request(line, r);
                             }
                           },
                           [](Civ& civ, LoadLine& line) {
                             std::string id;
                             Supply::Req r;
                             // The saved id is read only to get past it; the request makes its own
                             // from its parts.
                             Saved::request(line.optional()(id), r);
                             civ.supplyReqs.push_back(std::move(r));
                           }};

constexpr Section ROUTES{"rlog",
                         [](const Civ& civ, std::string_view key, std::string& out) {
                           // Both ends share one field, as "3:7", with the log's three values
                           // after it.
                           for (const auto& [ends, log] : civ.routeLog)
                             SaveLine(out, key)(std::to_string(ends.first) + ":" +
                                                std::to_string(ends.second))(log.since)(log.sent)(log.lost);
                         },
                         [](Civ& civ, LoadLine& line) {
                           std::string ends;
                           Supply::RouteLog log;
                           line(ends).optional()(log.since)(log.sent)(log.lost);
                           const auto parts = splitText(ends, ":");
                           int a = 0, b = 0;
                           // Ends that aren't two whole numbers count as damage, so the line is
                           // reported as lost instead of being logged under a wrong pair.
                           if (parts.size() != 2 || !readInt(parts[0], a) || !readInt(parts[1], b))
                             throw LoadLine::Damaged();
                           // The smaller end goes first, so "7:3" and "3:7" lead to the same
                           // entry.
                           civ.routeLog[std::minmax(a, b)] = log;
                         }};

constexpr Section OPERATIONS{
    "wop", each<&Civ::worldOps, Saved::operation>("").write, [](Civ& civ, LoadLine& line) {
      WorldOp o;
      Saved::operation(line, o);
      // An operation of an unknown kind, or with a level below 1, is dropped quietly. The kind
      // must be a place in OP_NAMES; the upper limit on the level is set later, in repair.
      const bool known = o.kind >= 0 && o.kind < int(Civ::OP_NAMES.size()) && o.level > 0;
      if (known) civ.worldOps.push_back(std::move(o));
    }};

constexpr Section STAR_DEATHS{"nova",
                              [](const Civ& civ, std::string_view key, std::string& out) {
                                for (const auto& [sys, when] : civ.novae) SaveLine(out, key)(sys)(when);
                              },
                              [](Civ& civ, LoadLine& line) {
                                // Each death has a line of its own, and the list keeps their
                                // order.
                                int sys = 0;
                                double when = 0;
                                line(sys)(when);
                                civ.novae.emplace_back(sys, when);
                              }};

constexpr Section RIVALS{"rival",
                         [](const Civ& civ, std::string_view key, std::string& out) {
                           for (const Rival& r : civ.rivals) {
                             {
                               SaveLine line(out, key);
                               Saved::rival(line, r);
                             }
                             // A rival at peace with nothing left over from a war gets no second
                             // line. A new lasting field in rivalWar has to be added to this test
                             // too, or it is lost whenever it alone is set.
                             const bool warlike = r.atWar || !r.claims.empty() || r.truceDays > 0 ||
                                                  r.warStrength > 0 || r.weariness > 0 || r.tradeFreeze > 0 ||
                                                  r.brokeTreatyDays > 0 || r.attackedDays > 0 ||
                                                  r.lentShips > 0 || r.stance != 0;
                             if (!warlike) continue;
                             // Written straight after the rival's own line, so the rival is
                             // already there when this one is loaded. The block above ends the
                             // first SaveLine before this one starts.
                             SaveLine line(out, "rwar");
                             line(r.id);
                             Saved::rivalWar(line, r);
                           }
                         },
                         [](Civ& civ, LoadLine& line) {
                           Rival r;
                           // Short lines, under 32 fields, come from before trust was saved apart
                           // from mood, so mood stands in for it. The count must be taken before
                           // the fields are read.
                           const bool old = line.left() < 32;
                           Saved::rival(line, r);
                           if (old) r.trust = r.mood;
                           civ.rivals.push_back(std::move(r));
                         }};

// What follows a rival's id; without that rival it says nothing.
template <auto describe>
void ofRival(Civ& civ, LoadLine& line) {
  // With no such rival the rest of the line goes unread, which isn't counted as damage. The
  // rival's line must therefore come earlier in the text.
  int id = 0;
  line(id);
  if (Rival* r = civ.rival(id)) describe(line, *r);
}

// The lines are written by RIVALS, so the writer here does nothing. The entry is still needed, for
// without it the loader wouldn't know the key and would skip them.
constexpr Section RIVAL_WARS{"rwar", [](const Civ&, std::string_view, std::string&) {},
                             ofRival<Saved::rivalWar>};

constexpr Section BLOCKADES{"rblock",
                            [](const Civ& civ, std::string_view key, std::string& out) {
                              for (const Rival& r : civ.rivals) {
                                // A rival with no blockade matters open gets no line and keeps its
                                // starting values on loading.
                                if (r.blockadeGrievance <= 0 && r.passageDays <= 0 && r.passageGrant <= 0 &&
                                    r.blockadeDays <= 0 && !r.blockadeNoted && !r.passage)
                                  continue;
                                SaveLine line(out, key);
                                line(r.id);
                                Saved::rivalBlockade(line, r);
                              }
                            },
                            ofRival<Saved::rivalBlockade>};

constexpr Section FORTRESSES{"rmega",
                             [](const Civ& civ, std::string_view key, std::string& out) {
                               // Written once work has begun or the fortress stands, so most of
                               // the early game carries no such line.
                               for (const Rival& r : civ.rivals)
                                 if (r.fortressProgress > 0 || r.fortressBuilt)
                                   SaveLine(out, key)(r.id)(r.fortressProgress)(r.fortressBuilt);
                             },
                             ofRival<[](auto& l, auto& r) { l(r.fortressProgress)(r.fortressBuilt); }>};

// Reports are worth less than the game: a damaged one is left out.
constexpr Section MISSIONS{"rmis", each<&Civ::reconMissions, Saved::reconMission>("").write,
                           [](Civ& civ, LoadLine& line) {
                             // The list reader appends only a mission read whole, so after a
                             // failure there is nothing to take back, and load doesn't refuse the
                             // game.
                             try {
                               each<&Civ::reconMissions, Saved::reconMission>("").read(civ, line);
                             } catch (const LoadLine::Damaged&) {}
                           }};

constexpr Section INTEL{"rintel",
                        [](const Civ& civ, std::string_view key, std::string& out) {
                          for (const Recon::Intel& i : civ.reconIntel) {
                            SaveLine line(out, key);
                            // Holdings travel as a single text field, packed by encodeHoldings
                            // here and unpacked by parseHoldings on loading.
                            Saved::reconIntel(line, i, Recon::encodeHoldings(i.holdings));
                          }
                        },
                        [](Civ& civ, LoadLine& line) {
                          Recon::Intel i;
                          std::string holdings;
                          try {
                            Saved::reconIntel(line, i, holdings);
                          } catch (const LoadLine::Damaged&) {
                            return;
                          }
                          i.holdings = Recon::parseHoldings(holdings, 0);
                          // One report for each key: a later line replaces an earlier one.
                          std::erase_if(civ.reconIntel,
                                        [&i](const Recon::Intel& old) { return old.key == i.key; });
                          civ.reconIntel.push_back(std::move(i));
                        }};

// Without its days it says nothing.
constexpr Section COOLDOWNS{"rcool", entries<&Civ::reconCooldowns, number>("").write,
                            [](Civ& civ, LoadLine& line) {
                              if (line.left() >= 2) entries<&Civ::reconCooldowns, number>("").read(civ, line);
                            }};

constexpr Section SURVEYS{"surv",
                          [](const Civ& civ, std::string_view key, std::string& out) {
                            for (const std::string& done : civ.doneKeys) SaveLine(out, key)(done);
                          },
                          [](Civ& civ, LoadLine& line) {
                            std::string done;
                            line(done);
                            civ.doneKeys.insert(std::move(done));
                          }};

constexpr Section CHARTED{"hzc",
                          [](const Civ& civ, std::string_view key, std::string& out) {
                            for (int sys : civ.hzCharted) SaveLine(out, key)(sys);
                          },
                          [](Civ& civ, LoadLine& line) {
                            int sys = 0;
                            line(sys);
                            civ.hzCharted.insert(sys);
                          }};

template <auto member>
constexpr Section onlyIfSet(std::string_view key) {
  return {key,
          [](const Civ& civ, std::string_view key, std::string& out) {
            // A flag that isn't set leaves no line, and on loading it keeps the value a new Civ
            // starts with.
            if (civ.*member) SaveLine(out, key)(true);
          },
          value<member>("").read};
}

// Saving follows this order, while loading follows the order of the text. So a rival must come
// before its rwar, rmega and rblock lines, and launchseq before the plans. Keys have to differ,
// since the lookup keeps just one section for each. Taking a key out makes the loader skip its
// lines without complaint.
constexpr Section SECTIONS[] = {
    one<Saved::home>("home"),
    value<&Civ::species>("species"),
    NAME,
    one<[](auto& l, auto& civ) { amounts(l, civ.res); }>("res"),
    one<[](auto& l, auto& civ) { amounts(l, civ.price); }>("price"),
    flags<&Civ::researched>("tech"),
    SLOTS,
    one<[](auto& l, auto& civ) {
      // The cooldown comes first, kept to three decimals, then one choice for each doctrine.
      l.optional().fixed(civ.doctrineCooldown, 3);
      for (auto& option : civ.doctrine) l(option);
    }>("doctrine"),
    one<Saved::arms>("arms"),
    entries<&Civ::gatePolicy, number>("gate"),
    entries<&Civ::anomalyDays, days>("anom"),
    TOLLS,
    each<&Civ::slugs, Saved::slug>("slug"),
    each<&Civ::tugs, Saved::tug>("tug"),
    value<&Civ::tutorialStep>("tut"),
    one<Saved::hunger>("hunger"),
    one<Saved::war>("war"),
    one<Saved::crowd>("crowd"),
    flags<&Civ::goalFlags>("goals"),
    colonies<&Civ::colonies>("col"),
    colonies<&Civ::brokenAway>("ocol"),
    CRAFT,
    value<&Civ::launchSeq>("launchseq"),
    LAUNCH_PLANS,
    each<&Civ::starships, Saved::starship>("ship"),
    each<&Civ::docks, Saved::dock>("dock"),
    each<&Civ::vessels, Saved::vessel>("vessel"),
    value<&Civ::vesselSeq>("vseq"),
    value<&Civ::vHull>("vhull"),
    value<&Civ::vWeapon>("vweap"),
    DESIGNS,
    each<&Civ::frontDeliveries, Saved::frontDelivery>("supply"),
    REQUESTS,
    each<&Civ::supplyLoads, Saved::load>("load"),
    ROUTES,
    entries<&Civ::supplyKeep, amounts>("keep"),
    one<Saved::supplyTotals>("lseq"),
    one<[](auto& l, auto& civ) { Saved::pirateBase(l, civ.pirates); }>("pbase"),
    each<&Civ::raiders, Saved::raider>("raider"),
    each<&Civ::strands, Saved::strand>("strand"),
    each<&Civ::sites, Saved::site>("site"),
    value<&Civ::siteSeq>("siteseq"),
    each<&Civ::freight, Saved::freight>("freight"),
    one<Saved::scope>("scope"),
    entries<&Civ::flown, number>("flown"),
    one<Saved::flights>("flyday"),
    CHARTED,
    each<&Civ::hzRigs, Saved::rig>("hzrig"),
    value<&Civ::hzRoll>("hzroll"),
    OPERATIONS,
    entries<&Civ::studies, number>("study"),
    each<&Civ::sysMods, Saved::modifier>("smod"),
    STAR_DEATHS,
    each<&Civ::collisions, Saved::encounter>("collide"),
    each<&Civ::traders, Saved::trader>("trader"),
    value<&Civ::lastMerchantDay>("merchant"),
    onlyIfSet<&Civ::rivalsPlaced>("rivals"),
    value<&Civ::reputation>("rep"),
    RIVALS,
    RIVAL_WARS,
    each<&Civ::rivalColonies, Saved::rivalColony>("rcol"),
    value<&Civ::rivalShipSeq>("rshipseq"),
    each<&Civ::rivalShips, Saved::rivalShip>("rship"),
    FORTRESSES,
    BLOCKADES,
    MISSIONS,
    INTEL,
    COOLDOWNS,
    entries<&Civ::matStock, amounts>("mstock"),
    entries<&Civ::mined, amounts>("mined"),
    SURVEYS,
    all<&Civ::visited>("visit"),
    onlyIfSet<&Civ::fog>("fog"),
    all<&Civ::seen>("seen"),
};

const Section* sectionOf(std::string_view word) {
  // Built once, at the first call. Its keys and pointers lead into SECTIONS, which lasts as long
  // as the program, so they stay valid.
  static const auto BY_WORD = [] {
    std::unordered_map<std::string_view, const Section*> map;
    for (const Section& s : SECTIONS) map[s.key] = &s;
    return map;
  }();
  const auto at = BY_WORD.find(word);
  return at == BY_WORD.end() ? nullptr : at->second;
}

// Takes any number of amounts at once and changes them in place; they must be doubles, to match
// the 0.0.
template <typename... Amounts>
void noneBelowZero(Amounts&... amounts) {
  ((amounts = std::max(amounts, 0.0)), ...);
}

// Runs for the player's colonies and for those that broke away. Stocks can't be negative, shares
// stay between 0 and 1, and levels between 0 and 99.
void repair(Colony& c) {
  noneBelowZero(c.pop, c.mass, c.reserve);
  for (double& stock : c.stock) noneBelowZero(stock);
  c.pollution = std::clamp(c.pollution, 0.0, 1.0);
  c.fedLevel = std::clamp(c.fedLevel, 0.0, 1.0);
  c.mineLevel = std::clamp(c.mineLevel, 0, 99);
  c.farmLevel = std::clamp(c.farmLevel, 0, 99);
}

// What files and peers may hold but the game never would.
void repair(Civ& civ) {
  civ.day = std::clamp(civ.day, 0.0, 1e7);
  // Must follow the clamp of the day, as it compares with it: a merchant can't have come later
  // than today.
  civ.lastMerchantDay = std::min(civ.lastMerchantDay, civ.day);
  for (Colony& c : civ.colonies) repair(c);
  for (Colony& c : civ.brokenAway) repair(c);
  for (RCol& c : civ.rivalColonies) noneBelowZero(c.pop, c.cap, c.mass);
  // Starts at FOOD, so the resources listed before it keep a negative value.
  for (size_t r = Civ::FOOD; r < civ.res.size(); ++r) noneBelowZero(civ.res[r]);
  for (auto* stocks : {&civ.matStock, &civ.supplyKeep})
    for (auto& [sys, amounts] : *stocks)
      for (double& amount : amounts) noneBelowZero(amount);
  // One sum tests three fields, since anything added to NaN is NaN. The mark is then copied to x,
  // so that x alone shows it.
  for (const Civ::CraftPtr& c : civ.craft)
    if (std::isnan(c->y + c->vx + c->vy)) c->x = std::numeric_limits<double>::quiet_NaN();
  for (Freight& f : civ.freight) f.jumps = std::clamp(f.jumps, 0, 99);
  // The level has to be a place in DOCK_CAP, from 1 to the last.
  for (Dock& d : civ.docks) d.level = std::clamp(d.level, 1, int(Logistics::DOCK_CAP.size()) - 1);
  civ.species = std::clamp(civ.species, 0, 2);
  civ.fleetPower = std::max(0.1, civ.fleetPower);
  // A choice out of range goes back to -1 instead of the nearest one, so a bad 7 doesn't turn into
  // option 2.
  for (int& option : civ.doctrine)
    if (option < -1 || option > 2) option = -1;
  for (auto& [gate, policy] : civ.gatePolicy)
    policy = std::clamp(policy, int(Chokes::OPEN), int(Chokes::CLOSED));
  for (Rival& r : civ.rivals) r.species = std::clamp(r.species, 0, 2);
  for (HzRig& r : civ.hzRigs) r.kind = std::clamp(r.kind, 0, int(Hazard::KINDS.size()) - 1);
  // Levels count from 1, so the highest equals the size of the table, not the size less one. The
  // reader has already refused levels below 1.
  for (WorldOp& o : civ.worldOps) o.level = std::min(o.level, int(Civ::OP_LEVEL_MUL.size()));
  for (Vessel& v : civ.vessels) {
    // An unknown hull becomes iron and an unknown weapon none, so the vessel itself is kept.
    if (v.hull < 0 || v.hull > Hull::RARE_METAL) v.hull = Hull::IRON;
    if (v.weapon < 0 || v.weapon > Weapon::MISSILES) v.weapon = Weapon::NONE;
    v.rerouted = std::max(v.rerouted, int(Vessel::SAME));
  }
  std::erase_if(civ.reconCooldowns, [](const auto& entry) { return entry.second <= 0; });
  // Systems seen matter only under fog. The home system, once there is one, always counts as
  // visited.
  if (!civ.fog) civ.seen.clear();
  if (civ.homeSys >= 0) civ.visited.insert(civ.homeSys);

  // Every age that a known technology needs has come.
  int age = 0;
  // Finds the highest tier among known technologies, leaving out the ages themselves. The loop
  // after it then grants that age and each one below it: a known technology of tier 3 brings ages
  // 3, 2 and 1.
  for (const Tech& t : Civ::TECHS)
    if (civ.has(t.id) && !Civ::isAge(t.id)) age = std::max(age, t.tier);
  for (; age > 0; --age) civ.researched[size_t(Civ::AGE_TECH[size_t(age)])] = true;
}

}  // namespace

std::string Civ::save() const {
  // The header goes first, because salvage turns away text that doesn't start with it. It has to
  // bring its own line end, since nothing is added between it and the first section.
  std::string out(SAVE_HEADER);
  for (const Section& s : SECTIONS) s.write(*this, s.key, out);
  return out;
}

std::vector<std::string_view> Civ::savedKeys() {
  std::vector<std::string_view> keys;
  for (const Section& s : SECTIONS) keys.push_back(s.key);
  return keys;
}

// The strict way in: one lost line gives null, as does text that salvage can't begin with.
// Sections that drop their own bad lines don't count towards this.
std::shared_ptr<Civ> Civ::load(std::string_view text, std::shared_ptr<Galaxy> galaxy) {
  const Salvaged read = salvage(text, std::move(galaxy));
  return read.lost ? nullptr : read.civ;
}

// The lenient way in: bad lines are counted and left out, and the rest is repaired and entered
// into the galaxy. The result has no civ when the header doesn't match or the home line is
// damaged.
Civ::Salvaged Civ::salvage(std::string_view text, std::shared_ptr<Galaxy> galaxy) {
  const std::string current = direct(std::string(text));
  if (!current.starts_with(SAVE_HEADER)) return {};

  Salvaged read{std::make_shared<Civ>()};
  for (std::string_view raw : splitText(current, "\n")) {
    LoadLine line(raw);
    const Section* section = sectionOf(line.key());
    // Unknown keys are passed over and not counted, so lines of sections that no longer exist
    // don't stop a load.
    if (!section) continue;
    try {
      section->read(*read.civ, line);
    } catch (const LoadLine::Damaged&) {
      if (section->key == "home") return {};  // nothing else makes sense without it
      ++read.lost;
    }
  }
  if (read.lost) {  // a people may be among them
    // Losing a rival's line leaves its colonies and ships pointing at nobody, so they go too. This
    // waits until all lines are read, when every surviving rival is known.
    const auto ownerless = [&read](const auto& theirs) { return !read.civ->rival(theirs.rival); };
    std::erase_if(read.civ->rivalColonies, ownerless);
    std::erase_if(read.civ->rivalShips, ownerless);
  }
  // Repair comes before enter, so that values are within range by then. Cut lines aren't taken
  // from the text but worked out last, from the rivals, colonies and lanes as loaded; the flags
  // match the freight list place by place.
  repair(*read.civ);
  read.civ->enter(std::move(galaxy));
  const std::vector<bool> cut = Routes::cutFreight(*read.civ);
  for (size_t i = 0; i < cut.size(); ++i) read.civ->freight[i].cut = cut[i];
  return read;
}

std::shared_ptr<Civ> Civ::upgrade(std::string_view text) {
  const std::string old(text);
  // Both lines must stand in the old text itself, each key at the start of a line and followed by
  // a tab. Without them there is no game to carry over.
  if (upgradeVersion(old) < 1 || old.find("\nhome\t") == old.npos || old.find("\nres\t") == old.npos)
    return nullptr;
  // Only the first line is swapped for the current header; the sections then load by the usual
  // strict rules, so damage gives null.
  const auto civ = load(std::string(SAVE_HEADER) + old.substr(old.find('\n') + 1));
  if (!civ || civ->homeSys < 0 || civ->homeWorld.empty()) return nullptr;
  // Key materials are newer than the oldest saves.
  if (old.starts_with("civ9\n") && civ->matStock.empty()) civ->matStock[civ->homeSys] = START_MATS;
  return load(civ->save());  // just what the current form keeps
}
