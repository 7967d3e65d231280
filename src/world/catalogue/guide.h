// The discovery guide of one game: every kind of thing the player has come across, where it was first found
// and in how many places it has been seen, and four records. Kinds keep the order in which they were found.
#pragma once

#include <array>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "world/bodies/body.h"
#include "world/star_system.h"

class Guide {
 public:
  struct Entry {
    // A letter and what it numbers: s:star kind, p:planet type, o:object, t:world tag, x:special system,
    // m:material.
    std::string key;
    std::string place, day;  // of the first find; the day is empty outside a civilization game
    int places = 1;
  };
  struct Object {
    std::string_view id, name, description;
  };
  struct Record {
    std::string holder;  // empty while there is none
    double value = 0;
  };
  static const std::array<Object, 13> OBJECTS;

  std::vector<Entry> entries;
  std::set<std::string> places;
  Record biggestPlanet, heaviestStar, mostMoons, busiestPlace;
  int revision = 0;  // grows with every change

  // What a place shows. Each returns the names of the kinds that are new. The system is null for a scene
  // without one.
  std::vector<std::string> scan(std::span<const BodyPtr> bodies, const World::StarSys* sys,
                                std::string_view place, std::string_view day = {});
  // What a civilization holds of each key material, and where it knows a rich world.
  std::vector<std::string> scanMaterials(std::span<const double> totals, std::string_view richPlace,
                                         std::string_view place, std::string_view day);

  const Entry* find(std::string_view key) const;
  int count(std::string_view prefix) const;
  std::string foundLine(std::string_view key) const;  // "First found at ... on day 3 · seen in 2 places"

  static int starKind(const Body& star);
  static std::string_view name(std::string_view key);
  static std::string desc(std::string_view key);

  // Reading keeps whatever stands before the first damage.
  std::string save() const;
  static Guide load(std::string_view text);

 private:
  struct Visit;

  std::set<std::string> sightings;  // key@place
};
