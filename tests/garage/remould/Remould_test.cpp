/*
 * Checks a vehicle's abilities and its rebuilding into another vehicle, both reached from the
 * vehicle page. The fixture gives a Kestrel of rank 5 with three abilities, silver and items; its
 * tests click through the page, and messages handed to Receive stand in for the server's answers.
 * Military rank is shared state, which the rebuild tests set before they open that panel. The last
 * test instead logs in to the local server and watches the celebration in the hall, where answers
 * take time and are waited for with Until.
 */
#include "engine/render/camera.h"
#include "localserver/garage/Garage.h"
#include "net/session/NetSubsystem.h"
#include "scene/GameActor.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "ui/language/StringMessageLoc.h"

#include <gtest/gtest.h>

class VehicleUpgradeUILogic;

namespace remould_test {

using namespace PROTO_VEHICLE;

// On the page kSmoke is the first ability and kCluster the second; the tests click them by that
// number.
constexpr std::uint32_t kSmoke = 7001, kCluster = 7010, kGodShot = 7018;

struct RemouldPage : testing::Test {
  PlayerRig ui;
  void SetUp() override {
    ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kKestrel, 5)}});
    ui.Receive(
        TSM_VEHICLE_REMOULD_LIST{.RemouldSkillList = {{.VehicleStdID = kKestrel, .SkillID = kSmoke, .SkillLV = 1},
                                                      {.VehicleStdID = kKestrel, .SkillID = kCluster, .SkillLV = 3},
                                                      {.VehicleStdID = kKestrel, .SkillID = kGodShot, .SkillLV = 2}}});
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 150000);
    ui.Have(1003, 20);
  }
  static stVehicle Record(std::uint32_t id, std::uint32_t rank) {
    return {.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = rank};
  }
  void Show() {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(kKestrel));
    ui.Step(1);
  }
};

TEST_F(RemouldPage, AnAbilityIsRaised) {
  Show();
  EXPECT_EQ(ui.Text("VskillGrid/VskillItem#2/SkillLabel"), "3");
  ui.Click("VskillGrid/VskillItem#2");
  ui.Step(0.5);
  // Level 3 is two steps above level 1: 1500 + 2 * 120 = 1740. The next step adds another 120.
  EXPECT_EQ(ui.Text("VehicleSkillLevelUpFrame/PropertyItem/PropertyValue"), "1740") << "two levels add to 1500";
  EXPECT_EQ(ui.Text("VehicleSkillLevelUpFrame/PropertyItem/AddValue"), "+120");
  EXPECT_EQ(ui.Text("VehicleSkillLevelUpFrame/NeedGoldLabel"), "15000");
  // Choosing another ability in the open panel must also change what the button asks for: kSmoke,
  // not the kCluster it was opened with.
  ui.Click("VsGrid/VskillItem#1");
  ui.Click("VehicleSkillLevelUpFrame/UpgradeButton");
  const auto request = ui.Sent<TCM_VEHICLE_REMOULD_SKILL>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->SkillID, kSmoke);
  // Level 5 is the highest, so this one answer takes kSmoke from 1 to full and the button has
  // nothing left to offer.
  ui.Receive(
      TSM_VEHICLE_REMOULD_UPDATE{.RemouldSkillList = {{.VehicleStdID = kKestrel, .SkillID = kSmoke, .SkillLV = 5}}});
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("VehicleSkillLevelUpFrame/PartFullLev"));
  EXPECT_FALSE(ui.Shown("VehicleSkillLevelUpFrame/UpgradeButton"));
  EXPECT_EQ(ui.Problems(), "");
  ui.Pictures("abilities", [&] {
    Show();
    ui.Click("VskillGrid/VskillItem#2");
  });
}

