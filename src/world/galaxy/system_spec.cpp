/*
 * Splits a spec into tokens at whitespace and goes through all of them once for each kind of
 * prefix: stars, companions, worlds, then extras. The order of these passes matters, not that of
 * the kinds in the spec: worlds need the zone and masses of the stars and the list of companions,
 * and extras need the finished worlds. Within a kind the tokens' order counts, since each world is
 * placed outside the one before it around the same host. Colours and moons use the caller's random
 * source on the way. A malformed number or a missing field ends the build with an exception.
 */
#include "world/galaxy/system_spec.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <stdexcept>
#include <vector>

#include "store/text.h"
#include "world/bodies/body.h"
#include "world/catalogue/notables.h"
#include "world/catalogue/tags.h"
#include "world/galaxy/moon_spacing.h"
#include "world/random.h"
#include "world/steady_math.h"

namespace {

using StarSys = Galaxy::StarSys;
using Fields = std::vector<std::string_view>;

// Ratio of each moon's orbit to the one inside it: a world of mass 8 has a radius of 1 in
// addMoons, so its moons start at 2.6, 4.03 and about 6.25.
constexpr double MOON_STEP = 1.55;

[[noreturn]] void fail(std::string_view what) {
  throw std::invalid_argument("bad system spec: " + std::string(what));
}

std::string_view field(const Fields& fields, size_t i) {
  if (i >= fields.size()) fail("a field is missing");
  return fields[i];
}

double number(std::string_view text) {
  double value;
  if (!readDouble(text, value)) fail(text);
  return value;
}

int integer(std::string_view text) {
  int32_t value;
  if (!readInt(text, value)) fail(text);
  return value;
}

struct Options {
  int host = -1, moons = 0;
  bool rings = false;
  std::string name;
  Argb color = 0;
  std::string_view unique, moonKey;  // keys of unique objects
  int moonType = 0;
};

// Starts at the fourth field, since the first three are place, mass and type. Options may come in
// any order, a later one replaces an earlier one of its letter, and unknown letters are passed
// over. "m2" asks for two moons.
Options readOptions(const Fields& fields) {
  Options o;
  for (size_t i = 3; i < fields.size(); ++i) {
    if (fields[i].empty()) continue;
    const std::string_view rest = fields[i].substr(1);
    switch (fields[i][0]) {
      case 'm': o.moons = integer(rest); break;
      case 'r': o.rings = true; break;
      case 'n':
        o.name = rest;
        // Whitespace separates tokens, so a name can't contain it and uses underscores instead:
        // "nNew_Hope" becomes "New Hope".
        std::replace(o.name.begin(), o.name.end(), '_', ' ');
        break;
      // Text that isn't hexadecimal leaves 0, which addWorld takes as no colour given.
      case 'c': std::from_chars(rest.data(), rest.data() + rest.size(), o.color, 16); break;
      case 'g': o.unique = rest; break;
      case 'h': o.host = integer(rest); break;
      case 'q': {
        const Fields parts = splitText(rest, "/");
        o.moonKey = field(parts, 0);
        o.moonType = integer(field(parts, 1));
        break;
      }
    }
  }
  return o;
}

// Both aroundPrimary and addMoons ask here, so that room is made for the very moon that is added
// later. A twin of a world of mass 4 gets 1; for a mass of 8 the cap of 1.5 applies.
double uniqueMoonMass(const Options& o, double worldMass) {
  return o.moonKey == "TWIN" ? std::min(0.25 * worldMass, 1.5) : 0.03;
}

// Good for one build: the letter and the last neighbours run on from world to world and aren't
// reset. The tokens are views, so the spec must outlive the builder.
class Builder {
 public:
  Builder(StarSys& sys, std::string_view spec, Random& rng) : sys(sys), rng(rng) {
    for (std::string_view token : splitText(spec, " \t\n\v\f\r")) {
      if (!token.empty()) tokens.push_back(token);
    }
  }

  void build() {
    sys.planets.clear();
    sys.companions.clear();
    sys.partnerMass = sys.separation = 0;
    sys.life = false;
    sys.extras.clear();
    each("S", ":", [this](const Fields& f) {
      sys.kind = integer(field(f, 0));
      sys.mass = number(field(f, 1));
    });
    // Runs after the "S" pass, so a pair overrides its kind and mass. "B:1:0.5:20" gives masses 1
    // and 0.5, 20 apart.
    each("B:", ":", [this](const Fields& f) {
      sys.kind = Star::BINARY;
      sys.mass = number(field(f, 0));
      sys.partnerMass = number(field(f, 1));
      sys.separation = number(field(f, 2));
    });
    sys.color = Galaxy::kindColor(sys);
    each("C", "@", [this](const Fields& f) { addCompanion(number(field(f, 0)), number(field(f, 1))); });

    habitable = Galaxy::habitableZone(sys);
    closest = Galaxy::innerOrbit(sys) * 1.05;
    last.resize(sys.companions.size() + 1);
    each("P", ":", [this](const Fields& f) { addWorld(f); });

    std::string extras;
    each("X", "/", [&](const Fields& f) {
      if (!extras.empty()) extras += ';';
      extras += extra(f);
    });
    sys.extras = extras;
    // Entries begin with their kind and a slash, so a belt from the spec is found by this text and
    // keeps the usual one from being added.
    if (extras.find("belt/") == extras.npos) Galaxy::addBelt(sys);
  }

