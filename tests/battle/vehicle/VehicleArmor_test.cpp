#include "battle/vehicle/VehicleArmor.h"
#include "tests/battle/weapons/Shooting.h"

using Plates = Shooting;

TEST_F(Plates, AreSeenAsLongAsTheyHaveHitPoints) {
  const auto tank = Vehicle(1, {0, kGround, 0}, 0, kBulwark);
  std::vector<std::shared_ptr<VehicleArmor>> plates;
  for (int i = 0; i < 300 && plates.size() < 4; ++i) {
    game.Step();
    plates.clear();
    for (const auto& part : tank->GetVehicleEquipments())
      if (const auto plate = std::dynamic_pointer_cast<VehicleArmor>(part)) plates.push_back(plate);
  }
  ASSERT_EQ(plates.size(), 4u);
  for (const auto& plate : plates) {
    const auto& objects = plate->EquipmentVisual()->GetGameObjects();
    ASSERT_EQ(objects.size(), 1u);
    EXPECT_TRUE(objects[0]->Active());
    tank->OnDie(0, false, 0);
    EXPECT_FALSE(objects[0]->Active());
    tank->OnRelive();
    EXPECT_TRUE(objects[0]->Active());
    plate->SetHp(0);
    plate->ShowPlate();
    EXPECT_FALSE(objects[0]->Active());
  }
}
