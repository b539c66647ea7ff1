// A player watches a battle of friends from the friend list, and is back in the lobby when it ends.
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/match/Matchmaker.h"
#include "social/friends/FriendMainUILogic.h"
#include "state/social/people/FriendDataManager.h"
#include "tests/rig/Players.h"
#include "ui/UISubsystem.h"

#include <utility>

namespace {

using localserver::BattlePlan, localserver::Fights;

// Lets the third player watch a battle between the first two. Begin and End act directly on the
// server, while WatchFirstFriend presses the buttons in the third player's game. CanWatch asks
// what a client has learned about a friend's battle, and tests wait for it before they open the
// list, because the news takes time to arrive. The players must be in the lobby before Begin,
// which looks up their roles by the Uid that their games know.
struct GuestOfFriends : Players<3> {
  explicit GuestOfFriends(localserver::World::Options options = {}) : Players(std::move(options)) {}
  std::string Uid(std::size_t game) {
    return games[game].In([] { return GlobalDatas::Datas().Uid; });
  }
  localserver::Player PlayerOf(std::size_t game) { return server.world.lobby.Of(localserver::RoleOf(Uid(game))); }
  // Starts a battle between the first two players.
  std::string Begin(EMatchMode kind = EMatchMode::EMatchModeNormal) {
    // Ten minutes are far more than the tests need, so the battle doesn't run out while someone
    // watches.
    BattlePlan plan{.map = localserver::BattleMaps::Any(EBattleMode::EBattleModeNormal),
                    .matchMode = kind,
                    .seconds = 600,
                    .countdown = 1};
    for (std::uint32_t i = 0; i < 2; ++i) {
      const localserver::Player player = PlayerOf(i);
      // The index is also the side: players 0 and 1 are enemies, though both are friends of player
      // 2.
      plan.seats.push_back(localserver::SeatOf(player, localserver::Garage::Chosen(player, 0), i));
    }
    return server.world.lobby.Part<Fights>().Start(std::move(plan));
  }
  // Side 0 wins. The battle must still be in the list, because the result of Find is used at once.
  void End(const std::string& battle) {
    server.world.lobby.Part<Fights>().battles.Find(battle)->End(0, BATTLEPROP::EBattleWinReasonDefaultAtkOut);
  }
  void WatchFirstFriend() {
    games[2].In([] { UISubsystem::PushUIPlugin<FriendMainUILogic>(); });
    for (const char* button : {"TempItem_0", "WatchButton", "OKButton"}) PressIn(2, button);
    ASSERT_TRUE(Until([&] { return Fighting(games[2]); }));
    Run(3);
    // Fighting holds for spectators too, and only this flag tells them from players.
    EXPECT_TRUE(games[2].In([] { return GlobalDatas::Datas().IsLookBattle; }));
  }
  bool CanWatch(std::size_t game, std::size_t target) {
    // The Uid is read in the target's game before the other game is entered. An unknown friend,
    // missing battle data and an empty battle id all mean no.
    return games[game].In([role = Uid(target)] {
      const auto* known = FriendDataManager::Ins().GetFriendData(role);
      return known && known->fightInfo && !known->fightInfo->fightBattleID.empty();
    });
  }
};

TEST_F(GuestOfFriends, WatchesFromTheFriendsListAndReturnsToTheLobby) {
  EnterLobby();
  const std::string battle = Begin();
  ASSERT_TRUE(Until([&] { return Fighting(games[0]) && Fighting(games[1]) && CanWatch(2, 0) && CanWatch(2, 1); }));
  EXPECT_FALSE(CanWatch(0, 1)) << "players can't watch enemies";
  WatchFirstFriend();
  End(battle);
  EXPECT_TRUE(Until([&] {
    return games[2].In([] { return StageSubsystem::CurStateType() == StageType_Depot && !UIHelper::IsLoading(); });
  }));
  // The offer to watch must disappear from the friend list as well.
  EXPECT_TRUE(Until([&] { return !CanWatch(2, 0) && !CanWatch(2, 1); }));

  // Ladder and guild battles can't be watched: spectators could tell players where their enemies are.
  for (const EMatchMode kind : {EMatchMode::EMatchModeLadder, EMatchMode::EMatchModeLegionWar}) {
    const std::string fight = Begin(kind);
    // Both players must be fighting first, or the refusal below would only show that no battle had
    // begun.
    ASSERT_TRUE(Until([&] { return Fighting(games[0]) && Fighting(games[1]); }));
    EXPECT_FALSE(CanWatch(2, 0)) << int(kind);
    End(fight);
    // The next round seats the same players again, so they have to be out of this battle.
    ASSERT_TRUE(Until([&] { return !Fighting(games[0]) && !Fighting(games[1]); }));
  }
}

// The battle server's keys arrive seconds after the connection, and earlier requests would be lost.
struct DistantGuest : GuestOfFriends {
  DistantGuest() : GuestOfFriends({.battle = {.line = {.delay = 1.5}}}) {}
};
TEST_F(DistantGuest, WatchesToo) {
  EnterLobby();
  Begin();
  ASSERT_TRUE(Until([&] { return Fighting(games[0]) && Fighting(games[1]) && CanWatch(2, 0); }));
  WatchFirstFriend();
}

// A member of a team who is ready may watch friends until the team's battle begins.
TEST_F(GuestOfFriends, LeavesForTheirOwnBattleAndStaysThere) {
  EnterLobby();
  const std::string watched = Begin();
  ASSERT_TRUE(Until([&] { return Fighting(games[0]) && Fighting(games[1]) && CanWatch(2, 0); }));
  WatchFirstFriend();
  const localserver::Player player = PlayerOf(2);
  BattlePlan plan{.map = localserver::BattleMaps::Any(EBattleMode::EBattleModeNormal), .seconds = 600, .countdown = 1};
  // The opposite seat has a vehicle but no player, so the battle needs nobody else.
  plan.seats = {localserver::SeatOf(player, localserver::Garage::Chosen(player, 0), 0),
                {.camp = 1, .vehicle = localserver::VehicleOf(110024)}};
  server.world.lobby.Part<Fights>().Start(std::move(plan), false);
  // The player is called while still watching. Start comes first, because there must be a battle
  // to be called to.
  EXPECT_TRUE(server.world.lobby.Part<localserver::Matchmaker>().Recall(player));
  // This catches the moment between the two battles: the game no longer watches but still loads.
  // The mode must be known by then, not only when the fight begins.
  ASSERT_TRUE(Until(
      [this] { return games[2].In([] { return UIHelper::IsLoading() && !GlobalDatas::Datas().IsLookBattle; }); }));
  EXPECT_TRUE(games[2].In([] { return ArenaMatch::Ins().BattleMode == EBattleMode::EBattleModeNormal; }))
      << "the loading screen doesn't know the rules of their battle";
  // Three things must hold: the client is in a fight, it doesn't merely watch, and the server
  // counts the player as present in the seat.
  const auto fights = [this] {
    return Fighting(games[2]) && !games[2].In([] { return GlobalDatas::Datas().IsLookBattle; }) &&
           SeatOf(games[2]).Present();
  };
  ASSERT_TRUE(Until(fights));
  End(watched);
  // Time for the end of the watched battle to have an effect on this game, if it had any.
  Run(15);
  EXPECT_TRUE(fights()) << "the end of the battle that they watched ended their own";
}

}  // namespace