TEST_F(RemouldPage, AnAbilityIsReplacedByTheVehiclesStudy) {
  constexpr std::uint32_t kStudied = 3611;
  // The study takes the ability's place under its own name, from StdScience, while id and level
  // stay those of kCluster. The first ability has no replacement and so shows no study label.
  ui.Receive(TSM_VEHICLE_REMOULD_UPDATE{
      .RemouldSkillList = {{.VehicleStdID = kKestrel, .SkillID = kCluster, .SkillLV = 3, .ReplaceSkillID = kStudied}}});
  Show();
  ui.Click("VskillGrid/VskillItem#2");
  ui.Step(0.5);
  const std::string name = L(GetMetaData<StdScience>(kStudied)->name);
  EXPECT_EQ(ui.Text("VsGrid/VskillItem#2/VskillNameLabel"), name);
  EXPECT_EQ(ui.Text("VehicleSkillLevelUpFrame/SkillName"), name);
  EXPECT_TRUE(ui.Shown("VsGrid/VskillItem#2/StudySkillLabel"));
  EXPECT_FALSE(ui.Shown("VsGrid/VskillItem#1/StudySkillLabel"));
  ui.Pictures("replaced", [&] {
    Show();
    ui.Click("VskillGrid/VskillItem#2");
  });
}

TEST_F(RemouldPage, ALentVehicleKeepsItsAbilities) {
  constexpr std::uint32_t kLentOriole = 110069;
  ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kLentOriole, 1)}});
  UISubsystem::ClearAllUI();
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(kLentOriole));
  ui.Step(1);
  ui.Click("VskillGrid/VskillItem#1");
  ui.Step(0.5);
  ui.Click("VehicleSkillLevelUpFrame/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_VEHICLE_REMOULD_SKILL>()) << "the server would refuse it";
  EXPECT_EQ(ui.Text("VehicleSkillLevelUpFrame/WhyLabel"), "A trial vehicle can’t be changed");
}

TEST_F(RemouldPage, AFinishedVehicleBecomesAnotherOne) {
  constexpr std::uint32_t kSteamAge = 1502;  // a theme for the Kestrel alone
  PaintDataManager::Ins().AddPaint({.painting_id = kSteamAge, .status = PROTO_PAINTING::EPS_AlreadyHave});
  // One below the rank that unlocks rebuilding: at 8 the click opens nothing, at 9 the same click
  // opens the panel.
  GlobalDatas::Datas().SetMilitaryrank(8);
  Show();
  EXPECT_EQ(ui.Text("BecomesButton"), "Rebuild");
  ui.Click("BecomesButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("VehicleRemouldFrame")) << "a military rank unlocks it";
  GlobalDatas::Datas().SetMilitaryrank(9);
  ui.Click("BecomesButton");
  ui.Step(0.5);
  ui.Click("VehicleRemouldFrame/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_VEHICLE_REMOULD>()) << "the button is locked for some seconds";
  EXPECT_EQ(ui.Text("Paints"), "You keep these paints, but they don’t fit the new vehicle: Steam age");
  ui.Step(21);
  ui.Click("VehicleRemouldFrame/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_VEHICLE_REMOULD>());
  // For a moment the player owns both: the Peregrine is added before the Kestrel is deleted. The
  // page must celebrate the new vehicle, not just close because the one it showed has gone.
  TSM_VEHICLE_ADD added;
  added.Vehicle.Make() = Record(kPeregrine, 5);
  ui.Receive(added);
  ui.Receive(TSM_VEHICLE_DEL{.VehicleID = kKestrel});
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("VehicleRemouldFrame"));
  EXPECT_EQ(ui.Text("RankSucess"), "Peregrine is yours");
  EXPECT_EQ(ui.Text("RankBesides"), "You also get: Silver\u00A0×\u00A05000") << "for an ability that it lacks";
  ui.Step(5);
  EXPECT_EQ(ui.Text("TweenLeft/VehicleName"), "Peregrine");
  EXPECT_FALSE(ui.Shown("BecomesButton"));
  EXPECT_EQ(ui.Problems(), "");
  ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kKestrel, 5)}});
  ui.Pictures("remould", [&] {
    Show();
    ui.Click("BecomesButton");
  });
  ui.Pictures("finished", [&] { Show(); });
}

// The answer was lost with the connection.
TEST_F(RemouldPage, ARebuiltVehicleIsCelebratedAfterAReconnectToo) {
  GlobalDatas::Datas().SetMilitaryrank(9);
  Show();
  ui.Click("BecomesButton");
  ui.Step(0.5);
  // A single list swaps the Kestrel for the Peregrine, with no separate add or delete. The open
  // panel has to conclude from it that the rebuilding succeeded.
  ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kPeregrine, 5)}});
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("VehicleRemouldFrame"));
  EXPECT_EQ(ui.Text("RankSucess"), "Peregrine is yours");
}

