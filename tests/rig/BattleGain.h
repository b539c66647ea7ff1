#pragma once

#include "localserver/battle/BattlePlan.h"
#include "rules/growth/VehicleSetup.h"

// The factor by which upgrades raise a value in battles: 1.02 for 2 % more. `slot`: 0 for the vehicle, from 1 on for
// its weapons. NaN if it doesn't have this value.
//
//   VehicleSetup crewed = FactorySetup(kKestrel);
//   crewed.All<TMember>().push_back(…);
//   EXPECT_LE(BattleGain(crewed, FactorySetup(kKestrel), kHitPoints, 0), 1.02);
inline double BattleGain(const VehicleSetup& upgraded, const VehicleSetup& plain, std::uint32_t property, int slot) {
  const auto of = [&](const VehicleSetup& setup) {
    return double(FindProp(FightProps(SharesOf(setup), slot), property).value_or(0));
  };
  return of(upgraded) / of(plain);
}
