/*
 * Mounts the first part of a loaded vehicle two more times, naming its slot once by the row's id
 * and once by its number within the vehicle, and expects the same slot row both times.
 */
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tests/battle/weapons/Shooting.h"

using ListedParts = Shooting;

TEST_F(ListedParts, HaveTheirSlotByItsRowOrItsNumberOnTheVehicle) {
  const auto tank = Vehicle(1, {0, kGround, 0});
  const auto parts = [&] { return tank->GetVehicleEquipments().size(); };
  const auto wait = [&](std::size_t count) {
    for (int i = 0; i < 300 && parts() < count; ++i) game.Step();
    return parts() == count;
  };
  Run(1);  // until all its parts are loaded
  const StdEquipSlot& slot = tank->GetVehicleEquipments().front()->EquipSlotData();
  const auto part = std::uint32_t(tank->GetVehicleEquipments().front()->EquipData().equip_id);
  for (const std::int64_t sent : {std::int64_t(slot.id), slot.id - VehicleSlot(slot.vehicle_id, 0)}) {
    // Counted anew in each round, as the part of the first round stays mounted.
    const std::size_t count = parts() + 1;
    tank->CreateVehicleEquipments({{{.slot = std::uint32_t(sent), .stdid = part}}}, {}, [] {});
    ASSERT_TRUE(wait(count)) << sent;
    // Compares addresses, so a copy with equal values would fail.
    EXPECT_EQ(&tank->GetVehicleEquipments().back()->EquipSlotData(), &slot);
  }
}
