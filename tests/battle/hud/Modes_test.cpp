/*
 * Checks what the battle display shows in each game mode: flags, needed kills, melees, spectators,
 * missions, tower floors, waves with buffs, races and daily tasks. A test makes a HudRig for a
 * mode, writes the state into singletons such as ArenaRoster, ArenaFlags and SpecialBattle, steps
 * the rig and reads texts, sprites or the camera. Many scenes are lambdas that run both directly
 * and through Look, so they have to set up all that they need each time. With two teams, vehicles
 * with odd numbers are on the side of vehicle 1. The waits matter, as many panels change some
 * seconds after an event.
 */
#include "battle/arena/ArenaFlag.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/hud/ArenaWatch.h"
#include "battle/hud/KeyLegendUI.h"
#include "battle/hud/modes/AreanRacePveUI.h"
#include "battle/hud/modes/ArenaBattleGifDes.h"
#include "battle/hud/modes/BattleMeleeModeTopUI.h"
#include "battle/hud/modes/PVEInterminableBattleBufferSelectUILogic.h"
#include "battle/hud/modes/PVEInterminableBattleInfoUI.h"
#include "battle/hud/modes/SpecialPanels.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "battle/visual/SideColors.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/ui/touch.h"
#include "protocol/BATTLEPROP.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraFallow.h"
#include "scene/camera/CameraView.h"
#include "state/activities/challenge/TaskChallenges.h"
#include "tables/rows_activity.h"
#include "tables/rows_battle.h"
#include "tables/rows_science.h"
#include "tests/rig/HudRig.h"
#include "tests/rig/ScreenChecks.h"

#include <gtest/gtest.h>

using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr std::uint32_t kOwn = 1, kEnemy = 0, kNobody = 0xffffffff;  // camps; the rig's player is in camp 1

// Replaces all flags by new ones that need this many points to be captured. The old ones are
// cleared first, because a scene may place its flags more than once. A flag's place in the list is
// the circleIndex by which updates find it.
void PlaceFlags(std::uint32_t points, std::initializer_list<engine::Vec3> places) {
  std::vector<TCircle> circles;
  for (const engine::Vec3 at : places) {
    TCircle& circle = circles.emplace_back();
    circle.pos.Make() = {.x = at.x, .y = at.y, .z = at.z};
    circle.r = 18;
    circle.needPoint = points;
  }
  ArenaFlags::Ins().all.clear();
  ArenaFlags::Ins().Make(circles);
}

float Share(const HudRig& hud, const char* sprite) { return hud.Find(sprite)->Get<engine::Sprite>()->fillAmount; }

}  // namespace

TEST(HudModes, ShowsWhichSideCapturesTheCentreFlag) {
  HudRig hud(EBattleMode::EBattleModeCenterFlag);
  hud.Begin();
  const auto capture = [&] {
    PlaceFlags(100, {{0, 0, 40}});
    // The enemy has 35 of the 100 points while nobody owns the flag yet. That gives 35%, a line
    // filled to 0.35 on the enemy's side and an empty one on the other.
    ArenaFlags::Ins().Update(
        {.circleIndex = 0, .currentCamp = kEnemy, .currentPoint = 35, .paused = false, .occupyCamp = kNobody});
    hud.Step(1);
  };
  capture();
  EXPECT_EQ(hud.Text("Prograss"), "35%");
  EXPECT_NEAR(Share(hud, "EnemyLine"), 0.35f, 0.01f);
  EXPECT_EQ(Share(hud, "TeamLine"), 0);
  hud.Look("centerflag", capture);
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudModes, ShowsTheOwnersAndBonusesOfFlags) {
  HudRig hud(EBattleMode::EBattleModeMultiFlag);
  hud.Begin();
  const auto hold = [&] {
    PlaceFlags(40, {{0, 0, 60}, {-40, 0, 90}, {50, 0, 80}});
    // The three flags cover different cases: the first is the player's and at rest, the second is
    // the enemy's while the player's side has 10 of 40 points, and the third is the enemy's and at
    // rest.
    ArenaFlags::Ins().Update(
        {.circleIndex = 0, .currentCamp = kNobody, .currentPoint = 0, .paused = false, .occupyCamp = kOwn});
    ArenaFlags::Ins().Update(
        {.circleIndex = 1, .currentCamp = kOwn, .currentPoint = 10, .paused = false, .occupyCamp = kEnemy});
    ArenaFlags::Ins().Update(
        {.circleIndex = 2, .currentCamp = kNobody, .currentPoint = 0, .paused = false, .occupyCamp = kEnemy});
    ArenaRoster& roster = ArenaRoster::Ins();
    roster.WinScroe = 300;
    roster.GetGameScroe(kOwn).Scroe = 150;
    roster.GetGameScroe(kEnemy).Scroe = 60;
    hud.Step(1);
  };
  hold();
  EXPECT_EQ(hud.Text("TeamKill") + ":" + hud.Text("EnemyKill"), "150:60");
  // The line shows the score as a share of the one that wins: 150 of 300 is 0.5.
  EXPECT_NEAR(Share(hud, "TeamLine"), 0.5f, 0.01f);
  // On the map, the second flag is still the enemy's while the player's side captures it.
  std::vector<Ref<engine::Node>> flags;
  // Only active objects are collected, so hidden ones don't disturb the count. The check for three
  // also protects the access to flags[1] below, which has to be the flag with circleIndex 1.
  engine::FindAllBelow(*hud.Find("MapFlags"), "MapFlag", flags, engine::Include::Active);
  ASSERT_EQ(flags.size(), 3u);
  const auto onMap = [&](const char* part) {
    return engine::FindBelow(*flags[1], part)->Get<engine::Sprite>()->color.r;
  };
  // The disc has the owner's colour and the progress on it that of the side that captures, so both
  // sides can be seen at once.
  EXPECT_EQ(onMap("f_Radius"), kEnemyColor.r);
  EXPECT_EQ(onMap("f_Radius_p"), kFriendColor.r);
  // So do the rims of its signs, at the top of the screen and in the scene.
  for (const char* panel : {"FlagGrid", "CanvasFlags"}) {
    std::vector<Ref<engine::Node>> rims;
    engine::FindAllBelow(*hud.Find(panel), "Ground", rims, engine::Include::Active);
    ASSERT_EQ(rims.size(), 3u) << panel;
    EXPECT_EQ(rims[1]->Get<engine::Sprite>()->color.r, kEnemyColor.r) << panel;
  }
  hud.Look("flags", hold);
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudModes, FlagsBesideTheMinimapKeepTheirNumber) {
  HudRig hud(EBattleMode::EBattleModeMultiFlag);
  hud.Begin();
  PlaceFlags(40, {{-27, -20, 60}});
  hud.Step(0.5);
  EXPECT_FALSE(hud.Shown("CanvasFlags/Distance")) << "it would cover the minimap's texts";
  EXPECT_TRUE(hud.Shown("CanvasFlags/FlagName"));
}

