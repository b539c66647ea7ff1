// The endless mode, from its card to the rewards of its waves.
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/TimeText.h"
#include "localserver/battle/Fights.h"
#include "localserver/match/Calendar.h"
#include "match/endless/PVEInterminableMainUILogic.h"
#include "match/endless/PVEInterminableManager.h"
#include "match/pve/BattleModeSelectUILogic.h"
#include "protocol/PROTO_ENDLESS_FIGHT.h"
#include "protocol/PROTO_VEHICLE.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/pve/PVEDataManager.h"
#include "tests/rig/InBattle.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"

#include <map>

namespace {

using localserver::Battle, localserver::Seat;

// Plays the endless mode through its screens, in two ways. Endless logs a client in to a local
// server and fights real battles, reaching into the server's Battle to kill vehicles, then
// compares the player's items with the promised rewards. EndlessScreen has no server behind it:
// its tests hand the client the messages it would receive and look at the labels and pictures. In
// Endless the role must exist on the server with its rank before the client logs in, which is why
// the constructor does both in that order.
struct Endless : testing::Test {
  Endless() {
    rig.World().lobby.Do("a player of the ninth rank", [&] {
      localserver::Lobby& lobby = rig.World().lobby;
      localserver::Player ann = lobby.Of(lobby.Part<localserver::Accounts>().Login("Ann", "secret of Ann"));
      lobby.CreateRole(ann, "Ann");
      ann.SetLevel(9);
    });
    rig.Login("Ann");
  }
  std::map<std::uint32_t, std::int64_t> Bag() {
    std::map<std::uint32_t, std::int64_t> bag;
    // Each listed item gets an entry, even with a count of 0, so two bags can be compared as a
    // whole. A reward with an item that is not listed here would appear only in the expected bag
    // and fail the test.
    for (const std::uint32_t item : {1000u, 1001u, 1002u, 1003u, 1004u, 2001u}) bag[item] = rig.Player().Count(item);
    return bag;
  }
  // Opens the mode, fights until the end in wave `last`, and returns to its screen.
  void Fight(std::uint32_t last) {
    UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("BattleModeSelectFrame"); }));
    rig.Step(0.5);
    for (int i = 0; i < 4; ++i) {
      rig.Drag("ModeView", {-400, 0});
      rig.Step(0.5);
    }
    // The position of the card depends on the modes open today, so it is found by its name, from
    // the fifth card backwards.
    int card = 5;  // modes that are closed today come after it
    while (card > 1 && rig.Text(Format("ModeProfile#{0}/ModeNameLabel", card)) != "Endless battle") --card;
    rig.Click(Format("ModeProfile#{0}/StartButton", card));
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("PVEInterminableMainFrame"); }));
    rig.Step(0.5);
    rig.Click("BotLeftbgSprite");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("CloseBtn"); })) << "the mission's introduction is missing";
    rig.Step(3);
    rig.Picture("endless-briefing");
    Battle& battle = *rig.World().lobby.Part<localserver::Fights>().battles.Of(rig.Player().Uid());
    EXPECT_FALSE(battle.Running()) << "the battle waits until the introduction is closed";
    rig.Click("CloseBtn");
    ASSERT_TRUE(rig.Until(InBattle));
    ASSERT_TRUE(rig.Until([&] { return battle.Fighting(); }));
    Seat& own = *battle.SeatOf(rig.Player().Uid());
    own.orders = 5;  // as if they had driven
    // Camp 0's score is the number of the current wave. Fight(3) clears waves 1 and 2 here and
    // leaves the third standing.
    for (std::uint32_t wave = 1; wave < last; ++wave) {
      ASSERT_TRUE(rig.Until([&] {
        // The score is read again before each kill: once the last enemy's death starts the next
        // wave, its vehicles must not be killed in the same pass.
        for (Seat& seat : battle.Seats())
          if (seat.camp == 1 && !seat.dead && battle.ScoreOf(0) == wave) battle.Kill(seat, own);
        return battle.ScoreOf(0) > wave;
      })) << wave;
      // Gives the client time to hear of the new wave before its vehicles are compared with the
      // server's. Both health and its maximum must match, as they can change from wave to wave.
      rig.Step(0.5);
      for (const Seat& enemy : battle.Seats()) {
        if (enemy.camp != 1) continue;
        const Ref<VehicleBase> shown = GameArenaManager::Manager()->GetVehicle(int(enemy.id));
        ASSERT_TRUE(shown);
        EXPECT_EQ(std::pair(shown->GetHP(), shown->GetMaxHp()), std::pair(enemy.hp, enemy.maxHp))
            << "vehicle " << enemy.id << " in wave " << wave + 1;
      }
    }
    // The player's side dies in wave `last`, which ends the battle. The killer is the seat found
    // under the number of seats.
    for (Seat& seat : battle.Seats())
      if (seat.camp == 0 && !seat.dead) battle.Kill(seat, *battle.Find(battle.Seats().size()));
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("BackDepot"); }));
    rig.Step(1);
    rig.Click("BackDepot");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("BattleResultInterminableFrame") && !UIHelper::IsLoading(); }));
    rig.Step(1);
  }
  LobbyRig rig;
};

