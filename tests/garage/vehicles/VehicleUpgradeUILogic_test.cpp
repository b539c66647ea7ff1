#include "garage/vehicles/VehicleDatas.h"
#include "lobby/unlock/FunctionUnlockManager.h"
#include "protocol/PROTO_ERROR.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

class VehicleUpgradeUILogic;

namespace {

using namespace PROTO_VEHICLE;
using namespace PROTO_ITEMPACK;

constexpr std::uint32_t kTank = 110024, kCar = 110030;

struct GaragePage : testing::Test {
  PlayerRig ui;
  VehicleDatas& vehicles = VehicleDatas::Ins();

  void SetUp() override { ui.Tell(TSM_VEHICLE_LIST{.Vehicle = {Record(kTank, 1)}}); }
  static stVehicle Record(std::uint32_t id, std::uint32_t rank) {
    return {.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = rank};
  }
  void Parts(std::uint32_t vehicle, std::uint32_t rank) {
    for (std::uint32_t part = 1; part <= 4; ++part) {
      TSM_BASEPART_UPDATE update;
      update.Part.Make() = {.PartStdID = vehicle * 10 + part, .Rank = rank};
      ui.Tell(update);
    }
  }
  void Update(std::uint32_t vehicle, std::uint32_t rank, VEHICLE_UPDATE_REASON reason = UPDATE_DEFAULT) {
    TSM_VEHICLE_UPDATE update{.Reason = reason};
    update.Vehicle.Make() = Record(vehicle, rank);
    ui.Tell(update);
  }
  void Show(std::uint32_t vehicle) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, vehicles.Of(vehicle));
    ui.Step(1);
  }
  void Rich() {
    ui.Pay(CurrencyType_Silver, 500000);
    ui.Have(1002, 100);
  }
};

TEST_F(GaragePage, RaisesAVehicleOnceItsPartsAreAhead) {
  Rich();
  Parts(kTank, 1);
  Show(kTank);
  ui.Click("LevelUpButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("WhyLabel"), "Raise its four parts first");
  ui.Click("StartLevelUpButton/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_VEHICLE_RANKUP>());
  ui.Click("CancleLevelUpButton");
  Parts(kTank, 2);
  ui.Click("LevelUpButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("ItemDetail/AddValue"), "+540");
  ui.Click("StartLevelUpButton/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_VEHICLE_RANKUP>());
  ui.Tell(TSM_VEHICLE_ERROR{.error = 1082});
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("LevelUpButton")) << "refused, it is as before";

  ui.Click("LevelUpButton");
  ui.Step(0.5);
  Update(kCar, 3);
  EXPECT_TRUE(ui.Shown("CancleLevelUpButton")) << "another vehicle's update";
  Update(kTank, 2);
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("LevelUpButton"), "Upgrade to 3");
  Update(kTank, 5);
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("LevelUpButton"));
  ui.Click("AddFightingButton");
  EXPECT_FALSE(ui.Sent<TCM_VEHICLE_UNBATTLELIST>()) << "her only one";
  EXPECT_EQ(ui.Problems(), "");
}

// The same object becomes his.
TEST_F(GaragePage, ResearchesWhatHeHasNotGotYet) {
  Rich();
  const auto car = vehicles.Of(kCar);
  EXPECT_FALSE(car->IsOwn() || car->VehicleRankLevIsUpgrade()) << "a higher rank opens it";
  GlobalDatas::Datas().SetMilitaryrank(3);
  EXPECT_TRUE(car->VehicleRankLevIsUpgrade());
  Show(kCar);
  ui.Click("PartsItem#3");
  ui.Step(0.5);
  ui.Click("PartRD/UpgradeButton");
  const auto asked = ui.Sent<TCM_BASEPART_RANKUP>();
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->PartStdID, kCar * 10 + 3);
  Parts(kCar, 1);
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("PartRD")) << "the vehicle itself is next";
  EXPECT_TRUE(car->VehicleRankLevAllContionEnough());
  ui.Click("LevelUpButton");
  ui.Step(0.5);
  ui.Click("StartLevelUpButton/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_VEHICLE_UNLOCK>());
  TSM_VEHICLE_ADD added;
  added.Vehicle.Make() = Record(kCar, 1);
  ui.Tell(added);
  Update(kCar, 1);
  ui.Step(0.5);
  EXPECT_TRUE(car->IsOwn());
  EXPECT_EQ(vehicles.GetVehicleById(kCar), car);
  EXPECT_EQ(ui.Text("LevelUpButton"), "Upgrade to 2");
  EXPECT_EQ(ui.Problems(), "");
}

// PICTURES=/tmp/a build/test/tests/test_garage --gtest_filter=GaragePage.LooksGood
TEST_F(GaragePage, LooksGood) {
  GlobalDatas::Datas().SetMilitaryrank(10);
  FunctionUnlockManager::Init(10);
  Parts(kTank, 1);
  ui.Pay(CurrencyType_Silver, 9000);
  ui.Pictures("garage-poor", [&] { Show(kTank); });
  Rich();
  ui.Pictures("garage-together", [&] {
    Show(kTank);
    ui.Click("OnKeyLevelUpButton");
  });
  ui.Pictures("garage-blocked", [&] {
    Show(kTank);
    ui.Click("LevelUpButton");
  });
  ui.Pictures("garage-research", [&] {
    Show(kCar);
    ui.Click("PartsItem#2");
  });
  stEquip gun;
  gun.EquipID = "1", gun.EquipStdID = 20001, gun.Rank = 1, gun.Level = 3, gun.EquipSlotStdID = kTank * 100 + 1;
  ui.Have(1001, 12);
  ui.Tell(TSM_EQUIP_LIST{.Equip = {gun}});
  ui.Pictures("garage-gun", [&] {
    Show(kTank);
    ui.Click("WeaponSlotItem#1");
  });
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