TEST(HudModes, CountsTheKillsThatAreNeeded) {
  HudRig hud(EBattleMode::EBattleModeKillCount);
  hud.Begin();
  const auto fight = [&] {
    ArenaRoster& roster = ArenaRoster::Ins();
    roster.WinScroe = 10;
    roster.GetGameScroe(kOwn).KillCount = 4;
    roster.GetGameScroe(kEnemy).KillCount = 6;
    hud.Step(0.5);
  };
  fight();
  std::vector<Ref<engine::Sprite>> cells;
  hud.Find("BattleModeKillCount")->Collect(cells);
  // The panel has no number to read, so the test counts the sprites in each side's colour. With 10
  // kills needed, each kill has a cell: 4 and 6.
  const auto filled = [&](engine::Color side) {
    return std::ranges::count(cells, side, [](const auto& cell) { return cell->color; });
  };
  EXPECT_EQ(filled(kFriendColor), 4);
  EXPECT_EQ(filled(kEnemyColor), 6);
  hud.Look("kills", fight);
  EXPECT_EQ(hud.Problems(), "");

  ArenaRoster::Ins().WinScroe = 100;  // more than there is room for
  hud.Step(0.5);
  cells.clear();
  hud.Find("BattleModeKillCount")->Collect(cells);
  // With 100 kills needed, one cell stands for several kills. The same 4 and 6 kills now colour
  // one and two cells, so a side with few kills still shows something.
  EXPECT_EQ(filled(kFriendColor), 1);
  EXPECT_EQ(filled(kEnemyColor), 2);
  ArenaRoster::Ins().WinScroe = 0;  // only the time ends the battle
  hud.Step(0.5);
  EXPECT_FALSE(hud.Shown("BattleModeKillCount"));
}

TEST(HudModes, TheVehiclesOfFullRoomsFitBesideTheScore) {
  HudRig hud(EBattleMode::EBattleModeNormal, 24);
  hud.Begin();
  for (const char* side : {"TeamBG", "EnemyBG"}) {
    const Ref<engine::Node> panel = hud.Find(side);
    const engine::Rect room = ScreenChecks::OnScreen(*panel->Get<engine::Widget>());
    std::vector<Ref<engine::Sprite>> icons;
    panel->Collect(icons);
    // Collect also returns the panel's own background, which is as large as the room and is no
    // vehicle.
    std::erase_if(icons, [&](const auto& icon) { return &icon->Node() == panel.get(); });
    // 24 vehicles are twelve on each side. The panel has two lines, and the hidden sample of each
    // is collected too, which makes 14.
    EXPECT_EQ(icons.size(), 12u + 2);  // both lines have a hidden sample
    for (const auto& icon : icons) {
      const engine::Rect area = ScreenChecks::OnScreen(*icon);
      EXPECT_GE(area.x, room.x);
      EXPECT_LE(area.x + area.width, room.x + room.width);
    }
  }
}

TEST(HudModes, PlacesBehindTheUsualOnesAreNumbers) {
  HudRig hud(EBattleMode::EBattleModeNormalScuffle);
  EXPECT_EQ(MeleePlaceText(3), "3rd");
  EXPECT_EQ(MeleePlaceText(13), "13");
}

TEST(HudModes, ExplainsNewRules) {
  HudRig hud(EBattleMode::EBattleModeCenterFlag);
  ArenaMatch::Ins().MatchMode = EMatchMode::EMatchModeNormal;
  ArenaMatch::Ins().IsShowBattleGifDes = true;
  // The countdown of 9 s leaves time for the rules. They are not there at once, appear within 1.2
  // s, hide the usual display and have gone after 8.2 s, before the battle begins.
  hud.Begin(9);
  EXPECT_FALSE(hud.Shown("WinDesc"));
  hud.Step(1.2);
  EXPECT_EQ(hud.Text("CanvasBattleGif/Name"), "Centre flag");
  EXPECT_TRUE(hud.Shown("ModeCenterFlag") && !hud.Shown("ModeNormal"));
  EXPECT_FALSE(hud.Shown("VehicleName"));
  hud.Step(7);
  EXPECT_FALSE(hud.Shown("WinDesc"));
  EXPECT_TRUE(hud.Shown("VehicleName"));
  for (const auto mode :
       {EBattleMode::EBattleModeCenterFlag, EBattleMode::EBattleModeMultiFlag, EBattleMode::EBattleModeKillCount}) {
    // The mode is changed by hand before each picture, and the panel that is pushed afterwards
    // shows the rules of that mode.
    ArenaMatch::Ins().BattleMode = mode;
    hud.Look("intro" + std::to_string(int(mode)), [] { UISubsystem::PushUIPlugin<ArenaBattleGifDes>(); });
  }
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudModes, DestroyedPlayersWatchTheirTeammates) {
  HudRig hud(EBattleMode::EBattleModeMultiFlag);
  hud.Begin();
  hud.Step(4);
  EXPECT_TRUE(hud.Shown("KeyLegend/Aim"));
  hud.Vehicle(1).SetHp(0);
  // Both steps are needed for a destroyed vehicle: the hit points are set to 0 and OnDie reports
  // the death. Player 5 dies as well, so that there is someone to skip.
  hud.Vehicle(1).OnDie(0, false, 0);
  hud.Vehicle(5).OnDie(0, false, 0);
  hud.Step(2);
  EXPECT_FALSE(hud.Shown("KeyLegend/Aim")) << "spectators can't drive";
  EXPECT_FALSE(hud.Shown("SpectatorsPlayer"));
  // 3.5 s after the death, the buttons for choosing a player are there, but the view stays on the
  // own wreck until a key is pressed. The choice goes 3, 7 and back to 3: only living teammates
  // count.
  hud.Step(1.5);
  EXPECT_TRUE(hud.Shown("NextVehicleButton"));
  EXPECT_FALSE(hud.Shown("Whom")) << "still the own wreck";
  hud.Play("key right tap");
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), "Player 3");
  hud.Play("key right tap");
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), "Player 7") << "player 5 is destroyed";
  hud.Click("PreVehicleButton");
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), "Player 3");
  hud.Click("Whom");
  EXPECT_EQ(hud.Text("ScrollView01/Player"), "Player 3") << "players who are alive come first; enemies are left out";
  EXPECT_FALSE(hud.Shown("ScrollView02"));
  // The list is open while player 3 dies. The first entry must change to player 7 without another
  // click.
  hud.Vehicle(3).OnDie(0, false, 0);
  hud.Step(0.1);
  EXPECT_EQ(hud.Text("ScrollView01/Player"), "Player 7") << "the open list follows the battle";
  hud.Look("watch", [&] {
    hud.Step(3.5);
    hud.Click("Whom");
  });
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudModes, DestroyedPlayersRespawnInCustomRooms) {
  HudRig hud(EBattleMode::EBattleModeMultiFlag);
  // This is the only difference from the test before, where the same wait of 3.5 s leads to
  // watching. Here it leads to the time until the respawn.
  ArenaMatch::Ins().MatchMode = EMatchMode::EMatchModeCustom;
  hud.Begin();
  hud.Step(4);
  hud.Vehicle(1).SetHp(0);
  hud.Vehicle(1).OnDie(0, false, 0);
  hud.Step(3.5);
  EXPECT_TRUE(hud.Shown("ReliveTime"));
  EXPECT_FALSE(hud.Shown("NextVehicleButton"));
}

