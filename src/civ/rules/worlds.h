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
struct Colony;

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
  struct Home {
    int sys = -1;
    std::string world;
    int species = 0;
  };

  explicit Worlds(const Galaxy& galaxy) : galaxy(galaxy) {}
  virtual ~Worlds() = default;

  const Galaxy& galaxy;
  Home home;  // of the player; it is better than its record

  int type(int sys, std::string_view world) const;  // of planet; -1 when there is none
  std::string parentOf(int sys, std::string_view world) const;
  bool ringed(int sys, std::string_view world) const;
  double mass(int sys, std::string_view world) const;

  World world(int sys, const std::string& name, int type) const;
  Deposits deposits(int sys, const std::string& name, int type) const;
  Seams reserves(int sys, const std::string& name, int type) const;  // tonnes
  CivRules::Zones zones(int sys, const std::string& name, int type, double mass) const;

 protected:
  // The world as it is now, when it is shown or stored; else null.
  virtual std::shared_ptr<Body> body(int /*sys*/, std::string_view /*world*/) const { return nullptr; }
  virtual std::string hostOf(const Body&) const { return {}; }

 private:
  struct Record {
    int type = -1;
    double mass = 0;
    bool moon = false, rings = false;
    std::string parent;
  };
  std::optional<Record> record(int sys, std::string_view world) const;
  bool isHome(int sys, std::string_view world) const { return sys == home.sys && world == home.world; }
  int64_t seedOf(int sys) const;

  mutable std::map<std::pair<int, std::string>, World> rolled;
  mutable std::map<std::string, CivRules::Zones> sampled;
};
