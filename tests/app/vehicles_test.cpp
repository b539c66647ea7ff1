// The weapons of vehicles fire in a battle, and the server accepts the shots. MORE=1 tries all vehicles that players
// can own.
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/BattleRig.h"

#include <cstdlib>
#include <set>

namespace {

using enum EVehicleEquipmentType;

// The weapons that fire while the trigger is held. Mines are laid, and missiles need a target.
std::set<EVehicleEquipmentType> GunsOf(std::uint32_t vehicle) {
  std::set<EVehicleEquipmentType> guns;
  for (const auto& weapon : localserver::VehicleOf(vehicle).weapons)
    if (const auto type = EVehicleEquipmentType(GetMetaData<StdEquip>(weapon.stdid)->Type);
        type <= Equipment_Rocket || type >= Equipment_CassetteArtillery)
      if (type != Equipment_Missile) guns.insert(type);
  return guns;
}

std::vector<std::uint32_t> Tried() {
  UseTables();
  // A gun with a magazine, a tank with rockets, a helicopter with a tank's gun, two howitzers that fire together.
  std::vector<std::uint32_t> vehicles{110045, 110050, 110052, 110053};
  if (!std::getenv("MORE")) return vehicles;
  vehicles.clear();
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (row.have_type != 0) vehicles.push_back(std::uint32_t(row.id));
  return vehicles;
}

TEST(Vehicles, FireTheirWeapons) {
  constexpr double kFires = 5;  // s
  for (const std::uint32_t vehicle : Tried()) {
    SCOPED_TRACE(GetMetaData<StdVehicle>(vehicle)->res_id);
    BattleRig battle({.players = 1, .targets = 1, .vehicle = vehicle});
    ASSERT_TRUE(battle.Until([&] { return battle[0].Ready(); }));
    battle.Run(2);
    const auto shots = [&] { return battle.Battle().Find(1)->stats[BATTLEPROP::EBattleStatAtkCount]; };
    for (const EVehicleEquipmentType gun : GunsOf(vehicle)) {
      const std::uint32_t before = shots();
      battle[0].In([gun] { GameArenaManager::Manager()->GetLocalVehicle()->ActiveWeapon(gun); });
      battle.Run(1);
      battle[0].Play("key left-button down");
      battle.Run(kFires);
      battle[0].Play("key left-button up");
      battle.Run(1);
      EXPECT_GT(shots(), before) << "weapons of kind " << int(gun);
      if (vehicle == 110045) {
        EXPECT_EQ(shots() - before, 3u) << "one every 1.8 s";
      }
    }
    for (const auto& [why, count] : battle.Battle().Refusals()) ADD_FAILURE() << why << ": " << count;
  }
}

}  // namespace
