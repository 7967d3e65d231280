// Tables are written as rows, one for each thing, and read as columns.
#pragma once

#include <array>
#include <cstddef>

template <typename Row, size_t N, typename Cell>
consteval std::array<Cell, N> column(const Row (&rows)[N], Cell Row::*cell) {
  std::array<Cell, N> cells{};
  for (size_t i = 0; i < N; i++) cells[i] = rows[i].*cell;
  return cells;
}
