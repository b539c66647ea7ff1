/*
 * Checks what the HUD tells the player about hits, death, kills, latency, skills, missiles and
 * flashes. Each test changes the state of the battle directly, through a vehicle, the roster or a
 * battle event, lets time pass with hud.Step() and then reads the widgets by name. The roster, the
 * events and the ping counter are singletons outside the rig, so a test fills in what it relies
 * on.
 */
#include "battle/arena/ArenaRoster.h"
#include "battle/hud/status/ArenaDeadStatistics.h"
#include "battle/hud/status/CountersUI.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "io/input/BattleCover.h"
#include "tables/rows_science.h"
#include "tests/rig/HudRig.h"
#include "tests/rig/ScreenChecks.h"

#include <gtest/gtest.h>

// The player is hit, destroyed, waits and respawns.
TEST(HudStatus, ShowsWhoDestroyedThePlayerAndWhenTheyRespawn) {
  HudRig hud;
  hud.Begin();
  VehicleBase& own = hud.Vehicle(1);
  EXPECT_EQ(hud.Text("VehicleHp"), "10000");
  own.SetHp(4000);
  // With no respawns left there is no ReliveButton, as checked below; it is set to 1 before the
  // button's place is measured.
  own.ReliveRemainCount = 0;
  hud.Step(2);
  EXPECT_EQ(hud.Text("VehicleHp"), "4000");

  // Totals since the start of the battle, not amounts per hit: 33 ends up in DamageText and 57 in
  // DamageInfo.
  const PROTO_ARENA_LOGIC::TStat stats[] = {{.statID = 33, .value = 6000}, {.statID = 57, .value = 10000}};
  const auto die = [&] {
    BattleEvents::Ins().stats(stats);
    own.SetHp(0);
    own.ReliveTime = 8;
    own.OnDie(0, false, 0);
    PROTO_ARENA_LOGIC::TSM_DIE record;
    record.AssistId = {4, 6};
    BattleEvents::Ins().died({.vehicle = &own, .killer = hud.arena.GetVehicle(2), .record = record});
  };
  LoadingPlayerInfo killer;
  killer.Player.roleIndex = 2;
  // The three counts differ, so the joined text "724" also shows that none has landed in another's
  // place.
  killer.KillCount = 7;
  killer.DeathCount = 2;
  killer.SupportCount = 4;
  ArenaRoster::Ins().ArenaLoadingPlayers = {killer};
  die();
  hud.Step(0.2);
  EXPECT_EQ(hud.Text("ReliveTime"), "Respawn in 8 s");
  EXPECT_FALSE(hud.Shown("KillerNameText"));  // the wreck is shown first
  EXPECT_TRUE(BattleCover::Any()) << "there are buttons now: the player needs the cursor";
  EXPECT_FALSE(hud.Shown("ReliveButton"));
  hud.Step(2);
  EXPECT_EQ(hud.Text("KillerNameText"), "Player 2");
  EXPECT_EQ(hud.Text("Killcount") + hud.Text("Deathcount") + hud.Text("Supportcount"), "724");
  EXPECT_EQ(hud.Text("AssistText"), "With help from Player 4, Player 6");
  EXPECT_FALSE(hud.Shown("DamageList"));
  hud.Click("ShowHideDetail");
  hud.Step(0.1);
  EXPECT_TRUE(hud.Shown("DamageList"));
  EXPECT_EQ(hud.Text("DamageText"), "6000");
  EXPECT_EQ(hud.Text("DamageInfo"), "Damage taken, including armour: 10000");
  // The second time, only what has happened since is counted. Some of it has no kind of its own.
  own.OnRelive();
  own.SetHp(10000);
  hud.Step(0.2);
  // die() first repeats the old totals, then these arrive. The panel shows the growth since the
  // first death: 13000 - 10000 = 3000 and 8000 - 6000 = 2000.
  const PROTO_ARENA_LOGIC::TStat later[] = {{.statID = 33, .value = 8000}, {.statID = 57, .value = 13000}};
  die();
  BattleEvents::Ins().stats(later);
  hud.Step(2.2);
  EXPECT_EQ(hud.Text("DamageInfo"), "Damage taken, including armour: 3000");
  EXPECT_EQ(hud.Text("DamageText"), "2000");
  // Lives outside the lambda, so that each run reports a higher total than the last: 1, then 2. A
  // repeated total would be no new hit.
  std::uint32_t hits = 0;
  own.ReliveRemainCount = 1;
  hud.Look("death", [&] {
    die();
    hud.Step(2);
    const PROTO_ARENA_LOGIC::TStat mine[] = {{.statID = 19, .value = ++hits}};  // goes off under somebody meanwhile
    BattleEvents::Ins().stats(mine);
    hud.Step(0.3);
    const auto area = [&](const char* name) { return ScreenChecks::OnScreen(*hud.Find(name)->Get<engine::Widget>()); };
    const engine::Rect badge = area("DamegeInfo1"), button = area("ReliveButton");
    // The badge must start more than 4 beyond the button's end: with a button at 100 and 50 high,
    // past 154.
    EXPECT_GT(badge.y, button.y + button.height + 4);
  });

  own.OnRelive();
  own.SetHp(10000);
  hud.Step(0.2);
  EXPECT_FALSE(hud.Shown("ReliveInfo") || hud.Shown("KillerNameText") || BattleCover::Any());
  EXPECT_EQ(hud.Problems(), "");
}

