/*
 * Raises battle events by hand and checks what the display makes of them: the list of kills, the
 * direction of hits, badges, banners, the result and the record of the battle. Events go through
 * the BattleEvents singleton, and the rig is then stepped so that panels can react and old entries
 * can run out. Scores, the watched vehicle and the record live in the singletons ArenaRoster,
 * ArenaWatch and BattleRecord, which the tests fill directly. Several scenes are lambdas because
 * the test runs them itself and also passes them to Look.
 */
#include "battle/arena/ArenaRoster.h"
#include "battle/hud/ArenaWatch.h"
#include "battle/hud/combat/BattleStatLooks.h"
#include "battle/results/info/ArenaBattleInfoUI.h"
#include "battle/results/info/BattleRecord.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/SideColors.h"
#include "engine/ui/label.h"
#include "engine/ui/markup.h"
#include "engine/ui/scroll/scroll_view.h"
#include "resources/looks/Ink.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/HudRig.h"

#include <gtest/gtest.h>

TEST(HudFight, ShowsKillsScoresAndTheDirectionOfHits) {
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
    // The display doesn't count the deaths for the score but reads it from the roster, so the
    // numbers are written here. They match the kills above: vehicles 3 and 1 scored for camp 1,
    // vehicle 6 for camp 0.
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
  // The angle is in degrees, positive to the right. Without a second argument it is seen from the
  // player's vehicle; from x = 100 the same point is on the left, hence -90.
  EXPECT_NEAR(VehicleLocalPlayer::DirectionOf({50, 0, 0}), 90, 1);
  EXPECT_NEAR(VehicleLocalPlayer::DirectionOf({50, 0, 0}, engine::Vec3{100, 0, 0}), -90, 1) << "seen from there";
  hud.Look("fight", fight);
  // Long enough for the row and the arrow to go, so the next hit must bring the arrow back by
  // itself.
  hud.Step(6);
  EXPECT_FALSE(hud.Shown("HitItem1") || hud.Shown("HitActorDirection/Image"));
  // Here the change is positive, unlike the -500 above, and the slot is -2 as an unsigned number.
  // The arrow must not depend on lost hit points alone.
  BattleEvents::Ins().hit({.vehicle = hud.arena.GetVehicle(1),
                           .hitter = hud.arena.GetVehicle(2),
                           .change = 300,
                           .record = {.slotID = std::uint32_t(-2)}});
  hud.Step(0.5);
  EXPECT_TRUE(hud.Shown("HitActorDirection/Image")) << "a shield took the hit";
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudFight, TheKillListShowsTheOldestThreeAndEachPairOnce) {
  HudRig hud;
  hud.Begin();
  const auto kill = [&](int victim) {
    BattleEvents::Ins().died({.vehicle = hud.arena.GetVehicle(victim), .killer = hud.arena.GetVehicle(1)});
  };
  // The death of vehicle 2 is reported twice but takes only one row. That is why the third row is
  // still hidden after three events.
  for (const int victim : {2, 2, 3}) kill(victim);
  hud.Step(2);
  const auto size = [&](const char* row) { return hud.Find(row)->LocalScale().x; };
  EXPECT_FLOAT_EQ(size("HitItem1"), 1);
  EXPECT_FALSE(hud.Shown("HitItem3"));
  // The first two rows are still shown, so there is room for one more: victim 4 gets the third row
  // and victim 5 has to wait.
  for (const int victim : {4, 5}) kill(victim);
  hud.Step(1);
  EXPECT_EQ(hud.Text("HitItem3/Victim"), "Player 4");
  // Now 5.05 s have passed since the first deaths. Victim 4 moves up from the third row to the
  // first, and victim 5 appears in the second, where its animation has just begun and its scale is
  // above 1.
  hud.Step(2.05);  // the first two are over
  EXPECT_EQ(hud.Text("HitItem1/Victim"), "Player 4");
  EXPECT_EQ(hud.Text("HitItem2/Victim"), "Player 5");
  EXPECT_GT(size("HitItem2"), 1) << "a new line is animated";
}

TEST(HudFight, MissionsTellWhichEnemyWasDestroyed) {
  HudRig hud(EBattleMode::EBattleModePVEDefendAthena);
  hud.Begin();
  BattleEvents::Ins().died({.vehicle = hud.arena.GetVehicle(2), .killer = hud.arena.GetVehicle(3)});
  hud.Step(0.5);
  EXPECT_EQ(hud.Text("HitItem1/Killer"), "Player 3");
  // In a mission, the victim is called by the name of its vehicle in the table, while the killer
  // keeps the player's name.
  EXPECT_EQ(hud.Text("HitItem1/Victim"), LParsed(hud.Vehicle(2).Data().StdVehicle()->name));
}

