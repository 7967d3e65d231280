// The player's tools, as the table of tools has them.
#pragma once

namespace ToolId {
enum Id : int {
  WATCH,
  FLING,
  PLANET,
  MOON,
  STAR,
  COMETS,
  WELL,
  SHOCKWAVE,
  DETONATE,
  STABILIZE,
  SUPERNOVA,
  NOVA,
  WIND
};
}  // namespace ToolId
