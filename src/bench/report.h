// The report of a run: a text that players keep and pass on. It names neither them nor their machine.
#pragma once

#include <optional>
#include <string>

#include "bench/results.h"

std::string buildReport(const BenchmarkRun& run);
// Writes it among the game's files; returns its path, or nothing when that fails.
std::optional<std::string> saveReport(const BenchmarkRun& run);