// Players join late after a crash, or when they replace another player.
TEST(HudModes, LatePlayersDontGetTheRules) {
  HudRig hud(EBattleMode::EBattleModeCenterFlag);
  ArenaMatch::Ins().MatchMode = EMatchMode::EMatchModeNormal;
  ArenaMatch::Ins().IsShowBattleGifDes = true;
  // There is no countdown left, in contrast to the 9 s in ExplainsNewRules, so the rules would
  // cover a battle that is already running.
  hud.Begin(0);
  hud.Step(2);
  EXPECT_FALSE(hud.Shown("WinDesc"));
  EXPECT_TRUE(hud.Shown("VehicleName"));
}

TEST(HudModes, DestroyedPlayersWhoComeBackWatchATeammateAtOnce) {
  HudRig hud(EBattleMode::EBattleModeMultiFlag);
  // The vehicle is destroyed before the battle begins for this player, so there is no wreck to
  // look at. After 3.5 s the view is already with player 3; somebody who dies during the battle
  // stays with the wreck for more than 7 s.
  hud.Vehicle(1).SetHp(0);
  hud.Vehicle(1).OnDie(0, false, 0);
  hud.Begin();
  hud.Step(3.5);
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), "Player 3");
}

TEST(HudModes, SpectatorsWhoReconnectGoOnWatchingWhomTheyHaveChosen) {
  HudRig hud(EBattleMode::EBattleModeNormal, 12, true);
  hud.Begin();
  hud.Step(4);
  hud.Play("key right tap");
  const std::string chosen = hud.Text("SpectatorsPlayer");
  EXPECT_NE(chosen, "Player 1");
  // While the flag is off, the player doesn't count as a spectator for a second. The choice has to
  // survive that, or the view would go back to player 1.
  GlobalDatas::Datas().IsLookBattle = false;  // until the battle server says it again
  hud.Step(1);
  GlobalDatas::Datas().IsLookBattle = true;
  hud.Step(4);
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), chosen);
}

TEST(HudModes, TheCameraLeavesWrecks) {
  HudRig hud(EBattleMode::EBattleModeMultiFlag);
  hud.Begin();
  hud.Step(4);
  const auto die = [&](int id) {
    hud.Vehicle(id).SetHp(0);
    hud.Vehicle(id).OnDie(0, false, 0);
  };
  die(1);
  // The own wreck is kept for at least 7 s and left before 8.5 s. A teammate's wreck is left
  // sooner: it is still watched after 2 s but no longer after 3.5 s.
  hud.Step(7);
  EXPECT_FALSE(hud.Shown("Whom")) << "the own wreck is shown longer";
  hud.Step(1.5);
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), "Player 3");
  die(3);
  hud.Step(2);
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), "Player 3");
  hud.Step(1.5);
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), "Player 5");
}

TEST(HudModes, SpectatorsWaitForAPlayersRespawn) {
  HudRig hud(EBattleMode::EBattleModeNormal, 12, true);
  hud.Begin();
  hud.Vehicle(1).SetHp(0);
  // With a respawn ahead, the view stays at the wreck even after 12 s, longer than for any wreck
  // in the test above. When the time is set to 0, it moves on within 4 s.
  hud.Vehicle(1).ReliveTime = 20;
  hud.Vehicle(1).OnDie(0, false, 0);
  hud.Step(12);
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), "Player 1");
  hud.Vehicle(1).ReliveTime = 0;
  hud.Step(4);
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), "Player 3") << "they can't respawn any more";
}

TEST(HudModes, AFreeFlightGoesOnWhenTheWatchedPlayerIsDestroyed) {
  HudRig hud(EBattleMode::EBattleModeNormal, 12, true);
  hud.Begin();
  hud.Step(3);
  // In a free flight the camera isn't bound to the watched player, so the death must not change
  // who is watched. Going back to following starts the usual move to the next player.
  hud.Click("FreeViewBtn");
  hud.Vehicle(1).SetHp(0);
  hud.Vehicle(1).OnDie(0, false, 0);
  hud.Step(5);
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), "Player 1");
  hud.Click("FallowViewBtn");
  hud.Step(4);
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), "Player 3");
}

