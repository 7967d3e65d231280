/*
 * Holds the version name as a single compile-time constant.
 */
#pragma once

#include <string_view>

constexpr std::string_view VERSION_NAME = "Vantrel Civ 0.8.8c8.5";
