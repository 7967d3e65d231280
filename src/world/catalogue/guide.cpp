/*
 * Records what a player has come across and turns it into names, descriptions and saved text. Both
 * scans wrap the guide in a Visit for one place; it writes each find as a short key, and the set
 * of key@place sightings decides whether that find is new, seen in a further place or already
 * counted. name() and desc() look a key up in the tables by its letter and the number or id after
 * the colon. save() and load() share one line format, so they must change together, and the keys
 * in it depend on the order of the tables.
 */
#include "world/catalogue/guide.h"

#include <algorithm>
#include <map>

#include "store/text.h"
#include "world/bodies/black_hole.h"
#include "world/bodies/host.h"
#include "world/catalogue/materials.h"
#include "world/catalogue/specials.h"
#include "world/catalogue/tags.h"

// The first field is what follows "o:" in a key. Since keys are saved, renaming an id leaves old
// entries showing the bare id as their name, with no description.
const std::array<Guide::Object, 13> Guide::OBJECTS{{
    {"moon", "Moons", "Smaller worlds circling a planet. Good places for mines and telescopes."},
    {"rings", "Planetary rings",
     "Bands of ice and dust around a planet, sometimes bright enough to see from far away."},
    {"belt", "Asteroid belt", "A band of rocky leftovers that never became a planet."},
    {"comet", "Comets", "Icy wanderers on long, stretched-out orbits."},
    {"bigcomet", "Great comet", "One enormous comet whose tail stretches across the system."},
    {"dust", "Warm dust disk", "Glowing dust around a young star, the raw stuff of future worlds."},
    {"planetesimal", "Planetesimal disk",
     "Countless young bodies colliding and sticking together to build planets."},
    {"moonlet", "Moonlet ring", "Thousands of tiny moons orbiting together like a ring."},
    {"trojan", "Trojan swarm", "Asteroids trapped in a giant's orbit, 60 degrees ahead of and behind it."},
    {"panel", "Ancient orbital panels", "Old panels still catching sunlight. Someone built them long ago."},
    {"accretion", "Accretion disk", "Matter heated white-hot as it spirals into a black hole."},
    {"rogue", "Captured rogue world", "A planet that wandered between the stars until this one caught it."},
    {"companion", "Companion star", "A second star on a wide orbit, sometimes with planets of its own."},
}};

namespace {

// Opens the saved text; load() gives an empty guide for text that starts otherwise.
constexpr std::string_view TAG = "G1";

// Indexed by the number in an "s:" key, so the order must follow the star kinds that starKind()
// and the system's kind use.
constexpr std::array<std::string_view, 9> STAR_DESC{
    "Small, cool and long-lived. Its habitable zone hugs the star, so living worlds orbit close in.",
    "A steady, mild star, kinder to life than most.",
    "A yellow-white star like our own Sun, with a comfortable habitable zone.",
    "Huge, hot and short-lived. It scorches its inner worlds and pushes the habitable zone far out.",
    "Two stars locked in orbit. Planets circle the pair from a safe distance.",
    "The cooling core of a dead star: Earth-sized, incredibly dense and dim.",
    "A spinning neutron star sweeping beams of radiation across its system.",
    "So dense that nothing escapes it. Get too close and you won't come back.",
    "The giant at the galaxy's heart, heavier than millions of suns."};

// Indexed by the body's type. Its length is also the limit in world(), which records no type
// beyond the table.
constexpr std::array<std::string_view, 11> PLANET_DESC{
    "Bare rock and craters, rich in structurals: iron, nickel, magnesium.",
    "Dry, dusty, windswept plains.",
    "A world wrapped in deep water.",
    "Land and sea under a breathable sky: ideal for settlers.",
    "Frozen solid: water and other volatile ices under the crust.",
    "So hot that its surface flows.",
    "Buried under a thick, poisonous greenhouse.",
    "A huge ball of hydrogen and storms, often with many moons.",
    "A cold giant of water, ammonia and methane ices.",
    "A dirty snowball that grows a tail near its star.",
    "A living world. Life has reshaped its land, sea and sky."};

constexpr std::string_view TIERS_DESC =
    "Materials come in three tiers. Tier 1, iron, silicates and water, is in every home system and builds "
    "stations, satellites, labs, starships and bases. Tier 2 adds titanium: a trickle at home and more from "
    "veins on other worlds, for gas harvesters, defence platforms and spaceports. Tier 3 needs rare metals "
    "or helium-3, which your home system doesn't have: the Ring Habitat, Dyson Collector, Star Base and "
    "Ascension Gate mean finding worlds that hold them.";
constexpr std::string_view RICH_DESC =
    "Some rocky worlds outside home are rich in titanium or rare metals; a survey satellite shows it on the "
    "world's card, and the galaxy map lists the ones you've found. Mines on a rich world yield several times "
    "an ordinary world's, and its deep veins keep a fifth of their first yield after the surface seams run "
    "out.";
// In the order of the totals given to scanMaterials(), whose index becomes the number in the key.
constexpr std::array<std::string_view, Materials::KEYS> MATERIAL_DESC{
    "Tier 1. Every rocky world; dug with structurals.",
    "Tier 2. A trickle from every rocky crust, much more from rich worlds outside home.",
    "Tier 1. Rock brought up with structurals.",
    "Tier 3. Rocky worlds dug with structurals (rich worlds most), a little from exotics.",
    "Tier 1. Ice, oceans and wet worlds; dug with volatiles.",
    "Tier 3. Gas and ice giants outside home, by Gas Harvester or Helium-3 Scoop."};

// Names that only these bodies have.
struct Swarm {
  std::string_view body, object;
};
// Matched against the whole name of a small body. Two names may share one object, as both kinds of
// panel do.
constexpr Swarm SWARMS[] = {
    {"Asteroid", "belt"},       {"Comet", "comet"},       {"Warm dust", "dust"},
    {"Moonlet", "moonlet"},     {"Trojan", "trojan"},     {"Planetesimal", "planetesimal"},
    {"Orbital panel", "panel"}, {"Swarm panel", "panel"}, {"Accretion glow", "accretion"}};

// The number after the colon, or -1.
int numberIn(std::string_view key) {
  int32_t number;
  // The size is tested first, as substr throws when it starts past the end. A key such as
  // "m:tiers" has no number and gives -1, which entryOf() turns into an empty text.
  return key.size() > 2 && readInt(key.substr(2), number) ? number : -1;
}

template <typename Table>
std::string_view entryOf(const Table& table, int index) {
  // Empty for an index outside the table. load() relies on that to drop star, planet and material
  // entries whose number is unknown.
  return index >= 0 && index < int(table.size()) ? std::string_view(table[size_t(index)])
                                                 : std::string_view();
}

const Guide::Object* objectOf(std::string_view key) {
  const auto found =
      std::ranges::find(Guide::OBJECTS, key.substr(std::min<size_t>(2, key.size())), &Guide::Object::id);
  return found == Guide::OBJECTS.end() ? nullptr : &*found;
}

}  // namespace

