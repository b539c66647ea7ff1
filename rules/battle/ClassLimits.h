#pragma once

#include "tables/enums.h"

#include <array>
#include <cstdint>
#include <span>

// How many vehicles of each class a team has, and how many its mode allows.
struct ClassLimits {
  struct Of {
    EVehicleType type;
    std::int64_t min = 0, max = 0;
    int count = 0;
    bool Met() const { return count >= min && count <= max; }
  };
  std::array<Of, 4> classes{{{EVehicleType::Vehicle_Razi},
                             {EVehicleType::Vehicle_Vavova},
                             {EVehicleType::Vehicle_Helicopter},
                             {EVehicleType::Vehicle_Artillery}}};
  bool limited = false;  // false: any will do
  bool Met() const;
};

// `vehicles`: of all members; 0 for members without one.
ClassLimits ClassLimitsOf(std::int64_t teamMode, std::span<const std::uint32_t> vehicles);