TEST(HudFight, RacesAndTheTowerDontListWhoDestroyedWhom) {
  for (const auto mode : {EBattleMode::EBattleModeRacingRazi, EBattleMode::EBattleModeClimbingTower}) {
    HudRig hud(mode, 3);
    hud.Begin(0, 200);
    BattleEvents::Ins().died({.vehicle = hud.arena.GetVehicle(2), .killer = hud.arena.GetVehicle(1)});
    hud.Step(0.5);
    EXPECT_FALSE(hud.Shown("HitItem1")) << int(mode);
    EXPECT_TRUE(hud.Shown("HitBadge")) << "but players see what they have destroyed";
  }
}

TEST(HudFight, ShowsTheEffectOfTheOwnShots) {
  HudRig hud;
  const auto stats = [](std::vector<PROTO_ARENA_LOGIC::TStat> all) { BattleEvents::Ins().stats(all); };
  // The values of these stats are running totals. The 4 from before Begin is the starting point,
  // so the later 6 means two new hits and the badge says ×2, not ×6.
  stats({{.statID = 19, .value = 4}});  // before a reconnection
  hud.Begin();
  const auto shoot = [&] {
    for (int i = 0; i < 2; ++i)
      BattleEvents::Ins().hit({.vehicle = hud.arena.GetVehicle(2), .hitter = hud.arena.GetVehicle(1), .change = -320});
    stats({{.statID = 19, .value = 6}, {.statID = 45, .value = 1}, {.statID = 57, .value = 900}});
    hud.Step(0.3);
  };
  shoot();
  // Two hits of 320 make 640. Three stats have changed, but only two badges appear, so a change of
  // a stat doesn't always bring one.
  EXPECT_EQ(hud.Text("DamageSum"), "640");
  EXPECT_EQ(hud.Text("DamegeInfo1/Desc") + hud.Text("DamegeInfo1/HitDesc"), "Gun hit×2");
  EXPECT_EQ(hud.Text("DamegeInfo2/Desc"), "Pierced");
  EXPECT_FALSE(hud.Shown("DamegeInfo3"));
  hud.Step(3);
  EXPECT_FALSE(hud.Shown("DamegeInfo1"));
  hud.Look("badges", shoot);
  EXPECT_EQ(hud.Problems(), "");
}

// Up to four stand side by side, over the field.
TEST(HudFight, BadgesAreShortInEveryLanguage) {
  constexpr float kWidest = 122;  // units
  HudRig hud;
  hud.Begin();
  const PROTO_ARENA_LOGIC::TStat hit[] = {{.statID = 19, .value = 1}};
  BattleEvents::Ins().stats(hit);
  hud.Step(0.1);
  // One label of a real badge measures all texts, so they get its font and size. With one line
  // allowed, the natural width is that of the whole text, without a break.
  const Ref<engine::Label> label = hud.Find("DamegeInfo1/Desc")->Get<engine::Label>();
  label->maxLines = 1;
  using enum SystemLanguage;
  for (const auto language : {English, ChineseSimplified, Russian, Spanish, Vietnamese, Indonesian, Thai}) {
    hud.Speak(language);
    for (const BattleStatLook& look : BattleStatLook::All()) {
      if (!look.HasBadge()) continue;
      label->SetText(L(look.text));
      // If a translation is missing, the label shows the key itself, which is how the gap is
      // noticed.
      EXPECT_NE(label->Text(), look.text) << "has no text";
      EXPECT_LT(label->NaturalSize().x, kWidest) << StringMessageLoc::LanguageName(language) << ": " << label->Text();
    }
  }
  hud.Speak(English);
}

TEST(HudFight, TheFirstDeedOfABattleHasABadge) {
  HudRig hud;
  hud.Begin();
  const PROTO_ARENA_LOGIC::TStat spotted[] = {{.statID = 46, .value = 1}};
  BattleEvents::Ins().stats(spotted);
  hud.Step(0.1);
  EXPECT_TRUE(hud.Shown("DamegeInfo1"));
  // The next stat belongs to the player, but the display now follows vehicle 3. The old badge has
  // to go and the new one must not appear.
  ArenaWatch::Watch(hud.arena.GetVehicle(3));
  const PROTO_ARENA_LOGIC::TStat mine[] = {{.statID = 29, .value = 1}};
  BattleEvents::Ins().stats(mine);
  hud.Step(0.1);
  EXPECT_FALSE(hud.Shown("DamegeInfo1")) << "it would seem to be the teammate's";
}

