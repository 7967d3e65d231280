// Where whoever holds a system rules the traffic: gates, whose closure cuts many systems off, and wormhole
// ports. Each holder sets a policy for it.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "world/galaxy/galaxy.h"

struct Civ;
struct Rival;

// By the shape of the galaxy alone. It never changes; of() makes a new one when the lanes did.
class Chokes {
 public:
  enum Policy : int { OPEN, TOLL, CLOSED };
  static const std::array<std::string_view, 3> POLICY, POLICY_WHY, PORT_WHY;

  struct Choke {
    int sys = 0;
    int beyond = 0;  // systems that a gate cuts off; jumps that a port saves, or -1 when it is the only way
    int far = -1;    // the other end of a port's wormhole
    bool gate = false;

    bool port() const { return far >= 0; }
    std::string_view word() const { return gate ? "gate" : "wormhole port"; }
  };

  explicit Chokes(const Galaxy& galaxy);
  static std::shared_ptr<const Chokes> of(const Galaxy& galaxy);

  std::vector<Choke> chokes;  // by system
  const Choke* at(int system) const;

  // ---- holders and their policies
  static bool youHold(const Civ& civ, int system);
  static const Rival* rivalHolder(const Civ& civ, int system);
  static int yours(const Civ& civ, int system);
  static int theirs(const Civ& civ, const Rival& rival, int system);
  static bool exempt(const Rival& rival);
  static bool tollkeeper(const Rival& rival);                // charges all but its friends
  static std::string set(Civ& civ, int system, int policy);  // why not, or empty

  // ---- closures, as bytes by system for Galaxy's routes
  using Marks = std::vector<uint8_t>;
  struct Closures {
    Marks systems, wormholes;
    bool any = false;
  };
  static Closures toYou(const Civ& civ);
  static Closures to(const Civ& civ, const Rival& rival);

  // What a closure does to the worlds that someone reaches from a start.
  struct Harm {
    int longer = 0, hurt = 0, cut = 0;
  };
  static Harm harm(const Galaxy& galaxy, const Choke& choke, int start, const std::vector<int>& plain,
                   const std::vector<int>& worlds);
  static std::vector<int> home(const Galaxy& galaxy, int system);
  static std::vector<int> yourWorlds(const Civ& civ);

  // ---- tolls, passes and lists
  static double mouthToll(const Civ& civ, int system);
  static double routeToll(const Civ& civ, const std::vector<int>& path);
  static double passPrice(const Civ& civ, const Rival& rival);
  static std::string wormBlock(const Civ& civ, int entry, int exit);
  struct Held {
    const Choke* choke;
    int policy;
  };
  static std::vector<Held> gatesOf(const Civ& civ, const Rival& rival);
  struct Burden {
    int sys, policy, longer, hurt;  // worlds, as in Harm
  };
  static std::vector<Burden> yoursOn(const Civ& civ, const Rival& rival);

  static void daily(Civ& civ, double days);
};
