// Commands that come from rows: each owns a run of ids, one for every row of a list.
#pragma once

#include <cstddef>

template <class Area>
struct RowCommand {
  int first, count;
  void (Area::*act)(size_t row);
};

// Whether the id was one of these.
template <class Area, size_t N>
bool obey(Area& area, const RowCommand<Area> (&commands)[N], int id) {
  for (const RowCommand<Area>& c : commands) {
    if (id < c.first || id >= c.first + c.count) continue;
    (area.*c.act)(size_t(id - c.first));
    return true;
  }
  return false;
}
