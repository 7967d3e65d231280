// One body as one line of text: what saves, travelling bodies and peers hold. Craft are not written this way.
#pragma once

#include <string>
#include <string_view>

#include "world/bodies/body.h"

std::string bodyLine(const Body& body);
// Null for a line that doesn't read, or whose values no body has.
BodyPtr parseBodyLine(std::string_view line);

// Whether this game doesn't know the kind of body yet.
bool isNewerBody(std::string_view line);

constexpr size_t MAX_STORED_BODIES = 2000;  // of one text from outside