TEST_F(Endless, PlayersReceiveTheRewardsOfTheWaves) {
  auto expected = Bag();
  // Adds what the screen promises for waves 1 to 3. The third counts as well, although the player
  // died in it.
  const auto promise = [&](int category) {
    for (const CommonRankData& wave : PVEInterminableManager::GetRewardList(category))
      if (wave.CustomID <= 3)
        for (const auto& item : wave.RewardItemDataList) expected[item->ItemStdID()] += item->mItem.Num;
  };
  // A failed ASSERT inside Fight returns from Fight alone, so this macro is needed to stop the
  // test as well.
  ASSERT_NO_FATAL_FAILURE(Fight(3));
  promise(PVEInterminableManager::kFirstTime);
  promise(PVEInterminableManager::kEachTime);
  // The extra rewards are expected only if the server's clock is within a hot time, so the test
  // holds at any hour.
  if (rig.World().lobby.Part<localserver::Calendar>().IsHot(15, Clock::UnixTime()))
    promise(PVEInterminableManager::kHotTime);
  EXPECT_EQ(Bag(), expected);
  // The best wave reaches the client in a message of its own, so the test waits for it instead of
  // reading it at once.
  EXPECT_TRUE(rig.Until([&] { return PVEInterminableManager::Ins().MaxBound == 3; }));
  EXPECT_EQ(PVEDataManager::Ins().GetPveSurplusTimes(15), 2u);
  rig.Picture("endless-result");
}

struct EndlessScreen : testing::Test {
  PlayerRig ui;
};

TEST_F(EndlessScreen, WhatALockedOneBringsHasNoDifficulty) {
  // One rank below the 9 that the other tests use, so the card is still locked although the server
  // lists mode 15 as open.
  FunctionUnlockManager::Init(8);
  ui.Receive(PROTO_TEAM::TSM_TEAM_PVEMODEL{.Model = 0, .OpenModel = {15}});
  UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();
  ui.Step(0.5);
  ui.Click("StartButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("Itemprofile/DropLabel"), "Possible drops");
  EXPECT_EQ(ui.Text("Itemprofile#2/DropLabel"), "Always");
}

TEST_F(EndlessScreen, LooksGood) {
  GlobalDatas::Datas().Uid = "1";
  PROTO_VEHICLE::TSM_VEHICLE_ADD vehicle;
  vehicle.Vehicle.Make() = {.VehicleStdID = 110024, .IsGet = true, .IsBattleList = true, .Rank = 1};
  ui.Receive(std::move(vehicle));
  FunctionUnlockManager::Init(9);
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Medals, 20);
  // The weekday is taken from the client's idea of the server's time, so the hot time from 19 to
  // 21 belongs to today whenever the test runs.
  const int today = GameUtil::GetTime(GlobalDatas::Datas().CurServerTime()).tm_wday;
  PROTO_TEAM::TSM_TEAM_PVEMODEL week{.Model = 0, .OpenModel = {15}};
  // The reference points into `week`, so the hot time has to be added before the message is moved
  // away.
  PROTO_TEAM::TDayModel& day =
      week.DayModel.emplace_back(PROTO_TEAM::TDayModel{.DayID = std::uint32_t(today), .Model = 15});
  day.HotTime.push_back({.ID = 1, .BeginTime = 19, .EndTime = 21});
  ui.Receive(std::move(week));
  PROTO_TEAM::TSM_TEAM_PVECOUNT runs{};
  // One of three runs is used, so the screen has two left to show.
  runs.PveDate.push_back({.UsedCount = 1, .MaxCount = 3, .Model = 15});
  ui.Receive(std::move(runs));
  ui.Receive(PROTO_ENDLESS_FIGHT::TSM_ENDLESS_FIGHT_INFO{.best_round = 7});
  const auto enter = [&](int tab) {
    UISubsystem::PushUIPlugin<PVEInterminableMainUILogic>();
    ui.Step(0.5);
    ui.Click("CommonTabItem#" + std::to_string(tab));
    ui.Step(0.5);
  };
  ui.Pictures("endless-cards", [&] {
    UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();
    ui.Step(0.5);
  });
  // Each tab gets pictures under its own name, endless-1 to endless-3, and its screen is opened
  // anew for them.
  for (const int tab : {1, 2, 3}) ui.Pictures("endless-" + std::to_string(tab), [&] { enter(tab); });
}

}  // namespace
