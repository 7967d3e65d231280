// What the rules know of a galaxy's worlds: what they are made of, how much of it can be dug, and how their
// surface divides. A world that the player has changed speaks for itself; any other is told by its record.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "civ/model/rules.h"
#include "world/catalogue/materials.h"
#include "world/galaxy/galaxy.h"

struct Body;
struct Civ;
struct Colony;
struct CraftRec;

class Worlds {
 public:
  // The seams of a world: structurals, volatiles, exotics.
  using Seams = std::array<double, 3>;
  struct Deposits {
    double fertility = 0;
    Seams seams{};
  };
  struct World {
    std::shared_ptr<const Materials::Comp> comp;
    double mass = 1;
    int rich = 0;  // bits of Materials::Rich
  };
  // Tells of bodies as they are now, where they are shown or stored; anywhere else the record speaks.
  class Live {
   public:
    virtual ~Live() = default;
    virtual std::shared_ptr<Body> body(int sys, std::string_view world) const = 0;  // or null
    virtual bool speaks(int sys) const = 0;  // for every world there, so that those it lacks are gone
    // The planet of a moon, empty when it has none; nothing while its system isn't on show.
    virtual std::optional<std::string> hostOf(int sys, const Body& moon) const = 0;
    virtual std::optional<double> starDistance(const CraftRec& craft) const = 0;
  };

  static constexpr std::array<int, 3> HOME_STYLE{1, 0, 2};  // the surface of a home world, by species

  // Its people's home is better than its record.
  Worlds(const Galaxy& galaxy, const Civ& people) : galaxy(galaxy), people(people) {}

  std::weak_ptr<const Live> live;

  bool exists(int sys, std::string_view world) const;
  int type(int sys, std::string_view world) const;  // of planet; -1 when there is none
  std::string parentOf(int sys, std::string_view world) const;
  bool ringed(int sys, std::string_view world) const;
  double mass(int sys, std::string_view world) const;
  double starDistance(const CraftRec& craft) const;  // 1e18 for one adrift
  bool settled(int sys, std::string_view world) const;
  // Whether the station circles the colony's world, or the planet of that moon.
  bool serves(const CraftRec& station, const Colony& colony) const;

  World world(int sys, const std::string& name, int type) const;
  Deposits deposits(int sys, const std::string& name, int type) const;
  Seams reserves(int sys, const std::string& name, int type) const;  // tonnes
  CivRules::Zones zones(int sys, const std::string& name, int type, double mass) const;

 private:
  struct Record {
    int type = -1;
    double mass = 0;
    bool moon = false, rings = false;
    std::string parent;
  };
  std::optional<Record> record(int sys, std::string_view world) const;
  std::shared_ptr<Body> body(int sys, std::string_view world) const;  // as it is now, or null
  bool isHome(int sys, std::string_view world) const;
  int64_t seedOf(int sys) const;

  const Galaxy& galaxy;
  const Civ& people;

  mutable std::map<std::pair<int, std::string>, World> rolled;
  mutable std::map<std::string, CivRules::Zones> sampled;
};
