// One technology of the research tree, and what it changes.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

// Up to seven ids inline, so that the whole tree is constant data.
struct TechIds {
  std::array<int16_t, 7> ids{};
  int8_t count = 0;

  constexpr TechIds() = default;
  template <typename... Ids>
  constexpr TechIds(Ids... list) : ids{int16_t(list)...}, count(sizeof...(list)) {}
  constexpr const int16_t* begin() const { return ids.data(); }
  constexpr const int16_t* end() const { return ids.data() + count; }
};

struct Tech {
  static constexpr int COUNT = 427, BRANCHES = 6, FAMILIES = 87;

  int id, branch, tier;
  std::string_view name, desc;
  double cost, exoCost;
  TechIds prereqs;
  int effect = -1;  // a CivRules::Fx, -1 none
  double effectValue = 0;
  int species = -1;  // the only one that has it, -1 all

  static const std::array<Tech, COUNT>& all();
};
