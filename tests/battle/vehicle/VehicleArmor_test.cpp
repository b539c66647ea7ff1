/*
 * Checks when the armour plates of a tank are drawn. The plates are vehicle equipment whose models
 * arrive after the tank, so the fixture steps the game until four have a visual, and the tests
 * then compare each model's active state with its hit points and with the life of the tank.
 */
#include "battle/vehicle/VehicleArmor.h"
#include "tables/ids.h"
#include "tests/battle/weapons/WithServer.h"

namespace {

struct Plates : WithServer {
  // Waits until their models are loaded.
  std::vector<std::shared_ptr<VehicleArmor>> Of(const Ref<VehicleBase>& tank) {
    std::vector<std::shared_ptr<VehicleArmor>> plates;
    for (int i = 0; i < 300 && plates.size() < 4; ++i) {
      game.Step();
      // Starts the list anew after each step, or plates found earlier would be counted again.
      plates.clear();
      for (const auto& part : tank->GetVehicleEquipments())
        if (const auto plate = std::dynamic_pointer_cast<VehicleArmor>(part); plate && plate->EquipmentVisual())
          plates.push_back(plate);
    }
    EXPECT_EQ(plates.size(), 4u);
    return plates;
  }
};

}  // namespace

TEST_F(Plates, AreSeenAsLongAsTheyHaveHitPoints) {
  const auto tank = Vehicle(1, {0, kGround, 0}, 0, kBulwark);
  const auto plates = Of(tank);
  for (const auto& plate : plates) {
    const auto& objects = plate->EquipmentVisual()->GetGameObjects();
    ASSERT_EQ(objects.size(), 1u);
    EXPECT_TRUE(objects[0]->Active());
    tank->OnDie(0, false, 0);
    EXPECT_FALSE(objects[0]->Active());
    tank->OnRelive();
    EXPECT_TRUE(objects[0]->Active());
    // A change of hit points is followed by ShowPlate here, which brings the model in line with
    // them.
    plate->SetHp(0);
    plate->ShowPlate();
    EXPECT_FALSE(objects[0]->Active());
  }
}

TEST_F(Plates, StayOffIfTheyWereShotOffBeforeTheyWereLoaded) {
  const auto tank = Vehicle(1, {0, kGround, 0}, 0, kBulwark);
  const auto rear = EVehicleEquipmentType::Equipment_ArmorBack;
  const auto slot = std::uint32_t(VehicleSlot(kBulwark, Num(rear)));
  // Sent before the game has taken a step for this tank's models. The hit points must therefore be
  // kept and applied when the plate appears, and only the rear one may stay off.
  Receive(PROTO_ARENA_LOGIC::TSM_SYN_HP{.hps = {{.RemoteID = 1, .NewHP = 0, .slotID = slot}}});
  for (const auto& plate : Of(tank))
    EXPECT_EQ(plate->EquipmentVisual()->GetGameObjects()[0]->Active(), plate->EquipmentType() != rear);
}
