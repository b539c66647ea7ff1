#include "battle/arena/ArenaRoster.h"
#include "battle/arena/BattleEvents.h"
#include "battle/hud/status/ArenaDeadStatistics.h"
#include "battle/hud/status/CountersUI.h"
#include "tests/rig/HudRig.h"

#include <gtest/gtest.h>

// Hit, die, wait, come back.
TEST(HudStatus, TellsWhoDestroyedThePlayerAndWhenHeReturns) {
  HudRig hud;
  hud.Begin();
  VehicleBase& own = hud.Vehicle(1);
  EXPECT_EQ(hud.Text("VehicleHp"), "10000");
  own.SetHp(4000);
  hud.Step(2);
  EXPECT_EQ(hud.Text("VehicleHp"), "4000");

  const PROTO_ARENA_LOGIC::TStat stats[] = {{.statID = 33, .value = 6000}, {.statID = 57, .value = 10000}};
  const auto die = [&] {
    BattleEvents::Ins().stats(stats);
    own.SetHp(0);
    own.ReliveTime = 8;
    own.ReliveRemainCount = 0;
    own.OnDie(0, false, 0);
    PROTO_ARENA_LOGIC::TSM_DIE record;
    record.AssistId = {4, 6};
    BattleEvents::Ins().died({.vehicle = &own, .killer = hud.arena.GetVehicle(2), .record = record});
  };
  die();
  hud.Step(0.2);
  EXPECT_EQ(hud.Text("ReliveTime"), "Back in 8 s");
  EXPECT_FALSE(hud.Shown("KillerNameText"));  // the wreck is seen first
  EXPECT_FALSE(hud.Shown("ReliveButton"));
  hud.Step(2);
  EXPECT_EQ(hud.Text("KillerNameText"), "Player 2");
  EXPECT_EQ(hud.Text("AssistText"), "With help from: Player 4, Player 6");
  EXPECT_EQ(hud.Text("DamageText"), "6000");
  EXPECT_EQ(hud.Text("DamageInfo"), "Damage taken: 10000");
  hud.Look("death", [&] {
    die();
    hud.Step(2);
  });

  own.OnRelive();
  own.SetHp(10000);
  hud.Step(0.2);
  EXPECT_FALSE(hud.Shown("ReliveInfo") || hud.Shown("KillerNameText"));
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudStatus, CountsAndMeasuresTheLine) {
  HudRig hud;
  hud.Begin();
  const auto fill = [&] {
    LoadingPlayerInfo own;
    own.Player.roleIndex = 1;
    own.KillCount = 3;
    own.DeathCount = 1;
    ArenaRoster::Ins().ArenaLoadingPlayers = {own};
    for (const float ago : {0.04f, 0.08f})
      PingPong::Ins().OnRevicePingpong(float(GameManager::RealtimeSinceStartup()) - ago);
    hud.Step(0.2);
  };
  fill();
  EXPECT_EQ(hud.Text("Op1") + hud.Text("Op2") + hud.Text("Op3"), "310");
  EXPECT_NEAR(PingPong::Ins().PingpongAvgValue, 60, 2);
  hud.Look("counters", fill);
  EXPECT_EQ(hud.Problems(), "");
}