// The large map would cover the button to respawn.
TEST(HudStatus, TheLargeMapClosesWhenThePlayerIsDestroyed) {
  HudRig hud;
  hud.Begin();
  hud.Play("key m tap");
  EXPECT_TRUE(hud.Shown("CloseMap"));
  hud.Vehicle(1).SetHp(0);
  hud.Vehicle(1).OnDie(0, false, 0);
  hud.Step(0.2);
  EXPECT_TRUE(hud.Shown("ReliveTime") && !hud.Shown("CloseMap"));
  // The map may still be opened by hand while waiting, but then the respawn panel gives way to it.
  hud.Play("key m tap");
  EXPECT_TRUE(hud.Shown("CloseMap") && !hud.Shown("ReliveTime"));
  EXPECT_EQ(hud.Problems(), "");
}

// A shell can still hit after its player has left the battle.
TEST(HudStatus, NamesAKillerWhoHasLeft) {
  HudRig hud;
  hud.Begin();
  LoadingPlayerInfo gone;
  gone.Player.roleIndex = 2;
  gone.Player.rolename = "Ann";
  ArenaRoster::Ins().ArenaLoadingPlayers = {gone};
  hud.arena.RemoveVehicle(2);
  VehicleBase& own = hud.Vehicle(1);
  // Killer 4 has a vehicle but no entry in the roster, killer 2 an entry but no vehicle. So
  // KillerID has to reach the name by either way.
  const auto die = [&](std::uint32_t by) {
    own.SetHp(0);
    own.OnDie(0, false, 0);
    PROTO_ARENA_LOGIC::TSM_DIE record;
    record.KillerID = by;
    BattleEvents::Ins().died({.vehicle = &own, .killer = hud.arena.GetVehicle(int(by)), .record = record});
    hud.Step(2.2);
  };
  die(4);
  EXPECT_EQ(hud.Text("KillerNameText"), "Player 4");
  own.OnRelive();
  own.SetHp(10000);
  hud.Step(0.2);
  die(2);
  EXPECT_EQ(hud.Text("KillerNameText"), "Ann");
}

