/*
 * Plays the tower screen as a player would: server messages go into a PlayerRig, the screen is
 * pushed, Step lets time pass, and labels and buttons are then looked up by name. Where a test
 * sends tower data, it does so before the push. Two tests put small drop and tower tables in place
 * of the game's, and these must exist before the screen is pushed, because its rewards come from
 * them.
 */
#include "activities/tower/TowerOfChallengeUILogic.h"
#include "base/Format.h"
#include "protocol/PROTO_RANK.h"
#include "protocol/PROTO_TEAM.h"
#include "tables/rows_activity.h"
#include "tables/rows_item.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

namespace tower_test {

TEST(Tower, TheNextFloorIsSelectedWithItsPage) {
  PlayerRig ui;
  PROTO_TEAM::TSM_TEAM_CLIMB_TOWER tower{.UsedCount = 5, .MaxCount = 5};
  // Floors 1 to 7 are done, so the screen has to open at floor 8, which is on the second page.
  for (std::uint32_t floor = 1; floor <= 7; ++floor)
    tower.ClimbTowerDate.push_back({.PassLevel = floor, .FightCount = 1, .Completed = true});
  tower.SweepData = {{.LevelID = 3, .Count = 1}};
  ui.Receive(std::move(tower));
  UISubsystem::PushUIPlugin<TowerOfChallengeUILogic>();
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("LevelNameLabel"), "Floor 8: Powder store");
  const auto choose = [&ui](const char* arrow, const char* floor) {
    ui.Click(arrow);
    ui.Step(0.5);
    if (floor) ui.Click(floor);
    ui.Step(0.1);
  };
  choose("PreSprite", "NodeItem3");
  EXPECT_EQ(ui.Text("LevelNameLabel"), "Floor 3: The blockhouse");
  EXPECT_EQ(ui.Text("SweepTimesLabel"), "Swept 1/1");
  choose("NextSprite", nullptr);
  EXPECT_EQ(ui.Text("LevelNameLabel"), "Floor 8: Powder store");
  // Item 1 is floor 6 on this page and item 3 was floor 3 on the one before, so a page holds five
  // floors. Leaving the page and coming back must keep 6 instead of returning to 8.
  ui.Click("NodeItem1");
  choose("NextSprite", nullptr);
  choose("PreSprite", nullptr);
  EXPECT_EQ(ui.Text("LevelNameLabel"), "Floor 6: The quarry") << "the player has selected it there";
}

// Other servers may count the battles that were fought today: only those that are left have a message of their own.
TEST(Tower, AFloorCanBeFoughtUnlessTodaysVictoriesAreUsedUp) {
  PlayerRig ui;
  ui.Receive(PROTO_TEAM::TSM_TEAM_CLIMB_TOWER{.UsedCount = 0, .MaxCount = 5});
  UISubsystem::PushUIPlugin<TowerOfChallengeUILogic>();
  ui.Step(0.5);
  const auto opens = [&ui](std::uint32_t used) {
    // The tower message above says 0 of 5, so a refusal can only come from this later count.
    ui.Receive(
        PROTO_TEAM::TSM_TEAM_PVECOUNT{.MaxCount = 5, .PveDate = {{.UsedCount = used, .MaxCount = 5, .Model = 7}}});
    ui.Click("StartBattleButton");
    ui.Step(0.5);
    return ui.Shown("FightButton");
  };
  EXPECT_FALSE(opens(5));
  EXPECT_TRUE(opens(0));
}

TEST(Tower, TheFastestPlayersCanComeInSeveralMessages) {
  constexpr std::uint32_t kElite = 5;
  PlayerRig ui;
  PROTO_TEAM::TSM_TEAM_CLIMB_TOWER tower{.UsedCount = 0, .MaxCount = 5};
  for (std::uint32_t floor = 1; floor < kElite; ++floor)
    tower.ClimbTowerDate.push_back({.PassLevel = floor, .FightCount = 1, .Completed = true});
  ui.Receive(std::move(tower));
  UISubsystem::PushUIPlugin<TowerOfChallengeUILogic>();
  ui.Step(0.5);
  ui.Click("RankButton");
  ui.Step(0.5);
  // One player per message: if the second message replaced the first, there would be no second
  // row. The values are seconds, so 60 and 120 become 01:00 and 02:00.
  for (const std::uint32_t place : {1, 2})
    ui.Receive(PROTO_RANK::TSM_RANK_CLIMB_TOWER{
        .level_id = kElite,
        .player_list = {{.role_id = std::to_string(place), .rank_value = 60 * place, .rank_idx = place}}});
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("RankItem#1/ValueLabel") + " " + ui.Text("RankItem#2/ValueLabel"), "01:00 02:00");
  ui.Drag("RankItem#1", {0, 100});
  ui.Step(0.5);
  EXPECT_EQ(ui.Sent<PROTO_RANK::TCM_CLIMB_TOWER>()->from_idx, 3u) << "those behind them";
}

TEST(Tower, ManyRewardsLeaveRoomForTheWayIn) {
  PlayerRig ui;
  std::string drops = "id drop_id item1 count1\n";
  // Twelve rows share drop 9001, with the items 1001 to 1005 and then 3001 to 3007.
  for (int i = 0; i < 12; ++i) drops += Format("{0} 9001 {1} 5\n", i + 1, i < 5 ? 1001 + i : 2996 + i);
  const TestTables tables({{&StdDrop::kClass, drops},
                           {&StdClimbingTower::kClass, "ID CheckpointName FirstChoiceDorp\n1 ID_TowerFloor_1 9001\n"}},
                          TestTables::Others::OfTheGame);
  ui.Pictures("tower rewards", [] { UISubsystem::PushUIPlugin<TowerOfChallengeUILogic>(); });
}

TEST(Tower, AnItemIsListedOnce) {
  PlayerRig ui;
  const TestTables tables(
      {{&StdDrop::kClass, "id drop_id item1 count1 item2 count2\n1 9001 1001 5 1001 8\n2 9001 1001 9\n"},
       {&StdClimbingTower::kClass, "ID CheckpointName FirstChoiceDorp\n1 ID_TowerFloor_1 9001\n"}},
      TestTables::Others::OfTheGame);
  UISubsystem::PushUIPlugin<TowerOfChallengeUILogic>();
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("ItemGrid/RewardPublicItem"));
  EXPECT_FALSE(ui.Shown("ItemGrid/RewardPublicItem#2"));
  EXPECT_FALSE(ui.Shown("RewardPublicItem/ItemCount"));  // 5, 8 or 9
}

}  // namespace tower_test
