#pragma once

namespace World {
constexpr double DAY = 9.6;  // in simulation time
}
