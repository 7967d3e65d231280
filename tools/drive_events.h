// Sets off events of a civilization's sky by name, to see what they do and how they look.
#pragma once

#include <string>
#include <string_view>

class SimView;

std::string eventNames();
bool causeEvent(SimView& view, std::string_view name,
                int system);  // false: there is no such event, or no civilization
