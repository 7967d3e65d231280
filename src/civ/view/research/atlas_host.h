#pragma once

#include <span>
#include <string_view>

// What the atlas asks of the civilization's view.
class AtlasHost {
 public:
  virtual ~AtlasHost() = default;
  virtual void command(int /*id*/) {}
  virtual std::span<const std::string_view> tabs() const { return {}; }  // names, as Cmd::CIV_TAB counts them
};
