// The length of a day.
#pragma once

namespace World {
constexpr double DAY = 9.6;  // of simulation time
}