// One look at one place.
struct Guide::Visit {
  Guide& guide;
  const std::string place, day;
  std::vector<std::string> fresh;

  void add(std::string key) {
    // The set makes repeated scans harmless. The first "s:2" at A makes an entry with one place,
    // another at A changes nothing, and one at B raises the count to 2.
    const bool firstHere = guide.sightings.insert(key + '@' + place).second;
    if (!firstHere) return;
    ++guide.revision;
    if (const auto known = std::ranges::find(guide.entries, key, &Entry::key); known != guide.entries.end()) {
      ++known->places;
      return;
    }
    // The name is copied before the key is moved away, because name() may return a view into the
    // key itself.
    fresh.emplace_back(name(key));
    guide.entries.push_back({std::move(key), place, day, 1});
  }
  // The braces make a string of the two characters. Parentheses would take the letter as a count
  // and give 115 colons for 's'.
  void add(char kind, int number) { add(std::string{kind, ':'} + std::to_string(number)); }

  void raise(Record& record, double value, const std::string& holder) {
    // A tie keeps the earlier holder. Written as a negation, the test also turns away a NaN, which
    // could otherwise never be beaten.
    if (!(value > record.value)) return;
    record = {holder, value};
    ++guide.revision;
  }

  void star(const Body& body, bool catalogue) {
    // False when the scene has a system: its kind is then added once by system(), which can name a
    // pair of stars as one kind where each star alone could not. The mass competes for the record
    // either way.
    if (catalogue) add('s', starKind(body));
    raise(guide.heaviestStar, body.mass, body.name);
  }

  void small(const Body& body) {
    const auto swarm = std::ranges::find(SWARMS, std::string_view(body.name), &Swarm::body);
    if (swarm != std::end(SWARMS)) add("o:" + std::string(swarm->object));
  }

  void world(const Body& body, const World::StarSys* sys) {
    if (body.type >= 0 && body.type < int(PLANET_DESC.size())) add('p', body.type);
    if (body.type == World::COMET) add("o:comet");
    if (body.ringed) add("o:rings");
    // Moons count as a kind of find but don't compete with planets for the mass record.
    if (body.moon)
      add("o:moon");
    else
      raise(guide.biggestPlanet, body.mass, body.name);
    // Without a system there is nothing to look the tag up in, and 0 means that the world has
    // none.
    if (const int tag = sys ? Tag::of(*sys, body.name) : 0) add('t', tag);
  }

