/*
 * Checks two things the arena works out from frame to frame: the remaining time, and which
 * vehicles are marked as seen from the enemy's side.
 */
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "tests/battle/TestBattle.h"

#include <gtest/gtest.h>

TEST(GameArenaManager, ClockCountsTheTimeInWhichTheGameStoodStill) {
  TestBattle battle;
  battle.arena->OnArenaGameStart(0, 100, -1);
  battle.PlayOffline();
  // One single step of 10 has to take the clock from 100 to 90.
  battle.Step(10);
  battle.arena->UpdateVehicleManager();
  EXPECT_EQ(battle.arena->GetGameTime(), 90);
}

TEST(GameArenaManager, SpectatorsSeeWhatTheWatchedSideSees) {
  TestBattle battle;
  const Ref<VehicleBase> first = battle.arena->GetLocalVehicle(), second = battle.Vehicle(2);
  second->ArenaCamp = 1;
  battle.arena->UpdateVehicleManager();
  EXPECT_EQ(second->EnemyTeamViewFlag, 1);
  // Watching the second vehicle makes its camp the own side, so the two flags swap.
  VehicleLocalPlayer::LocalPlayer()->SwitchCameraTarget(second);
  battle.Step(1);
  battle.arena->UpdateVehicleManager();
  EXPECT_EQ(first->EnemyTeamViewFlag, 1);
  EXPECT_EQ(second->EnemyTeamViewFlag, 0);
}