 private:
  template <typename Read>
  void each(std::string_view prefix, std::string_view separator, Read&& read) {
    for (std::string_view token : tokens) {
      if (token.starts_with(prefix)) read(splitText(token.substr(prefix.size()), separator));
    }
  }

  void addCompanion(double mass, double distance) {
    Galaxy::Planet star;
    star.mass = mass;
    star.orbit = distance;
    star.color = Body::starColor(mass);
    star.name = sys.name + ' ' + char('B' + int(sys.companions.size()));
    sys.companions.push_back(std::move(star));
  }

  // The place counts in habitable zones, and each later rule can only move the world outwards.
  // With stars of 1000, a world of mass 1 and radius 1 stays at least 2.99 * 10 = 29.9 away.
  double aroundPrimary(double zones, double mass, int type, const Options& o) const {
    const double stars = sys.totalMass();
    double orbit = std::max(habitable * zones, closest);
    const double radius = MoonSpacing::sizeOf(type, mass);
    if (mass >= 0.05 && stars >= 30 * mass) {  // or the star would tear it apart
      orbit = std::max(orbit, 2.9899999999999998 * Body::cbrt(stars) * radius / Body::cbrt(mass));
    }
    const int moons = o.moons + !o.moonKey.empty();
    if (moons < 1) return orbit;
    // A rough distance for the outermost moon, 1.5 radii for the first and 1.35 times more for
    // each other one: three moons need about 2.73 radii.
    double need = Steady::pow(1.35, moons - 1) * (radius * 1.5);
    if (!o.moonKey.empty()) {
      Galaxy::Moon moon;
      moon.type = o.moonType;
      moon.mass = uniqueMoonMass(o, mass);
      need = std::max(need, Steady::pow(1.35, moons - 1) *
                                (MoonSpacing::moonNeed({type, mass, radius, false}, moon) * 1.1));
    }
    // The Hill radius grows with the orbit, so moving out makes room. Mass 1 around stars of 9000
    // has a thirtieth of its orbit: at 300 that is 10, with room for moons up to 4. The limit of
    // three times the first orbit ends the search even if the moons still don't fit.
    const double hill = Body::cbrt(mass / (stars * 3)), farthest = orbit * 3;
    while (orbit * 0.4 * hill < need && orbit < farthest) orbit *= 1.04;
    return orbit;
  }

  // Here the distance is a plain length, not in zones. It is capped at 0.3 of the companion's Hill
  // radius, but the floor is applied last and wins: for a star of mass 1000 it is 9 * 3.2 + 8 =
  // 36.8.
  double aroundCompanion(double distance, const Galaxy::Planet& star) const {
    const double reach = star.orbit * Body::cbrt(star.mass / (sys.totalMass() * 3)) * 0.3;
    const double radius = (star.mass >= 40000 ? 1.2 : 0.9) * Body::cbrt(star.mass);
    return std::max(std::min(distance, reach), std::fma(radius, 3.2, 8));
  }

  void addWorld(const Fields& f) {
    const double place = number(field(f, 0)), mass = number(field(f, 1));
    const int type = integer(field(f, 2));
    const Options o = readOptions(f);
    if (o.host >= int(sys.companions.size())) fail("no such companion");
    const Galaxy::Planet* star = o.host >= 0 ? &sys.companions[size_t(o.host)] : nullptr;
    const double hostMass = star ? star->mass : sys.totalMass();

    double orbit = star ? aroundCompanion(place, *star) : aroundPrimary(place, mass, type, o);
    // Slot 0 belongs to the primary, hence the shift by one. A world listed after a farther one is
    // pushed out beyond it.
    Neighbour& inner = last[size_t(o.host + 1)];
    if (inner.orbit > 0) {
      orbit = std::max(orbit, 1.25 * inner.orbit);
      const auto apart = [&] {
        // The gap must be nine mutual Hill radii. For masses of 81 together around 1000000, orbits
        // of 100 and 125 would need 30.4, so two steps lead to about 132.6. The needed gap grows
        // with the orbit too, so heavy pairs might never pass; hence the limit on steps.
        return orbit - inner.orbit >=
               Body::cbrt((mass + inner.mass) / (hostMass * 3)) * (orbit + inner.orbit) * 0.5 * 9;
      };
      for (int i = 0; i < 200 && !apart(); ++i) orbit *= 1.03;
    }
    inner = {orbit, mass};

    Galaxy::Planet world;
    world.name = sys.name + ' ' + (o.name.empty() ? std::string(1, letter++) : o.name);
    world.orbit = orbit;
    world.mass = mass;
    world.type = type;
    world.host = o.host;
    world.rings = o.rings;
    // Called even if a fixed colour replaces the result below, so that later draws don't depend on
    // it. The option's colour goes before that of the unique object, and 0 means none in both.
    world.color = Body::planetColor(type, rng);
    if (!o.unique.empty()) {
      const int row = Notables::uniqueIndex(o.unique);
      world.tag = Tag::FIRST_UNIQUE + row;
      if (Notables::UNIQUE[size_t(row)].color) world.color = Notables::UNIQUE[size_t(row)].color;
    }
    if (o.color) world.color = o.color;
    addMoons(world, o, hostMass);
    if (type == World::BIO) sys.life = true;
    sys.planets.push_back(std::move(world));
  }