namespace {
// Raises the event for a battle report with the message packed as a MessageObject. Camp 1 is the
// side of vehicle 1, so the same report is a victory for that vehicle and a defeat for vehicle 2.
// Reason 1 gives the text about having destroyed more of them.
void ReportVictoryOf(std::uint32_t camp) {
  PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT report;
  report.winnerCamp = camp;
  report.winReason = 1;
  MessageObject message;
  message.Obj = std::make_shared<PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT>(report);
  BattleEvents::Ins().reported(message);
}
}  // namespace

// When the battle ends, the display is hidden, but the result stays.
TEST(HudFight, ShowsTheResultAndItsReason) {
  HudRig hud;
  hud.Begin();
  const auto end = [&] {
    ReportVictoryOf(1);
    GameArenaManager::ShowArenaCanvas(false);
    hud.Step(0.5);
  };
  end();
  EXPECT_EQ(hud.Text("BattleResult"), "Victory");
  EXPECT_EQ(hud.Text("BattleWinReasonLabel"), "We destroyed more of them.");
  EXPECT_FALSE(hud.Shown("VehicleName"));
  // The first run of the scene has hidden the canvas. It must be shown again before Look plays the
  // scene a second time.
  GameArenaManager::ShowArenaCanvas(true);
  hud.Look("victory", end);
}

TEST(HudFight, SpectatorsSeeTheResultOfTheSideThatTheyWatch) {
  HudRig hud(EBattleMode::EBattleModeNormal, 12, true);
  hud.Begin();
  ArenaWatch::Watch(hud.arena.GetVehicle(2));
  hud.Step(0.1);
  ReportVictoryOf(1);  // of the others
  const auto result = hud.Find("BattleResult")->Get<engine::Label>();
  EXPECT_NE(result->Text().find("has won"), std::string::npos);
  // Vehicle 2 belongs to camp 0, so the winner is the enemy from its point of view. Only the red
  // part of the colour is compared, which is enough to tell the sides apart.
  EXPECT_EQ(result->color.r, kEnemyColor.r);
}

TEST(HudFight, ASpecialKillHasABanner) {
  HudRig hud;
  hud.Begin();
  const auto kill = [&](int effect) {
    BattleEvents::Ins().streak(
        {.vehicle = hud.arena.GetVehicle(1), .target = hud.arena.GetVehicle(2), .effect = effect});
    hud.Step(0.4);
  };
  // Not every streak event has a banner: effect 1 shows nothing, effect 3 shows "Double kill" with
  // the name of the target. After 2.4 s the banner has gone.
  kill(1);
  EXPECT_FALSE(hud.Shown("KillCount"));
  kill(3);
  EXPECT_EQ(hud.Text("KillCount") + " " + hud.Text("KillB"), "Double kill Player 2");
  hud.Step(2);
  EXPECT_FALSE(hud.Shown("KillCount"));
  // The banner replaces the text of a plain kill.
  BattleEvents::Ins().died({.vehicle = hud.arena.GetVehicle(2), .killer = hud.arena.GetVehicle(1)});
  hud.Step(0.1);
  EXPECT_NE(hud.Text("HitBadge"), "");
  kill(3);
  EXPECT_EQ(hud.Text("HitBadge"), "");
  hud.Look("killbanner", [&] { kill(4); });
  EXPECT_EQ(hud.Problems(), "");
}

// They don't see the usual banners.
TEST(HudFight, SpectatorsReadWhomTheWatchedPlayerDestroys) {
  HudRig hud(EBattleMode::EBattleModeNormal, 12, true);
  hud.Begin();
  const Ref<VehicleBase> watched = hud.arena.GetVehicle(1), victim = hud.arena.GetVehicle(2);
  BattleEvents::Ins().died({.vehicle = victim, .killer = watched});
  // The streak arrives together with the death, but for a spectator it must not remove the plain
  // text, as it does for the player in the test above.
  BattleEvents::Ins().streak({.vehicle = watched, .target = victim, .effect = 2});
  hud.Step(0.1);
  EXPECT_EQ(hud.Text("HitBadge"), "Destroyed Player 2");
  ArenaWatch::Watch(hud.arena.GetVehicle(3));
  hud.Step(0.1);
  EXPECT_EQ(hud.Text("HitBadge"), "");
}