// Helicopters and artillery come when players have long known the keys of tanks.
TEST(HudModes, TheKeysOfANewKindOfVehicleAreListedAgain) {
  constexpr int kMallet = 110034, kMidge = 110037;
  HudRig hud;
  // After three battles the keys of a tank are taken as known, so the first check below expects an
  // empty list for vehicle 12001.
  KeyLegendUI::BattlesPlayed.Set(3);
  hud.Begin();
  // Replaces the player's vehicle by one of another kind. The old one is removed first because the
  // new one takes its number, and the screens are created again so that the legend is made for the
  // new vehicle.
  const auto drive = [&hud](int vehicle) {
    hud.arena.RemoveVehicle(1);
    hud.arena.CreateRemoteVehicle({.VType = ::EVehicleType::Vehicle_Razi,
                                   .ArenaCamp = 1,
                                   .VehicleID = 1,
                                   .StdVehicleID = vehicle,
                                   .LocalPlayer = true});
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<ArenaBattleUI>();
    hud.Step(1);
  };
  // Plays one battle with the vehicle and returns which special keys the legend lists: the text
  // for the scope, empty if there is none, and whether it has the one for sliding. The 26 s also
  // check that the list goes away by itself.
  const auto keysOf = [&](int vehicle) {
    drive(vehicle);
    const std::string scope = hud.Shown("KeyLegend/Scope") ? hud.Text("KeyLegend/Scope/Text") : "";
    const bool slides = hud.Shown("KeyLegend/Slide");
    hud.Step(26);
    EXPECT_FALSE(hud.Shown("KeyLegend/Aim")) << "long enough";
    return std::pair(scope, slides);
  };
  EXPECT_EQ(keysOf(12001), std::pair(std::string(), false));
  for (int battle = 0; battle < 4; ++battle) {
    SCOPED_TRACE(battle);
    // In battles 0 to 2 the keys are listed, in the fourth they are known. Each kind of vehicle is
    // counted by itself: the artillery below still gets its list, though the helicopter's has run
    // out.
    EXPECT_EQ(keysOf(kMidge), battle < 3 ? std::pair(std::string("Scope"), true) : std::pair(std::string(), false));
  }
  EXPECT_EQ(keysOf(kMallet), std::pair(std::string("View from above"), false));

  const auto night = engine::Node::New("night");
  for (const int vehicle : {kMidge, kMallet, 12001}) {
    // The tank comes last, so the first two pictures are taken without the night setter.
    if (vehicle == 12001) night->Add<NightfVisionSetter>();
    hud.Pictures("keys-" + std::to_string(vehicle), [&] {
      // Each picture counts as a battle, so all the counts are set back at the start of the scene.
      // Otherwise the list could be missing from later pictures.
      for (const auto& battles : {KeyLegendUI::InHelicopters, KeyLegendUI::WithArtillery, KeyLegendUI::AtNight})
        battles.Set(0);
      drive(vehicle);
    });
    EXPECT_TRUE(hud.Shown("KeyLegend/Aim"));
  }
}

TEST(HudModes, SpectatorsChooseTheirCamera) {
  HudRig hud(EBattleMode::EBattleModeNormal, 12, true);
  hud.Begin();
  hud.Step(3);
  EXPECT_FALSE(hud.Shown("KeyLegend/Aim"));
  hud.Click("TopViewBtn");
  EXPECT_TRUE(CameraView::Ins().bTopViewWatch);
  hud.Click("FallowViewBtn");
  EXPECT_FALSE(CameraView::Ins().bTopViewWatch);
  hud.Click("FreeViewBtn");
  // The key works from the free flight too: it must both turn on the view from above and end the
  // free flight.
  hud.Play("key v tap");
  EXPECT_TRUE(CameraView::Ins().bTopViewWatch && !CameraFallow::IsCameraFreeView());
  hud.Click("FallowViewBtn");
  EXPECT_FALSE(CameraView::Ins().bTopViewWatch);
  const auto list = [&] {
    hud.Step(3);
    hud.Click("Whom");
  };
  list();
  // A spectator's list has both sides, the second in ScrollView02. For destroyed players, who may
  // only watch their own side, that view is hidden.
  EXPECT_EQ(hud.Text("ScrollView02/Player"), "Player 2");
  hud.Click("ScrollView02/Player");
  EXPECT_EQ(hud.Text("SpectatorsPlayer"), "Player 2");
  hud.Look("guest", list);
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudModes, TheViewFromAboveDoesNotTurnWithAnotherPlayer) {
  HudRig hud(EBattleMode::EBattleModeNormal, 12, true);
  hud.Begin();
  hud.Step(3);
  hud.Click("TopViewBtn");
  hud.Vehicle(1).SetCameraFollowAngle(70);
  ArenaWatch::Watch(&hud.Vehicle(2));
  // The new vehicle takes over the angle of the old one. Otherwise the whole map would turn under
  // the spectator with each change.
  EXPECT_EQ(hud.Vehicle(2).GetCameraFollowAngle(), 70);
}

TEST(HudModes, SpectatorsWatchOneSideAfterTheOther) {
  HudRig hud(EBattleMode::EBattleModeNormal, 4, true);
  hud.Begin();
  hud.Step(4);
  std::string watched;
  for (int i = 0; i < 4; ++i) {
    hud.Play("key right tap");
    watched += hud.Text("SpectatorsPlayer") + ", ";
  }
  // Starting from player 1, the key first goes through that side, then through the other one, and
  // returns to the start after four steps. Going by number alone would change sides each time.
  EXPECT_EQ(watched, "Player 3, Player 2, Player 4, Player 1, ");
}

TEST(HudModes, SpectatorsSeeTheNumbersOfThePlayerTheyWatch) {
  HudRig hud(EBattleMode::EBattleModeNormal, 12, true);
  hud.Begin();
  ArenaRoster& roster = ArenaRoster::Ins();
  for (const int id : {1, 2}) {
    // Each player's kills equal the player's number, so the text in Op1 tells whose numbers are
    // shown.
    roster.ArenaLoadingPlayers.push_back({.KillCount = id});
    roster.ArenaLoadingPlayers.back().Player.roleIndex = std::uint32_t(id);
  }
  roster.GetGameScroe(kOwn).KillCount = 3;
  roster.GetGameScroe(kEnemy).KillCount = 5;
  const auto numbers = [&hud] {
    hud.Step(0.2);
    return hud.Text("Op1") + ", " + hud.Text("TeamKill") + ":" + hud.Text("EnemyKill");
  };
  EXPECT_EQ(numbers(), "1, 3:5");
  ArenaWatch::Watch(&hud.Vehicle(2));
  // Watching vehicle 2 changes both parts: its own 2 kills appear, and the score is turned round,
  // since camp 0 is now the side on the left.
  EXPECT_EQ(numbers(), "2, 5:3");
}

