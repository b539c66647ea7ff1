#include "activities/tower/TowerOfChallengeUILogic.h"
#include "protocol/PROTO_TEAM.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace tower_test {

TEST(Tower, TheNextFloorIsSelectedWithItsPage) {
  PlayerRig ui;
  PROTO_TEAM::TSM_TEAM_CLIMB_TOWER tower{.UsedCount = 5, .MaxCount = 5};
  for (std::uint32_t floor = 1; floor <= 7; ++floor)
    tower.ClimbTowerDate.push_back({.PassLevel = floor, .FightCount = 1, .Completed = true});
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
  choose("NextSprite", nullptr);
  EXPECT_EQ(ui.Text("LevelNameLabel"), "Floor 8: Powder store");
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
    ui.Receive(
        PROTO_TEAM::TSM_TEAM_PVECOUNT{.MaxCount = 5, .PveDate = {{.UsedCount = used, .MaxCount = 5, .Model = 7}}});
    ui.Click("StartBattleButton");
    ui.Step(0.5);
    return ui.Shown("FightButton");
  };
  EXPECT_FALSE(opens(5));
  EXPECT_TRUE(opens(0));
}

}  // namespace tower_test