  void countMoons(std::span<const BodyPtr> bodies) {
    std::map<const Body*, int> moons;
    for (const auto& moon : bodies) {
      if (!moon->alive || !moon->moon || !moon->isWorld()) continue;
      const BodyPtr* host = hostAt(bodies, moon.get(), moon->x, moon->y);
      // The count goes up moon by moon and is offered each time, so the last offer for a host is
      // its full number: three moons offer 1, 2 and 3. A moon whose host is a star is left out.
      if (host && !(*host)->isStar) raise(guide.mostMoons, ++moons[host->get()], (*host)->name);
    }
  }

  void system(const World::StarSys& sys) {
    add('s', sys.kind);
    if (sys.special >= 0) add('x', sys.special);
    if (!sys.companions.empty()) add("o:companion");
    // The slash belongs to the search, so the bare word in the extras doesn't count.
    if (sys.extras.find("rogue/") != sys.extras.npos) add("o:rogue");
    if (sys.extras.find("bigcomet/") != sys.extras.npos) add("o:bigcomet");
  }
};

std::vector<std::string> Guide::scan(std::span<const BodyPtr> bodies, const World::StarSys* sys,
                                     std::string_view place, std::string_view day) {
  // An empty place gets a fixed name, so that all scenes without one share their sightings and
  // count as a single place.
  Visit visit{*this, std::string(place.empty() ? "Sandbox" : place), std::string(day), {}};
  if (places.insert(visit.place).second) ++revision;
  // Comes before the bodies, so the system's kinds are listed ahead of those of its worlds when
  // both are new.
  if (sys) visit.system(*sys);
  int count = 0;
  for (const auto& body : bodies) {
    if (!body->natural()) continue;
    ++count;
    if (body->isStar)
      visit.star(*body, !sys);
    else if (body->small)
      visit.small(*body);
    else
      visit.world(*body, sys);
  }
  visit.countMoons(bodies);
  visit.raise(busiestPlace, count, visit.place);
  // Fresh is a member, not a local variable, so without the move the return would copy it.
  return std::move(visit.fresh);
}

std::vector<std::string> Guide::scanMaterials(std::span<const double> totals, std::string_view richPlace,
                                              std::string_view place, std::string_view day) {
  // Unlike scan(), this doesn't add to the places visited; they appear only in entries and
  // sightings.
  Visit visit{*this, std::string(place), std::string(day), {}};
  visit.add("m:tiers");
  for (size_t i = 0; i < totals.size(); ++i) {
    // The guide keeps a material once it is found, even if a later total falls below a half.
    if (totals[i] >= 0.5) visit.add('m', int(i));
  }
  if (richPlace.empty()) return std::move(visit.fresh);
  // The rich world is credited to its own place, which needs a second Visit. It takes over the
  // names found so far, so the caller gets a single list.
  Visit rich{*this, std::string(richPlace), visit.day, std::move(visit.fresh)};
  rich.add("m:rich");
  return std::move(rich.fresh);
}

const Guide::Entry* Guide::find(std::string_view key) const {
  // The pointer leads into the vector of entries, so it holds only until a scan adds one.
  const auto found = std::ranges::find(entries, key, &Entry::key);
  return found == entries.end() ? nullptr : &*found;
}

int Guide::count(std::string_view prefix) const {
  // "p:" counts the planet types found, an empty prefix all entries.
  return int(std::ranges::count_if(entries, [prefix](const Entry& e) { return e.key.starts_with(prefix); }));
}

std::string Guide::foundLine(std::string_view key) const {
  const Entry* entry = find(key);
  if (!entry) return {};
  std::string line = "First found at " + entry->place;
  if (!entry->day.empty()) line += " on " + entry->day;
  if (entry->places >= 2) line += " · seen in " + std::to_string(entry->places) + " places";
  return line;
}

int Guide::starKind(const Body& star) {
  // The remains of dead stars are told by their state before the mass is looked at, because the
  // limits below hold for ordinary stars only. There each limit belongs to the heavier kind: 3599
  // is a red dwarf, 3600 an orange one.
  if (star.blackHole) return isSupermassive(star) ? Star::SUPERMASSIVE : Star::BLACK_HOLE;
  if (star.starState == Body::WHITE_DWARF) return Star::WHITE_DWARF;
  if (star.starState == Body::NEUTRON_STAR) return Star::PULSAR;
  return star.mass < 3600    ? Star::RED_DWARF
         : star.mass < 9500  ? Star::ORANGE_DWARF
         : star.mass < 35000 ? Star::SUN_LIKE
                             : Star::BLUE_GIANT;
}