TEST(HudModes, SpectatorsOfAMeleeSeeThePlaceOfThePlayerTheyWatch) {
  HudRig hud(EBattleMode::EBattleModeNormalScuffle, 4, true);
  hud.Begin();
  // The order of the list gives the place, so player 2 with 20 points is first and player 1 with
  // 10 is second.
  for (const std::uint32_t id : {2, 1}) {  // the best first
    auto& player = ArenaRoster::Ins().ArenaLoadingPlayers.emplace_back();
    player.Player.roleIndex = id;
    player.MeleeScore = 10 * id;
  }
  // The roster was filled behind the display's back; this event makes it read the new scores.
  // Later, changing the watched player has to be enough.
  BattleEvents::Ins().score();
  EXPECT_EQ(hud.Text("SelfRank") + ", " + hud.Text("MeleeModeObj/Score"), "2nd, 10");
  ArenaWatch::Watch(&hud.Vehicle(2));
  hud.Step(0.2);
  EXPECT_EQ(hud.Text("SelfRank") + ", " + hud.Text("MeleeModeObj/Score"), "1st, 20");
}

TEST(HudModes, TheFreeCameraFollowsAFingerOnTheMap) {
  HudRig hud(EBattleMode::EBattleModeNormal, 12, true);
  hud.Begin();
  const auto camera = CameraFallow::GetCameraFallow();
  ASSERT_TRUE(camera);
  hud.Step(3);
  hud.Click("FreeViewBtn");
  // While the finger is down, the camera is in the mode MoveCam and its target follows the
  // finger's place on the map.
  const auto goesTo = [&](float x, float y) {
    EXPECT_EQ(camera->GetWatchViewMode(), EWatchViewMode::MoveCam);
    EXPECT_NEAR(CameraView::Ins().CamTargetLocPos.x, x, 0.1f);
    EXPECT_NEAR(CameraView::Ins().CamTargetLocPos.y, y, 0.1f);
  };
  hud.Play("touch 1 down 150 602");  // the map's middle
  hud.Play("touch 1 move 180 572");
  hud.Play("touch 1 move 190 562", 0.8);
  // One pixel on this map is one unit: (190, 562) is 40 to the right of the middle (150, 602) and
  // 40 below it. In the next step 300 would give -302, which is cut to the map's edge at -128.
  goesTo(40, -40);
  hud.Play("touch 1 move 200 300", 0.8);
  goesTo(50, -128);  // not farther than the map
  // Lifting the finger doesn't end the move at once, so the test waits before it expects the free
  // flight again.
  hud.Play("touch 1 up 200 300", 1.2);
  EXPECT_EQ(camera->GetWatchViewMode(), EWatchViewMode::FreeView);
}

TEST(HudModes, ShowsWhatMustBeProtected) {
  HudRig hud(EBattleMode::EBattleModePVEEscort);
  hud.Begin();
  hud.Step(0.3);  // there is no target yet, so no briefing
  EXPECT_FALSE(hud.Shown("TargetName"));
  const auto escort = [&] {
    SpecialBattle& battle = SpecialBattle::Ins();
    // SpecialBattle is a singleton and this scene runs twice, so the state of the first run is
    // cleared before it is filled again.
    battle = {};
    battle.target = 3;
    battle.points = {{0, 0, 0}, {0, 0, 50}, {30, 0, 80}};
    battle.r = 15;
    battle.moving = true;
    hud.Vehicle(3).SetHp(2500);
    hud.Step(2);
  };
  escort();
  EXPECT_EQ(hud.Text("TargetName"), "Player 3: Training tank");
  EXPECT_EQ(hud.Text("PveEscortObj/VehicleHp"), "2500");
  EXPECT_FALSE(hud.Shown("PveEscortObj/Burst"));
  // The vehicle loses 1100 hit points between two steps. The first look, without any loss, must
  // not show the burst.
  hud.Vehicle(3).SetHp(1400);
  hud.Step(0.1);
  EXPECT_TRUE(hud.Shown("PveEscortObj/Burst")) << "a heavy hit";
  hud.Look("escort", escort);
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudModes, HasNoPanelForFloorsWhoseTableNamesNone) {
  HudRig hud(EBattleMode::EBattleModeClimbingTower);
  // It is static because SpecialBattle keeps only a pointer to the row. All fields are empty or 0,
  // so the row asks for no panel.
  static const StdClimbingTower floor{};
  SpecialBattle::Ins().floor = &floor;
  UISubsystem::ClearAllUI();
  hud.Begin(0, 600);
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  hud.Step(1);
  EXPECT_FALSE(hud.Shown("TaskContentDes"));
}

