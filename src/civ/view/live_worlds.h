// What the rules know of worlds, with those of the shown system and of systems that the player has changed as
// they are now.
#pragma once

#include <map>

#include "civ/rules/worlds.h"
#include "world/bodies/body.h"

class CivView;

class LiveWorlds : public Worlds {
 public:
  LiveWorlds(CivView& view, const Galaxy& galaxy) : Worlds(galaxy), view(view) {}

  void renew() { stored.clear(); }  // systems have been stored

 protected:
  std::shared_ptr<Body> body(int sys, std::string_view world) const override;
  std::string hostOf(const Body& body) const override;

 private:
  CivView& view;
  mutable std::map<int, std::vector<BodyPtr>> stored;  // bodies of changed systems, read when first asked for
};
