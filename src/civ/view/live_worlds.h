// Worlds of the shown system, and of systems that the player has changed, as they are now.
#pragma once

#include <map>
#include <vector>

#include "civ/rules/worlds.h"
#include "world/bodies/body.h"

class CivView;

class LiveWorlds : public Worlds::Live {
 public:
  LiveWorlds(CivView& view, std::shared_ptr<const Galaxy> galaxy) : view(view), galaxy(std::move(galaxy)) {}

  void renew() { stored.clear(); }  // systems have been stored

  std::shared_ptr<Body> body(int sys, std::string_view world) const override;
  bool speaks(int sys) const override;
  std::optional<std::string> hostOf(int sys, const Body& moon) const override;
  std::optional<double> starDistance(const CraftRec& craft) const override;

 private:
  CivView& view;
  const std::shared_ptr<const Galaxy> galaxy;
  mutable std::map<int, std::vector<BodyPtr>> stored;  // bodies of changed systems, read when first asked for
};