// In a custom room they can watch one side after the other.
TEST(HudFight, SpectatorsFindWhomTheyWatchOnMyTeam) {
  HudRig hud(EBattleMode::EBattleModeNormal, 12, true);
  hud.Begin();
  BattleRecord::Ins().Begin("7");
  std::vector<PROTO_ARENA_LOADING::TArenaPlayer> players;
  for (std::uint32_t i = 1; i <= 2; ++i)
    players.push_back({.roleIndex = i, .rolename = Format("Player {0}", i), .index = i, .camp = i % 2});
  ArenaRoster::Ins().Fill(players, 0);
  BattleEvents::Ins().died({.vehicle = hud.arena.GetVehicle(2), .killer = hud.arena.GetVehicle(1)});
  for (const int watched : {1, 2}) {
    ArenaWatch::Watch(hud.arena.GetVehicle(watched));
    const std::string name = Format("Player {0}", watched);
    // Player 1 is in camp 1 and player 2 in camp 0. Whoever is watched comes first in the list of
    // the own side, and the one recorded death is written anew with that name in the colour for
    // the own side. So the record must keep who took part, not a finished text.
    EXPECT_EQ(PlayerCamps::Of(ArenaRoster::Ins().ArenaLoadingPlayers).own.at(0).name, name);
    EXPECT_NE(BattleRecord::Ins().Lines().at(0).find(engine::InColor(name, UICommonUtil::Ink("own"))),
              std::string::npos);
  }
}

TEST(HudFight, TheRecordOfTheBattleCanBeScrolled) {
  HudRig hud;
  hud.Begin();
  BattleRecord::Ins().Begin("7");
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  const auto destroy = [&](int victim) {
    BattleEvents::Ins().died({.vehicle = hud.arena.GetVehicle(victim), .killer = hud.arena.GetVehicle(1)});
  };
  ArenaRoster::Ins().Fill({{.roleIndex = 1, .rolename = "Ann", .index = 1}}, 1);
  destroy(2);
  UISubsystem::PushUIPlugin<ArenaBattleInfoUI>();
  hud.Step(0.3);
  UISubsystem::PopUIPlugin();
  hud.Step(0.3);
  // These deaths happen while the screen with the record is closed, and must be recorded all the
  // same.
  for (int victim = 3; victim <= 10; ++victim) destroy(victim);
  // Beginning the same battle "7" again keeps its lines, while "8" further below empties the
  // record.
  BattleRecord::Ins().Begin("7");  // the player reconnects
  UISubsystem::PushUIPlugin<ArenaBattleInfoUI>();
  hud.Step(0.3);
  const auto view = hud.Find("RecordView")->Get<engine::ScrollView>();
  // Victims 2 to 10 make nine lines of 26 units. Six fit into the view, 156 units, so the other
  // three, 78 units, are left to scroll.
  EXPECT_EQ(view->View()->size.y, 6 * 26);
  EXPECT_EQ(view->LargestOffset().y, 3 * 26);
  EXPECT_NE(hud.Text("RecordLabel").find("Player 10"), std::string::npos) << "the latest first";

  std::vector<PROTO_ARENA_LOADING::TArenaPlayer> room;  // the largest has twelve on each side
  for (std::uint32_t i = 1; i <= 24; ++i)
    room.push_back({.roleIndex = i, .rolename = Format("Player {0}", i), .index = i, .camp = i % 2});
  ArenaRoster::Ins().Fill(room, 1);
  BattleEvents::Ins().roster();
  hud.Step(0.3);
  // With twelve players on each side, the lists above the record are at their longest. Screen
  // coordinates grow upwards, so the view's lower edge has to stay above 0.
  EXPECT_GT(engine::ToScreen(view->View()->Node(), {0, -view->View()->size.y / 2}).y, 0) << "it ends on the screen";
  hud.Look("record", [&] { UISubsystem::PushUIPlugin<ArenaBattleInfoUI>(); });
  BattleRecord::Ins().Begin("8");
  EXPECT_TRUE(BattleRecord::Ins().Lines().empty());
  BattleEvents::Ins().streak({.vehicle = hud.arena.GetVehicle(1), .effect = 2});
  EXPECT_EQ(BattleRecord::Ins().Lines().size(), 1u) << "it may come before the death";
}