  // Needs the world's final orbit and name. It stops at 0.4 Hill radii, so a world may get fewer
  // moons than asked for; the failure for a seventh comes only if there is room for it.
  void addMoons(Galaxy::Planet& world, const Options& o, double hostMass) {
    const int count = o.moons + !o.moonKey.empty();
    const double hill = world.orbit * Body::cbrt(world.mass / (hostMass * 3)),
                 radius = Body::cbrt(world.mass) * 0.5;
    double orbit = radius * 2.6;
    for (int j = 0; j < count && orbit <= hill * 0.4; ++j, orbit *= MOON_STEP) {
      if (j >= 6) fail("more than six moons");
      Galaxy::Moon moon;
      moon.name = world.name + ' ' + Galaxy::roman(j + 1);
      if (j == 0 && !o.moonKey.empty()) {
        const int row = Notables::uniqueIndex(o.moonKey);
        moon.tag = Tag::FIRST_UNIQUE + row;
        moon.type = o.moonType;
        moon.mass = uniqueMoonMass(o, world.mass);
        moon.color = Notables::UNIQUE[size_t(row)].color;
        if (!moon.color) moon.color = Body::planetColor(moon.type, rng);
        // The loop steps on from this orbit, so moons after a twin move out with it.
        if (o.moonKey == "TWIN") orbit = std::max(orbit, std::min(radius * 4, hill * 0.28));
      } else {
        if (World::isGiant(world.type)) moon.type = rng.nextInt(3) != 0 ? World::ICE : World::ROCKY;
        moon.mass = std::fma(rng.nextDouble(), 0.02, 0.004);
        moon.color = Body::planetColor(moon.type, rng);
      }
      moon.orbit = orbit;
      world.moons.push_back(std::move(moon));
    }
  }

  // Turns distances in habitable zones into lengths and joins the fields with slashes, as the
  // entries are stored. Kinds not handled by name refer to a world.
  std::string extra(const Fields& f) const {
    const std::string kind(field(f, 0));
    const auto far = [this, &f](size_t i) { return habitable * number(field(f, i)); };
    const auto near = [&](size_t i) { return std::max(closest, far(i)); };
    const auto copy = [&f](size_t i) { return std::string(field(f, i)); };
    const auto entry = [&kind](std::initializer_list<std::string> values) {
      std::string text = kind;
      for (const auto& value : values) text += '/' + value;
      return text;
    };
    if (kind == "belt" || kind == "dust") {
      const double inner = near(1);
      return entry({numberText(inner), numberText(std::max(far(2), 1.2 * inner)), copy(3)});
    }
    if (kind == "oort") return entry({copy(1), numberText(far(2)), numberText(far(3))});
    if (kind == "comets") return entry({copy(1), numberText(near(2)), numberText(far(3))});
    if (kind == "bigcomet") return entry({numberText(near(1)), numberText(far(2)), sys.name + ' ' + copy(3)});
    if (kind == "starswarm") return entry({numberText(far(1)), copy(2)});
    if (kind == "rogue") {
      // Keeps the first value times (1 - e) at 1.6 times the outermost orbit or more: with worlds
      // out to 100 and e = 0.5 it is at least 320. Worlds of companions don't count, as their
      // orbits are measured from another star.
      double outer = 0;
      for (const auto& world : sys.planets) {
        if (world.host < 0) outer = std::max(outer, world.orbit);
      }
      const double e = number(field(f, 2));
      return entry({numberText(std::max(far(1), 1.6 * outer / (1 - e))), numberText(e), copy(3), copy(4),
                    sys.name + ' ' + copy(5)});
    }
    // The first character is skipped and the rest is an index from 0 in the order of the spec's
    // worlds: "w2" is the third. The minimum keeps substr from throwing std::out_of_range on an
    // empty field.
    const int world = integer(field(f, 1).substr(std::min<size_t>(1, field(f, 1).size())));
    if (world < 0 || world >= int(sys.planets.size())) fail("no such world");
    return entry({sys.planets[size_t(world)].name, copy(2)});
  }

  struct Neighbour {
    double orbit = 0, mass = 0;
  };

  StarSys& sys;
  Random& rng;
  Fields tokens;
  double habitable = 0, closest = 0;
  std::vector<Neighbour> last;  // the outermost world so far: of the primary, then of each companion
  char letter = 'b';
};

}  // namespace

void buildSpec(StarSys& sys, std::string_view spec, Random& rng) { Builder(sys, spec, rng).build(); }