std::string_view Guide::name(std::string_view key) {
  const int number = numberIn(key);
  switch (key.empty() ? 0 : key[0]) {
    case 's': return entryOf(Star::KIND_NAMES, number);
    case 'p': return entryOf(Body::P_NAMES, number);
    // Tags and special systems get a general name when theirs is unknown, so load() keeps such
    // entries.
    case 't': return Tag::name(number).empty() ? "Unique world" : Tag::name(number);
    case 'x': return specialName(number).empty() ? "Unique system" : specialName(number);
    case 'm':
      if (key == "m:tiers") return "Material tiers";
      if (key == "m:rich") return "Rich worlds";
      return entryOf(Materials::KEY_NAMES, number);
  }
  const Object* object = objectOf(key);
  // An unknown object is called by the rest of its key. That view points into the caller's text
  // and must not outlive it.
  return object ? object->name : key.substr(std::min<size_t>(2, key.size()));
}

std::string Guide::desc(std::string_view key) {
  const int number = numberIn(key);
  switch (key.empty() ? 0 : key[0]) {
    case 's': return std::string(entryOf(STAR_DESC, number));
    case 'p': return std::string(entryOf(PLANET_DESC, number));
    case 't': return std::string(Tag::description(number));
    case 'x': return std::string(specialDescription(number));
    case 'm':
      return std::string(key == "m:tiers"  ? TIERS_DESC
                         : key == "m:rich" ? RICH_DESC
                                           : entryOf(MATERIAL_DESC, number));
  }
  const Object* object = objectOf(key);
  return object ? std::string(object->description) : std::string();
}

std::string Guide::save() const {
  std::string text(TAG);
  // Writes a holder and its value as two fields. The calls below must keep the order of the array
  // in load(), which tells the records apart by position alone.
  const auto record = [&text](const Record& r, bool counted) {
    (text += oneField(r.holder)) += '\t';
    text += counted ? std::to_string(int(r.value)) : numberText(r.value);
  };
  text += '\n';
  record(biggestPlanet, false);
  text += '\t';
  record(heaviestStar, false);
  text += '\t';
  record(mostMoons, true);
  text += '\t';
  record(busiestPlace, true);
  text += '\n';
  // Each place is followed by a tab, so the line ends in an empty field that load() skips.
  for (const auto& place : places) (text += oneField(place)) += '\t';
  for (const Entry& e : entries) {
    text +=
        '\n' + e.key + '\t' + oneField(e.place) + '\t' + oneField(e.day) + '\t' + std::to_string(e.places);
  }
  // The sightings share one line, marked by a # where an entry has its key.
  text += "\n#";
  for (const auto& sighting : sightings) (text += '\t') += oneField(sighting);
  return text;
}

Guide Guide::load(std::string_view text) {
  // Revision isn't saved, so a loaded guide starts again at 0.
  Guide guide;
  const auto lines = splitText(text, "\n");
  if (!text.starts_with(TAG) || lines.size() < 2) return guide;
  const auto records = splitText(lines[1], "\t");
  Record* const into[] = {&guide.biggestPlanet, &guide.heaviestStar, &guide.mostMoons, &guide.busiestPlace};
  for (size_t i = 0; i < std::size(into); ++i) {
    // Record i takes fields 2i and 2i + 1, so mostMoons, at 2, reads 4 and 5. The value is read
    // before the holder is set, so a record with a damaged number doesn't get a name.
    if (2 * i + 1 >= records.size() || !readDouble(records[2 * i + 1], into[i]->value)) return guide;
    into[i]->holder = records[2 * i];
  }
  if (lines.size() < 3) return guide;
  for (std::string_view place : splitText(lines[2], "\t")) {
    if (!place.empty()) guide.places.emplace(place);
  }
  for (size_t i = 3; i < lines.size(); ++i) {
    const auto f = splitText(lines[i], "\t");
    if (f[0] == "#") {
      for (size_t k = 1; k < f.size(); ++k) {
        // Without these, the next scan of a known place would count it again for each of its
        // entries.
        if (!f[k].empty()) guide.sightings.emplace(f[k]);
      }
      continue;
    }
    int32_t places;
    // A bad entry is skipped by itself and reading goes on with the next line, whereas a bad
    // record above ends it.
    if (f.size() < 4 || name(f[0]).empty() || !readInt(f[3], places)) continue;
    const Entry entry{std::string(f[0]), std::string(f[1]), std::string(f[2]), places};
    const auto known = std::ranges::find(guide.entries, entry.key, &Entry::key);
    // A key that appears twice keeps its first position and takes the later values, so each kind
    // has one entry.
    if (known == guide.entries.end())
      guide.entries.push_back(entry);
    else
      *known = entry;
  }
  return guide;
}
