/*
 * Covers the handbook of vehicle collections, from the rule for a complete set to the screens
 * around it. The first two tests work on the tables alone: which vehicles complete a set, and whom
 * its bonus helps. The others use a player with seven vehicles, open screens and send server
 * messages while they are open, to see that the display keeps up. The last one does the same for
 * the bonuses of a vehicle's next battles.
 */
#include "protocol/PROTO_DOUBLE_REWARD.h"
#include "rules/battle/BattleProps.h"
#include "rules/garage/Collections.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

class VehicleInfoUILogic;
class VehicleRDUILogic;
class VehicleUpgradeUILogic;

namespace {

using namespace PROTO_VEHICLE;

TEST(Collections, EitherOfTwoTakesAPlace) {
  UseTables();
  const auto complete = [](std::vector<std::int32_t> vehicles) {
    std::vector<std::int32_t> ids;
    for (const Collections::Complete& one : Collections::CompleteWith(vehicles)) ids.push_back(one.id);
    return ids;
  };
  // Mallet and Maul share one place of set 4, Hailer and Squall another, and Flail fills the
  // third. Mallet, Maul and Flail therefore cover only two places, while either choice from both
  // pairs together with Flail gives {4}.
  constexpr int kMallet = 110034, kMaul = 110060, kHailer = 110036, kSquall = 110068, kFlail = 110047;
  EXPECT_EQ(complete({}), std::vector<std::int32_t>());
  EXPECT_EQ(complete({kMallet, kMaul, kFlail}), std::vector<std::int32_t>())
      << "two vehicles for the same place aren't enough";
  EXPECT_EQ(complete({kMallet, kHailer, kFlail}), std::vector<std::int32_t>{4});
  EXPECT_EQ(complete({kMaul, kSquall, kFlail}), std::vector<std::int32_t>{4});
}

TEST(Collections, OfOneVehicleTypeOnlyCountForThatType) {
  UseTables();
  constexpr std::uint32_t kFlail = 110047;
  const auto speed = [](std::uint32_t vehicle, bool complete) {
    VehicleSetup setup = FactorySetup(vehicle);
    // The set is entered directly, so the comparison doesn't depend on which vehicles a player
    // has.
    if (complete) setup.All<Collections::Complete>() = {{4}};  // all artillery
    std::int64_t sum = 0;
    const FightShares shares = SharesOf(setup);
    for (const FightShare& share : shares.All())
      if (share.id % 100 == WeaponProp::ShellSpeed[0] % 100 && share.slot) sum += share.value;
    return sum;
  };
  EXPECT_GT(speed(kFlail, true), speed(kFlail, false));
  EXPECT_EQ(speed(kKestrel, true), speed(kKestrel, false));
}

struct Book : testing::Test {
  PlayerRig ui;
  void SetUp() override {
    TSM_VEHICLE_LIST list;
    // These include all six vehicles of the first set but none of the second, hence the 6/6 and
    // 0/5 below.
    for (const std::uint32_t id : {110024u, 110025u, 110030u, 110026u, 110035u, 110037u, 110050u})
      list.Vehicle.push_back({.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = 2});
    ui.Receive(std::move(list));
    GlobalDatas::Datas().SetMilitaryrank(9);
    FunctionUnlockManager::Init(9);
  }
  // The time before the tap lets an opening screen settle, the time after it lets the reaction
  // show.
  void Press(std::string_view button) {
    ui.Step(0.5);
    ui.Click(button);
    ui.Step(0.5);
  }
};

TEST_F(Book, ShowsWhichSetsAreComplete) {
  // Starts from an empty screen because it runs for the pictures and then again for the checks.
  const auto open = [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<VehicleRDUILogic>();
    Press("HandBookButton");
  };
  ui.Pictures("handbook", open);
  open();
  EXPECT_EQ(ui.Text("HandBook/ItemProfile/CountLabel"), "6/6");
  EXPECT_EQ(ui.Text("HandBook/ItemProfile#2/CountLabel"), "0/5");
  Press("HandBook/ItemProfile/HideshowButton");
  EXPECT_FALSE(ui.Shown("HandBook/ItemProfile/VehicleGrid"));
  // Kept from before the player has the vehicle, to compare with the label after it was taken away
  // again.
  const std::string whenNew = ui.Text("HandBook/ItemProfile#2/Vehicle110027/GradeLabel");
  Press("HandBook/ItemProfile#2/Vehicle110027");
  EXPECT_EQ(ui.Text("TweenLeft/VehicleName"), "Warden") << "a tap opens the vehicle";
  TSM_VEHICLE_ADD researched;
  researched.Vehicle.Make() = {.VehicleStdID = kWarden, .IsGet = true, .IsBattleList = true, .Rank = 5};
  // Arrives while the vehicle's screen covers the handbook, so the count has to be brought up to
  // date by the time the player returns.
  ui.Receive(std::move(researched));
  Press("BackButton");
  EXPECT_TRUE(ui.Shown("HandBook")) << "returns to the handbook";
  EXPECT_EQ(ui.Text("HandBook/ItemProfile#2/CountLabel"), "1/5") << "with what the player got meanwhile";
  // This time the handbook is open and has to change without being opened again.
  ui.Receive(TSM_VEHICLE_DEL{.VehicleID = kWarden});
  ui.Step();
  EXPECT_EQ(ui.Text("HandBook/ItemProfile#2/CountLabel"), "0/5");
  EXPECT_EQ(ui.Text("HandBook/ItemProfile#2/Vehicle110027/GradeLabel"), whenNew) << "its rank is gone, too";
  Press("CloseButton");
  EXPECT_FALSE(ui.Shown("HandBook"));
  EXPECT_TRUE(ui.Shown("HandBookButton"));
}

// Players look at a vehicle of the handbook, and a task leads them from there to the research.
TEST_F(Book, IsClosedWhenTheResearchOpensAnew) {
  UISubsystem::PushUIPlugin<VehicleRDUILogic>();
  Press("HandBookButton");
  Press("HandBook/ItemProfile#2/Vehicle110027");
  // Opens the research a second time, above the vehicle that was reached through the handbook. It
  // has to start with its own view instead of the handbook that was open before.
  UISubsystem::PushUIPlugin<VehicleRDUILogic>();
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("HandBook"));
  EXPECT_TRUE(ui.Shown("HandBookButton"));
}

