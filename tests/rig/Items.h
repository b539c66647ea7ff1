#pragma once

#include <cstdint>

// Items and vehicles that many tests use.

// Rows of StdItem.
inline constexpr std::uint32_t kScrap = 1000, kSteel = 1001, kVehicleParts = 1002, kOptics = 1003, kCore = 1005,
                               kGold = 2001, kSilver = 2002, kCrate = 3101;

// Rows of StdVehicle.
inline constexpr std::uint32_t kKestrel = 110024, kBulwark = 110025, kWarden = 110027, kPlover = 110030,
                               kDunlin = 110031, kCastellan = 110057, kPeregrine = 110061;