TEST(HudStatus, ShowsKillsAndLatency) {
  HudRig hud;
  hud.Begin();
  const auto fill = [&] {
    LoadingPlayerInfo own;
    own.Player.roleIndex = 1;
    own.KillCount = 3;
    own.DeathCount = 1;
    ArenaRoster::Ins().ArenaLoadingPlayers = {own};
    // Answers to pings sent 40 and 80 ms ago, which average 60. The times are relative to now, so
    // fill can run again later.
    for (const float ago : {0.04f, 0.08f})
      PingPong::Ins().OnRevicePingpong(float(GameManager::RealtimeSinceStartup()) - ago);
    hud.Step(0.2);
  };
  fill();
  EXPECT_EQ(hud.Text("Op1") + hud.Text("Op2") + hud.Text("Op3"), "310");
  EXPECT_NEAR(PingPong::Ins().PingpongAvgValue, 60, 2);
  PingPong::Ins().SendPingPong();
  hud.Step(1.5);
  PingPong::Ins().SendPingPong();
  // The second send finds the first still unanswered after 1.5 s, and that alone lifts the average
  // from 60 to about 193.
  EXPECT_NEAR(PingPong::Ins().PingpongAvgValue, 193, 3) << "the server didn't answer";
  hud.Look("counters", fill);
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudStatus, CountsHitsTowardsASkillAndWarnsOfMissiles) {
  constexpr int kMissile = 1005;  // StdBullet
  HudRig hud;
  hud.Begin();
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  hud.Step(0.3);
  auto& counters = hud.Vehicle(1).SkillManager().SkillCountersDatas;
  for (const int skill : {65001, 65002}) counters.emplace_back(*GetMetaData<StdScience>(skill));
  hud.Step(0.1);
  EXPECT_FALSE(hud.Shown("CounterItem1") || hud.Shown("MissileInfo"));
  // Only the second counter has hits, yet it takes the first item: counters without hits leave no
  // gap. The other one then needs CounterItem2.
  counters[1].CurHitCount = 3;
  hud.Step(0.1);
  EXPECT_EQ(hud.Text("DisplayLabel"), counters[1].Name);
  EXPECT_FALSE(hud.Shown("CounterItem2"));
  counters[0].CurHitCount = 12;
  // Fires a new missile on each call, as an earlier one may have landed by the time the picture is
  // taken.
  const auto warn = [&] {
    if (const BulletRef missile = BulletManager::Spawn(kMissile))
      missile->Fire(
          {.Owner = &hud.Vehicle(2), .Target = &hud.Vehicle(1), .Start = {30, 0, 90}, .Dir = -engine::kForward});
    hud.Step(0.1);
  };
  warn();
  EXPECT_TRUE(hud.Shown("CounterItem2") && hud.Shown("MissileInfo"));
  hud.Look("weapons", warn);
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudStatus, AFlashLastsAsLongAsAnnouncedWheneverTheServerRemovesIt) {
  constexpr int kBuff = 1010, kFlash = 60007;  // StdScienceBuff, StdBattleEffect
  HudRig hud;
  hud.Begin();
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  hud.Step(0.3);
  const auto white = [&hud] { return hud.Shown("CanvasBattleFlashBomb/Flash"); };
  EXPECT_FALSE(white());
  // Nothing here removes the effect. The flash must still be seen after 2.5 s of its 3, and be
  // gone after 2.5 + 3.5 = 6 s.
  hud.Vehicle(1).EffectManager().ApplyEffect({.StdBufferID = kBuff, .StdEffectID = kFlash, .EffectTime = 3});
  hud.Step(2.5);
  EXPECT_TRUE(white());
  hud.Step(3.5);
  EXPECT_FALSE(white());
}

TEST(HudStatus, AFreeCameraHidesThePanelsOfAVehicle) {
  HudRig hud(EBattleMode::EBattleModeNormal, 12, true);
  hud.Begin();
  hud.Step(4);
  EXPECT_TRUE(hud.Shown("VehicleName"));
  // Leaving the vehicle must hide its panels, and FallowViewBtn below must bring them back.
  hud.Click("FreeViewBtn");
  hud.Step(0.5);
  EXPECT_FALSE(hud.Shown("VehicleName"));
  hud.Look("free_view", [&] { hud.Step(4); });
  hud.Step(4);
  hud.Click("FallowViewBtn");
  hud.Step(0.5);
  EXPECT_TRUE(hud.Shown("VehicleName"));
}
