// The public relays, as the product's web service lists them.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace RelayDirectory {

struct Entry {
  std::string name, address, regionCode;
};

// Draws frames until the condition holds, for so many milliseconds at most.
using Await = std::function<bool(const std::function<bool()>& until, int64_t ms)>;

// The web service is its address, as in "https://example.org". Throws std::runtime_error without an answer.
std::vector<Entry> fetch(const std::string& webService, const Await& await);
// Leaves out what can't be reached; a text that isn't a directory lists nothing.
std::vector<Entry> parse(std::string_view json);

}  // namespace RelayDirectory