TEST(HudModes, ShowsATowersTaskAndItsOwnClock) {
  HudRig hud(EBattleMode::EBattleModeClimbingTower);
  static const StdClimbingTower floor = [] {
    StdClimbingTower row{};
    row.BattlefieldDescribe = "Hold out";
    row.BattleUItype = Num(EPataBattleMode::StickTime);
    // These are milliseconds. The floor's own clock has 90 s, so the minutes read 01; the battle's
    // 600 s would give 09 or 10.
    row.UItypePar = 90000;
    return row;
  }();
  SpecialBattle::Ins().floor = &floor;
  UISubsystem::ClearAllUI();
  const auto begin = [&] {
    // The panels are chosen when the screen is made, so the old ones are removed and created again
    // now that the floor is set.
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<ArenaBattleUI>();
    SpecialBattle::Ins().target = 2;
    hud.Step(1);
  };
  hud.Begin(0, 600);
  begin();
  EXPECT_EQ(hud.Text("TaskContentDes"), "Hold out");
  EXPECT_EQ(hud.Text("TimeTextM"), "01");
  EXPECT_EQ(hud.Text("TargetName"), "Player 2");
  hud.Look("tower-battle", [&] {
    begin();
    hud.Vehicle(1).SetHp(0);
    hud.Vehicle(1).ReliveRemainCount = 1;
    hud.Vehicle(1).OnDie(0, false, 0);
    hud.Step(0.5);
    EXPECT_TRUE(hud.Shown("ReliveButton/ReliveConsumeInfo")) << "a button that spends gold says so";
  });
  // The vehicle has to be alive again before its second death can be shown, this time with no
  // respawn left.
  hud.Vehicle(1).OnRelive();
  hud.Step(0.1);
  hud.Vehicle(1).ReliveRemainCount = 0;
  hud.Vehicle(1).OnDie(0, false, 0);
  // The button isn't offered 3 s after the last death, since another vehicle may still arrive.
  // Only at 5 s is it clear that none comes.
  hud.Step(3);
  EXPECT_FALSE(hud.Shown("ReliveButton")) << "the next vehicle may come";
  hud.Step(2);
  EXPECT_TRUE(hud.Shown("ReliveButton"));
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudModes, PlayersChooseBuffsBetweenTwoWaves) {
  HudRig hud(EBattleMode::EBattleModeInfinite);
  hud.Begin();
  // The rows are static because the offer holds pointers to them, and the screens read them long
  // after this loop.
  static StdScienceBuff buffs[3]{};
  static StdBattleEffect looks[3]{};
  constexpr const char *kNames[] = {"Speed", "Repair", "Armour"},
                       *kIcons[] = {"tp_kaihuo_0", "tp_kaihuo_3", "tp_kaihuo_5"};
  std::vector<InterminableBufferData> all;
  for (int i = 0; i < 3; ++i) {
    buffs[i].id = 1000 + i;
    looks[i].buffer_name = kNames[i];
    looks[i].effect_desc = "As long as the battle lasts";
    looks[i].icon = kIcons[i];
    looks[i].QualityColor = i + 1;
    all.push_back({.mStdScienceBuff = &buffs[i], .mStdBattleEffect = &looks[i]});
  }
  SpecialBattle::Ins().target = 2;  // the boss
  hud.Step(0.2);
  EXPECT_EQ(hud.Text("TargetName"), "Training tank");
  hud.Look("boss");
  InterminableBuffs& state = InterminableBuffs::Ins();
  state.offer = all;
  state.CurChallengeProgress = 4;
  const auto offer = [] { UISubsystem::PushUIPlugin<PVEInterminableBattleBufferSelectUILogic>(); };
  offer();
  hud.Step(0.5);
  EXPECT_EQ(hud.Text("CurProgress"), "Wave [ffe600]4[-]");
  // The button to confirm appears only after a buff has been selected, so nothing can be confirmed
  // by mistake.
  EXPECT_FALSE(hud.Shown("SureButton"));
  hud.Click("SelectItem");
  hud.Click("SureButton");
  hud.Step(0.3);
  EXPECT_TRUE(hud.Shown("TweenBufferIcon") && hud.Shown("Op5")) << "it flies to the map";
  // The flight ends before the screen does its last step, and then the usual display has to be
  // back.
  hud.Step(1);
  EXPECT_FALSE(hud.Shown("TweenBufferIcon"));
  EXPECT_TRUE(hud.Shown("VehicleName"));
  hud.Look("buffs", offer);

  // The buffs of each player.
  std::vector<PROTO_ARENA_LOADING::TArenaPlayer> players(3);
  for (std::uint32_t i = 0; i < 3; ++i) {
    players[i].rolename = "Player " + std::to_string(i);
    players[i].index = players[i].roleIndex = i + 1;
  }
  ArenaRoster::Ins().Fill(players, 1);
  state.held[2] = all;
  // Player 2 gets the first buff a second time. It is shown once with the count 2 and not as two
  // entries.
  state.held[2].push_back(all[0]);
  hud.Look("endless", [] { UISubsystem::PushUIPlugin<PVEInterminableBattleInfoUI>(); });
  UISubsystem::PushUIPlugin<PVEInterminableBattleInfoUI>();
  hud.Step(0.5);
  EXPECT_TRUE(hud.Shown("BufferItem"));
  EXPECT_EQ(hud.Text("Count"), "2");
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudModes, ATappedBuffIsTakenWhenTheTimeIsOver) {
  HudRig hud(EBattleMode::EBattleModeInfinite);
  hud.Begin();
  static StdScienceBuff buffs[9]{};
  static StdBattleEffect look{};
  InterminableBuffs& state = InterminableBuffs::Ins();
  for (StdScienceBuff& buff : buffs) {
    buff.id = 1000 + int(&buff - buffs);
    state.offer.push_back({.mStdScienceBuff = &buff, .mStdBattleEffect = &look});
  }
  state.SelectBufferMaxTime = 3;
  UISubsystem::PushUIPlugin<PVEInterminableBattleBufferSelectUILogic>();
  hud.Step(0.5);
  hud.Click("SelectItem");
  EXPECT_EQ(hud.Text("AutoCloseTimeDesc"), "2 s") << "no longer a random choice";
  // The button to confirm isn't pressed in this test. When the time runs out, the tapped buff is
  // taken and flies to its place, while its card is still shown.
  hud.Step(1.7);
  EXPECT_TRUE(hud.Shown("TweenBufferIcon") && hud.Shown("SelectItem/Card"));
}

// A tap opens that list until the next one.
TEST(HudModes, AnOfferOfBuffsClosesTheListOfPlayers) {
  HudRig hud(EBattleMode::EBattleModeInfinite);
  hud.Begin();
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  hud.Step(0.3);
  UISubsystem::PushUIPlugin<PVEInterminableBattleInfoUI>();
  hud.Step(0.5);
  const auto listed = [] { return UISubsystem::GetUI<PVEInterminableBattleInfoUI>()->IsVisible(); };
  EXPECT_TRUE(listed());
  // The list isn't closed by hand: the offer, which is pushed over it, has to hide it.
  UISubsystem::PushUIPlugin<PVEInterminableBattleBufferSelectUILogic>();
  hud.Step(0.5);
  EXPECT_FALSE(listed());
}

