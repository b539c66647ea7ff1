#include "battle/arena/ArenaRoster.h"
#include "battle/arena/BattleEvents.h"
#include "battle/hud/parts/DirectionArrow.h"
#include "tests/rig/HudRig.h"

#include <gtest/gtest.h>

TEST(HudFight, TellsKillsScoresAndWhereHitsComeFrom) {
  HudRig hud;
  hud.Begin();
  const auto kill = [&](int killer, int victim) {
    BattleEvents::Ins().died({.vehicle = hud.arena.GetVehicle(victim), .killer = hud.arena.GetVehicle(killer)});
  };
  const auto fight = [&] {
    hud.Vehicle(2).SetLogicPosition({50, 0, 0});  // to the right
    BattleEvents::Ins().hit({.vehicle = hud.arena.GetVehicle(1), .hitter = hud.arena.GetVehicle(2), .change = -500});
    kill(3, 4);
    kill(6, 5);
    kill(1, 2);
    ArenaRoster::Ins().GetGameScroe(1).KillCount = 2;
    ArenaRoster::Ins().GetGameScroe(0).KillCount = 1;
    hud.Step(0.5);
  };
  fight();
  EXPECT_EQ(hud.Text("HitItem1/Killer") + hud.Text("HitItem1/Victim"), "Player 3Player 4");
  EXPECT_EQ(hud.Text("HitBadge"), "Destroyed Player 2");
  EXPECT_EQ(hud.Text("TeamKill"), "2");
  EXPECT_EQ(hud.Text("EnemyKill"), "1");
  EXPECT_TRUE(hud.Shown("HitActorDirection/Image"));
  EXPECT_NEAR(DirectionArrow::Direction({50, 0, 0}), 90, 1);
  hud.Look("fight", fight);
  hud.Step(6);
  EXPECT_FALSE(hud.Shown("HitItem1") || hud.Shown("HitActorDirection/Image"));
  EXPECT_EQ(hud.Problems(), "");
}
