// A guest tells how a star system goes on where the host doesn't look, and its program may say anything. What
// can't have become of the system by itself is left out here: each world stays near the orbit that it had
// when the host last knew better, whatever the guest says meanwhile.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "net/link/rate_limit.h"
#include "world/bodies/body.h"

struct Civ;

class SystemLimits {
 public:
  using Bodies = std::vector<BodyPtr>;
  using Civs = std::vector<const Civ*>;

  // Mends what was told; what is out of bounds stays as the host has it. Changes bodies of both lists.
  void keep(const Civs& civs, int system, const Bodies& now, Bodies& then);
  // Whether the system may lose what is missing then.
  bool mayLose(const Civs& civs, int system, const Bodies& now, const Bodies& then);
  void hostLooks(int system) { first.erase(system); }

  // The nearest point of an orbit, negative when it runs backward, and the farthest, negative when there is
  // none.
  struct Course {
    double nearest, farthest;
  };

 private:
  struct World {
    BodyPtr body;
    double mass, radius;
    Course course;
  };
  void place(const Civs& civs, int system, const Bodies& own, const std::map<BodyPtr, BodyPtr>& told);

  std::map<int, std::map<std::string, World>> first;  // by system and name, before guests moved them
  std::map<int, int64_t> firstWorlds;  // in systems that guests have changed: how many there were before
  RateLimit rocks;                     // that are new, in all systems
};