TEST(HudModes, TheEndOfTheBattleClosesAnOfferOfBuffs) {
  HudRig hud(EBattleMode::EBattleModeInfinite);
  hud.Begin();
  UISubsystem::PushUIPlugin<PVEInterminableBattleBufferSelectUILogic>();
  hud.Step(0.5);
  EXPECT_TRUE(UISubsystem::IsVisible<PVEInterminableBattleBufferSelectUILogic>());
  // The report can arrive while the player is still choosing. The offer must go at once, or it
  // would lie over the result.
  BattleEvents::Ins().reportArrived();
  hud.Step(0.5);
  EXPECT_FALSE(UISubsystem::IsVisible<PVEInterminableBattleBufferSelectUILogic>());
}

TEST(HudModes, VehiclesWaitWhileTheirDriversChooseABuff) {
  HudRig hud(EBattleMode::EBattleModeInfinite);
  hud.Begin();
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  hud.Step(0.3);
  const auto drives = [&] {
    hud.Step(1);
    return hud.Vehicle(1).IsMoveForward();
  };
  hud.Play("key w tap");
  EXPECT_TRUE(drives());
  // The steps below use up these 4 s: one here, one in each of the two calls of drives, and one
  // before the last tap. The key that is tapped during the choice has no effect, so the vehicle
  // only drives after a new tap.
  InterminableBuffs::Ins().SelectBufferMaxTime = 4;
  UISubsystem::PushUIPlugin<PVEInterminableBattleBufferSelectUILogic>();
  hud.Step(1);
  EXPECT_FALSE(drives());
  hud.Play("key w tap");
  EXPECT_FALSE(drives());
  hud.Step(1);  // nothing is on offer, so the screen closes
  hud.Play("key w tap");
  EXPECT_TRUE(drives());

  // Destroyed players watch another vehicle before the screen closes, and return to theirs for the next wave.
  UISubsystem::PushUIPlugin<PVEInterminableBattleBufferSelectUILogic>();
  hud.Step(1);
  // The display follows vehicle 3 when the 4 s are over. The stop belongs to vehicle 1, so it must
  // be lifted there and not at the vehicle that happens to be watched.
  ArenaWatch::Watch(&hud.Vehicle(3));
  hud.Step(3);
  ArenaWatch::Watch(&hud.Vehicle(1));
  hud.Play("key w tap");
  EXPECT_TRUE(drives());
}

TEST(HudModes, FollowRulesThatArriveAfterTheScreenHasOpened) {
  HudRig hud;
  hud.Begin();
  hud.Step(0.5);
  // The panel for flags doesn't even exist yet, as the screen was made for a normal battle.
  // Changing the mode must create it while the screen is open.
  EXPECT_FALSE(hud.Find("BattleModeMultiFlag"));
  ArenaMatch::Ins().BattleMode = EBattleMode::EBattleModeMultiFlag;
  PlaceFlags(100, {{0, 0, 40}, {60, 0, 40}});
  hud.Step(0.5);
  EXPECT_TRUE(hud.Shown("BattleModeMultiFlag"));
  EXPECT_EQ(hud.Text("VehicleHp"), "10000") << "the new panels follow the same vehicle";
}

TEST(HudModes, RulesThatThisGameDoesntKnowLookLikeANormalBattle) {
  // This value stands for no mode that the display knows, so it must fall back to the usual score.
  HudRig hud(EBattleMode(40));
  hud.Begin();
  hud.Step(0.5);
  EXPECT_TRUE(hud.Shown("TeamKill"));
}

TEST(HudModes, ShowARacersRankLapAndTime) {
  HudRig hud(EBattleMode::EBattleModeRacingRazi, 3);
  hud.Begin(0, 200);
  hud.Step(1);
  EXPECT_EQ(hud.Text("CurCircleNum"), "1");
  const std::string own = "Line#3", second = "Line#2", third = "Line#1";  // the player's own is drawn over the others
  const auto height = [&](const std::string& line) { return hud.Find(line)->LocalPosition().y; };
  // One lap is complete, so the racer is in the second, which is what the display shows.
  hud.Vehicle(1).Race()->laps.RaceCircle = 1;
  for (const auto& [racer, rank] : {std::pair(2, 1), std::pair(1, 2), std::pair(3, 3)})
    hud.Vehicle(racer).Race()->SetRaceRealRank(rank);
  hud.Step(2);
  // Racer 2 leads, the player is second and racer 3 is third. The lines must also be sorted on the
  // screen: the better the rank, the higher the line.
  EXPECT_EQ(hud.Text(second + "/Rank") + hud.Text(own + "/Rank") + hud.Text(third + "/Rank"), "123");
  EXPECT_GT(height(second), height(own));
  EXPECT_GT(height(own), height(third));
  EXPECT_EQ(hud.Text("CurCircleNum"), "2");

  hud.arena.SetRaceGameCountDown(45);  // somebody else has finished
  hud.Step(1);
  EXPECT_EQ(hud.Text("CountDown"), "The race ends in 44 s");

  const auto finish = [&] {
    hud.arena.SetRaceGameCountDown(21);
    VehicleBase& own = hud.Vehicle(1);
    own.RaceCompleted = true;
    // The time is in milliseconds: 83450 is 83.45 s, or 1 minute and 23.45 s, and is shown as
    // 01:23.45'.
    own.Race()->RaceCompletedTime = 83450;
    own.Race()->RaceCompletedHistoryTime = 90000;
    BattleEvents::Ins().pickedUp("Nitro");
    hud.Step(1);
  };
  finish();
  EXPECT_EQ(hud.Text("NesTime"), "01:23.45'");
  EXPECT_EQ(hud.Text("CountDown"), "The race ends in 20 s");
  hud.Step(4);
  EXPECT_FALSE(hud.Shown("NesTime"));
  hud.Look("race", finish);
  EXPECT_EQ(hud.Problems(), "");
}

// The trigger fires the item that a racer aims. The weapon's key puts it away.
TEST(HudModes, RacersAimTheirItems) {
  HudRig hud(EBattleMode::EBattleModeRacingRazi, 3);
  hud.Begin(0, 200);
  constexpr int kMissile = 1;  // StdScienceRace
  ActorPropSkillManager& items = hud.Vehicle(1).Race()->Items;
  const PROTO_ARENA_LOGIC::TPackItem pack[] = {{.slotId = 0, .itemid = kMissile}};
  items.Replace(pack);
  const auto missile = items.GetSkillBySlotId(0);
  // Taps a key and returns whether the missile is being aimed afterwards. It isn't enough to know
  // whether it was fired: putting it away also ends the aiming, so Used is checked separately.
  const auto press = [&](const char* key) {
    hud.Play("key " + std::string(key) + " tap");
    return missile->Actived;
  };
  EXPECT_TRUE(press("f"));
  EXPECT_FALSE(press("1"));
  // No item is aimed any more, so this must fire the weapon at most and leave the missile unused.
  press("space");
  EXPECT_FALSE(missile->Used());
  EXPECT_TRUE(press("f"));
  hud.Play("key alt down");
  EXPECT_TRUE(press("space")) << "the player has the cursor";
  hud.Play("key alt up");
  EXPECT_FALSE(press("space"));
  EXPECT_TRUE(missile->Used());
}

