/*
 * Converts the equipment of each vehicle that can become another one and checks that nothing of
 * its progress is lost. The old vehicle's factory equipment is raised to its end by Finished,
 * given a skill and passed to Refitted, whose result is compared with the new vehicle's own
 * factory setup. It runs on the full tables, so changed rows can break it as well as changed
 * rules.
 */
#include "rules/garage/Refit.h"

#include "rules/garage/EquipRules.h"
#include "rules/growth/VehicleSetup.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/Tables.h"

#include <gtest/gtest.h>

#include <algorithm>

using PROTO_VEHICLE::stEquip;

namespace {

// The equipment at its last version, rank and level.
stEquip Finished(stEquip equip) {
  while (const auto next = NextVersion(equip)) equip.EquipStdID = next->kind;
  // Steps come after the versions, so that rank and level are those which the last version allows.
  // Both loops rely on the rules returning nothing at the end.
  while (const auto next = NextStep(equip)) {
    equip.Rank = next->rank;
    equip.Level = next->level;
  }
  return equip;
}

int Stars(const stEquip& equip) { return GetMetaData<StdEquip>(equip.EquipStdID)->equip_star; }

}  // namespace

TEST(Refit, NoVehicleLosesItsFinishedGunWhenItBecomesAnotherOne) {
  constexpr int kRank = 5;
  UseTables();
  int pairs = 0;
  for (const StdVehicleSkill& row : GetMetaDataMap<StdVehicleSkill>()) {
    // Zero means that this vehicle has no successor.
    if (!row.LifteVehicleSkill) continue;
    SCOPED_TRACE(row.ID);
    ++pairs;
    const VehicleSetup old = FactorySetup(std::uint32_t(row.ID), kRank),
                       next = FactorySetup(std::uint32_t(row.LifteVehicleSkill), kRank);
    std::vector<stEquip> equips;
    for (const stEquip& equip : old.All<stEquip>()) equips.push_back(Finished(equip));
    // The first equipment is the main gun; its skill must survive the move.
    equips.front().Equipskill.push_back({.EquipSkillStdID = 67001, .EquipSkillLevel = 3});
    const auto refitted = Refitted(equips, next.vehicle, kRank);
    ASSERT_EQ(refitted.size(), equips.size());

    const stEquip &gun = refitted.front(), &first = next.All<stEquip>().front();
    EXPECT_EQ(gun.EquipSlotStdID, first.EquipSlotStdID) << "the gun moves to the new vehicle's main slot";
    EXPECT_EQ(gun.EquipStdID, Finished(first).EquipStdID);
    EXPECT_EQ(gun.Rank, equips.front().Rank);
    EXPECT_EQ(gun.Level, equips.front().Level);
    EXPECT_EQ(gun.Equipskill.size(), 1u);
    for (const stEquip& equip : refitted) {
      const auto* kind = GetMetaData<StdEquip>(equip.EquipStdID);
      const auto* slot = GetMetaData<StdEquipSlot>(equip.EquipSlotStdID);
      // Equipment without a slot must not be tied to a vehicle.
      EXPECT_TRUE(slot ? EquipFits(*kind, *slot, kRank) : !kind->extra_vehicleid_1) << kind->equip_id;
      EXPECT_EQ(Stars(equip), 5);
      // No two pieces may end up in the same slot.
      EXPECT_EQ(slot ? std::ranges::count(refitted, equip.EquipSlotStdID, &stEquip::EquipSlotStdID) : 1, 1);
    }
  }
  EXPECT_EQ(pairs, 8);
}
