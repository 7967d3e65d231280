// Names of civilizations, which other players read.
#pragma once

#include <string>
#include <string_view>

namespace CivName {

std::string safe(std::string_view text);  // cleaned; empty when more than 32 characters remain
bool valid(std::string_view text);        // as a new name

}  // namespace CivName