TEST_F(Book, ExplainsTheVehicleTypes) {
  const auto open = [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<VehicleRDUILogic>();
    Press("VehicleInfoButton");
  };
  ui.Pictures("classes", open);
  open();
  EXPECT_EQ(ui.Text("ItemProfile4/VehicleName"), "Artillery");
  Press("VehicleInfoFrame/CloseButton");
  EXPECT_FALSE(ui.Shown("ItemProfile4"));
}

TEST_F(Book, ShowsTheBonusesOfAVehiclesNextBattles) {
  using namespace PROTO_DOUBLE_REWARD;
  constexpr std::uint32_t kOriole = 110050;
  // The first entry becomes "20 battles: 2× silver (3/20)": max_count 20, multiple 2 and use_count
  // 3. The answer is for the Oriole, whatever vehicle is on the screen.
  const auto receive = [&] {
    ui.Receive(TSM_DOUBLE_VEHICLE{
        .vehicle_id = kOriole,
        .double_list = {{.double_type = 2, .use_count = 3, .max_count = 20, .multiple = 2, .match_mode = {1, 2}},
                        {.double_type = 1, .use_count = 0, .max_count = 10, .multiple = 2, .match_mode = {1}}}});
    ui.Step(0.5);
  };
  const auto show = [&](std::uint32_t vehicle) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(vehicle));
    ui.Step(0.5);
  };
  ui.Pictures("bonus", [&] {
    show(kOriole);
    receive();
  });
  show(kOriole);
  // Opening the screen is what asks the server. Until the answer comes there is nothing to show.
  EXPECT_EQ(ui.Sent<TCM_DOUBLE_VEHICLE>()->vehicle_id, kOriole);
  EXPECT_FALSE(ui.Shown("VehicleRwardListObj")) << "hidden until the server's answer arrives";
  receive();
  EXPECT_EQ(ui.Text("typeItem/Label"), "20 battles: 2× silver (3/20)");
  Press("PartsItem#1");
  EXPECT_FALSE(ui.Shown("VehicleRwardListObj")) << "makes room for a panel";
  Press("PartRD/CloseButton");
  EXPECT_TRUE(ui.Shown("VehicleRwardListObj"));
  // The flag folds the list up, so its entries disappear.
  Press("SpriteFlag");
  EXPECT_FALSE(ui.Shown("typeItem"));
  // The player doesn't have this vehicle, and the request is still expected. The answer that
  // follows carries the id of the Oriole and must be ignored here.
  show(kWarden);
  EXPECT_EQ(ui.Sent<TCM_DOUBLE_VEHICLE>()->vehicle_id, std::uint32_t(kWarden)) << "it has one if the server says so";
  receive();
  EXPECT_FALSE(ui.Shown("VehicleRwardListObj")) << "the answer was for another vehicle";
}

}  // namespace