TEST(HudModes, TheCrosshairShowsWhomARacersMissileWillFollow) {
  HudRig hud(EBattleMode::EBattleModeRacingRazi, 3);
  const auto eye = engine::Node::New("eye");
  eye->tag = "MainCamera";
  eye->Add<engine::Camera>();
  hud.Begin(0, 200);
  const PROTO_ARENA_LOGIC::TPackItem pack[] = {{.slotId = 0, .itemid = 1}};
  hud.Vehicle(1).Race()->Items.Replace(pack);
  hud.Play("key f tap");
  // Aiming alone locks nothing. The text appears only when the turret has a target, which the test
  // sets itself.
  EXPECT_EQ(hud.Text("LockingState"), "");
  hud.Vehicle(1).SetTurretFireAimedTarget(&hud.Vehicle(2));
  hud.Step(0.1);
  EXPECT_EQ(hud.Text("LockingState"), "Locked");
}

TEST(HudModes, CountTheDailyTasks) {
  HudRig hud;
  GlobalDatas::Datas().SetMilitaryrank(10);
  auto& tasks = TaskChallenges::Ins().tasks;
  for (const std::uint32_t id : {1, 3, 5}) {  // kills, damage, critical hits in one battle
    auto& task = tasks.emplace_back();
    task.taskstdid = id;
    task.idx = std::uint32_t(tasks.size());
    // Each task starts with a progress of 1 from earlier battles. What this means depends on the
    // task: total kills go on from there, 1 + 3 = 4 of 8, while critical hits count within a
    // single battle and start again at 0 of 2.
    task.progress.push_back({.conditionid = id, .progressval = 1});
  }
  KeyLegendUI::BattlesPlayed.Set(9);  // later battles no longer show the keys, which use the same place
  const auto fight = [&] {
    const TStat done[] = {{.statID = std::uint32_t(BATTLEPROP::EBattleStatAtkKill), .value = 3},
                          {.statID = std::uint32_t(BATTLEPROP::EBattleStatAtkOut), .value = 30000}};
    // The stats are stored in the roster and also sent as an event, since the panel may be created
    // after the event or may already be open.
    for (const TStat& stat : done) ArenaRoster::Ins().OwnStats[stat.statID] = stat;
    BattleEvents::Ins().stats(done);
    hud.Step(0.5);
  };
  hud.Look("tasks", fight);  // creates the panels again
  fight();
  EXPECT_EQ(hud.Text("condition1Challenge/ProgressText"), "4/8") << "one was done before this battle";
  // The damage of this battle alone, 30000, is more than the task needs. The number shown stops at
  // the goal.
  EXPECT_EQ(hud.Text("condition2Challenge/ProgressText"), "20000/20000");
  EXPECT_EQ(hud.Text("condition3Challenge/ProgressText"), "0/2");
  // Moves each task on to the next row of the table and gives it a progress of 0 for the condition
  // with the same number.
  for (auto& task : tasks) task.progress = {{.conditionid = ++task.taskstdid}};
  tasks[0].progress[0].progressval = 2;  // two tanks in one battle
  fight();
  EXPECT_EQ(hud.Text("condition1Challenge/ProgressText"), "2/2") << "done in an earlier battle";
  EXPECT_EQ(hud.Text("condition2Challenge/ProgressText"), "0/25") << "after midnight there are new tasks";
  // Only the second task changes. A panel that looked just at the first one to notice new tasks
  // would keep the old text here.
  tasks[1].taskstdid = 3;
  tasks[1].progress = {{.conditionid = 3}};
  fight();
  EXPECT_EQ(hud.Text("condition2Challenge/ProgressText"), "20000/20000") << "the first one can stay the same";
  EXPECT_EQ(hud.Problems(), "");
}

// They move aside while the player types, also if the window changes meanwhile.
TEST(HudModes, TasksReturnToTheirPlaceAfterTheChat) {
  HudRig hud;
  hud.Begin();
  const auto place = [] {
    return engine::ToScreen(*engine::FindBelow(*GameArenaManager::CanvasRootGameObject(), "Tasks")).x;
  };
  const auto resize = [&](int width) {
    // The window becomes narrower and wide again while the chat is open. The tasks must find their
    // old place by the layout and not by undoing a shift in pixels from before.
    engine::Module<engine::Screen>() = {width, 750};
    hud.Step(0.5);
  };
  const float before = place();
  hud.Play("key return tap", 0.5);
  EXPECT_GT(place(), before + 300);
  resize(1000);
  resize(1334);
  hud.Play("key return tap", 0.5);
  EXPECT_NEAR(place(), before, 1);
}

TEST(HudModes, ShowAMissionsProgress) {
  HudRig hud(EBattleMode::EBattleModePVEEscort);
  const auto look = [&] {
    SpecialBattle& battle = SpecialBattle::Ins();
    battle.points = {{0, 0, 0}, {0, 0, 50}, {30, 0, 80}};
    // The share is given here and not worked out from the points, so the text has to contain
    // exactly this number.
    battle.percent = 62;
    hud.Step(1);
  };
  hud.Look("mission", look);
  look();
  EXPECT_NE(hud.Text("ProgressText").find("62"), std::string::npos);
  EXPECT_TRUE(hud.Shown("TeamPlayerName"));
  hud.Look("missiontouch", [&] {
    look();
    hud.Play("touch 1 down 700 400");
    hud.Play("touch 1 up 700 400", 0.4);
    EXPECT_TRUE(hud.Shown("TeamPlayerName")) << "also with touch controls";
  });
  EXPECT_EQ(hud.Problems(), "");
}