TEST_F(RemouldPage, ShowsALevelThatHasRisenWhileTheConnectionWasLost) {
  Show();
  ui.Click("VskillGrid/VskillItem#2");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("VsGrid/VskillItem#2/SkillLevLabel"), "Lv.3/5");
  // The list arrives while the panel is open, and the panel must redraw without being opened
  // again.
  ui.Receive(
      TSM_VEHICLE_REMOULD_LIST{.RemouldSkillList = {{.VehicleStdID = kKestrel, .SkillID = kCluster, .SkillLV = 4}}});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("VsGrid/VskillItem#2/SkillLevLabel"), "Lv.4/5") << "the next level has another price";
}

TEST_F(RemouldPage, ShowsTheAbilitiesThatTheNewVehicleWillHave) {
  GlobalDatas::Datas().SetMilitaryrank(9);
  Show();
  ui.Click("BecomesButton");
  ui.Step(0.5);
  // The abilities shown are those of the Peregrine, though the player still has the Kestrel. Hence
  // the second carries over level 3, the fourth isn't locked, and there is no upgrade button for a
  // vehicle not yet owned.
  ui.Click("RVehicleProp/ViewSkillButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("VsGrid/VskillItem#2/SkillLevLabel"), "Lv.3/5") << "it keeps the level";
  EXPECT_FALSE(ui.Shown("VsGrid/VskillItem#4/UnlockObj")) << "it begins at its highest rank";
  EXPECT_FALSE(ui.Shown("VehicleSkillLevelUpFrame/UpgradeButton"));
}

// Other games have conversions without a price, and vehicles without abilities.
TEST_F(RemouldPage, MayCostNothing) {
  auto& old = const_cast<StdVehicleSkill&>(*GetMetaData<StdVehicleSkill>(kKestrel));
  auto& next = const_cast<StdVehicleSkill&>(*GetMetaData<StdVehicleSkill>(kPeregrine));
  // The rows are edited in place, so copies are kept and written back at the end. Use only EXPECT
  // in between: an ASSERT would leave the test early, and later tests would find the changed rows.
  const StdVehicleSkill before[] = {old, next};
  old.Remouldformula = 0;
  // With all five skills at 0 the new vehicle has no abilities, so its side of the panel offers no
  // view of them, while the Kestrel's side still does.
  next.Skill1 = next.Skill2 = next.Skill3 = next.Skill4 = next.Skill5 = 0;
  GlobalDatas::Datas().SetMilitaryrank(9);
  Show();
  ui.Click("BecomesButton");
  ui.Step(21);
  EXPECT_TRUE(ui.Shown("LVehicleProp/ViewSkillButton"));
  EXPECT_FALSE(ui.Shown("RVehicleProp/ViewSkillButton"));
  ui.Click("VehicleRemouldFrame/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_VEHICLE_REMOULD>());
  old = before[0];
  next = before[1];
}

// In the hall: the camera turns around the new vehicle, and the ring of lamps shines.
TEST(RemouldOnline, TheNewVehicleIsCelebrated) {
  LobbyRig rig;
  rig.Login("Ann", 9);
  rig.World().lobby.Do("a finished vehicle", [&] {
    localserver::Player player = rig.Player();
    localserver::Garage::SetRank(player, kKestrel, 5);
    player.Give({{kSilver, 200000}, {1003, 50}}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  rig.Step(1);
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(kKestrel));
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("BecomesButton"); }));
  rig.Step(1);
  rig.Click("BecomesButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("VehicleRemouldFrame"); }));
  rig.Step(1);
  // Sent directly, because the panel's own button is locked at first.
  NetSubsystem::Send(TCM_VEHICLE_REMOULD{.VehicleStdID = kKestrel});
  ASSERT_TRUE(rig.Until([&] { return VehicleDatas::Ins().IsOwnVehicleById(kPeregrine); }));
  rig.Step(1.5);
  // Taken 1.5 seconds after the vehicle arrived, when the celebration runs; a second later the
  // camera must have moved by more than 1 unit.
  const engine::Vec3 before = GameActor::GetCachedCamera()->Node().Position();
  EXPECT_TRUE(engine::Find("Level/dizuo02/razi_ui_zaijushengji_dengguang"));
  rig.Step(1);
  EXPECT_GT(Distance(before, GameActor::GetCachedCamera()->Node().Position()), 1.0f);
}

}  // namespace remould_test
