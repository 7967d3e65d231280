// Weapons that turn the physics of a star system against those who live there: slugs from a mass driver, and
// the end of the star itself. Orbital tugs have a file of their own.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "civ/model/rules.h"
#include "civ/rules/events/visitor.h"

struct Civ;
struct Rival;

namespace Weapons {

constexpr double SLUG_MASS = 0.12;
constexpr double EXPLODES_FROM = 8000;  // a star's mass; a lighter one only flares
constexpr double DOOMED_DAYS = 120;
extern const CivRules::Cost STAR_COST;

bool known(const Civ& civ);
const Rival* ownerOf(const Civ& civ, int sys, std::string_view world);
bool inhabited(const Civ& civ, int sys, std::string_view world);

// Why not, or empty.
std::string reachBlock(const Civ& civ, int sys);  // all weapons need somebody there
std::string slugBlock(const Civ& civ, int sys, std::string_view world);
std::string starBlock(const Civ& civ, int sys);

}  // namespace Weapons

// A slug on its way: in the shown system a body, elsewhere a date.
struct Bombardment {
  Visitor slug;
  std::string world;
  double share = 0;  // of the people there that it would kill
  double days = 0;   // until it lands

  struct Losses {};
};
Bombardment aimSlug(const Sky& sky, const Sky::World& world, std::string_view newName, double orbitRate,
                    Random& dice);
Bombardment::Losses strike(Civ& civ, const Bombardment& bombardment);  // pays, too
Bulletin tell(const Civ& civ, const Bombardment& bombardment, const Bombardment::Losses& = {});

// Slugs that land today where nobody looks; they leave the list.
std::vector<Strike> landSlugs(Civ& civ, int shownSystem, Random& dice);
// Those of the shown system fly as bodies. One that flies no more is settled; one that is a month late has
// missed.
void watchSlugs(Civ& civ, int shownSystem, std::span<const BodyPtr> bodies);
// A stored system keeps its slugs as common bodies: they fly on, unless they have landed meanwhile.
void resumeSlugs(const Civ& civ, int shownSystem, std::span<const BodyPtr> bodies);
// The system stood still while nobody looked, but a slug lands on its day: it is put ahead on its way.
void hastenSlugs(const Civ& civ, const Sky& sky, const Body& star, double orbitRate,
                 std::span<const BodyPtr> bodies);

// Engines tear at the core of a star. The heavy ones die of it.
struct Destabilised {
  int sys = 0;
  bool explodes = false;

  struct Losses {
    double killed = 0, othersKilled = 0;  // at once
  };
};
Destabilised::Losses strike(Civ& civ, const Destabilised& star);
Bulletin tell(const Civ& civ, const Destabilised& star, const Destabilised::Losses& losses);
