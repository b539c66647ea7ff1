// Players who press BATTLE, and the battles that they get.
#include "localserver/match/Matchmaker.h"

#include "localserver/economy/Fuel.h"
#include "localserver/match/Calendar.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MATCH.h"
#include "protocol/PROTO_RANK.h"
#include "protocol/PROTO_TEAM.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

#include <set>

namespace {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_TEAM;
using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;

// Runs a whole lobby on a stepped clock, so waits of minutes or days cost no real time. Roles are
// numbered in the order in which the clients are created: Ann is "1" and Bob is "2" where seats
// are looked up.
struct MatchmakerTest : testing::Test {
  static void SetUpTestSuite() { UseTables(); }

  // The order of these members matters. The clock is there before the world is built and outlives
  // it, and battles refers into the world, so it has to be declared after it.
  Clock::Stepped clock;
  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  World world{loop, {}};
  Battles& battles = world.lobby.Part<Fights>().battles;

  // Only sends the request. Callers use Settle, Pass or Await afterwards when they need the
  // lobby's reaction.
  static void Press(LobbyClient& player, std::uint32_t mode = 101) {
    player.Send(TCM_TEAM_CREATE_ALONE{.StdModeID = mode, .VehicleID = 110024});
  }
  // Moves in quarter seconds with a turn after each, so whatever falls due on the way is handled
  // near its time and not after one big jump. Pass(ann, 5) makes 20 turns. A quarter is exact in
  // binary, so the sum doesn't drift.
  void Pass(LobbyClient& player, double seconds) {
    for (double passed = 0; passed < seconds; passed += 0.25) {
      clock.Advance(0.25);
      player.Turn();
    }
    player.Settle();
  }
  // Looks the player up anew on each call, so it follows them from one battle to the next. Null
  // means that they are in no battle. An unknown name is looked up as role 0.
  Battle* BattleOf(const char* name) {
    return battles.Of(std::to_string(world.db.First<RoleId>("SELECT id FROM role WHERE name = ?", name).value_or(0)));
  }
};

TEST_F(MatchmakerTest, FailedBattleStartsEndTheWait) {
  LobbyClient ann(world, "Ann");
  ann.Settle();
  // While this trigger exists, each insert into tally fails, and with it the start of the battle.
  // Ann must then be sent away from the wait screen without a battle. After the trigger is
  // dropped, the same press has to work, so the failure may leave nothing behind that blocks her.
  world.db.Execute(
      "CREATE TRIGGER full_disk BEFORE INSERT ON tally BEGIN SELECT RAISE(ABORT, 'the disk is full'); END");
  Press(ann);
  Pass(ann, 5);
  ann.Await<TSM_TEAM_MATCH_LEAVE>();
  EXPECT_FALSE(BattleOf("Ann"));
  world.db.Execute("DROP TRIGGER full_disk");
  Press(ann);
  Pass(ann, 5);
  ann.Await<TSM_TEAM_FIGHT_START>();
  EXPECT_TRUE(BattleOf("Ann"));
}

TEST_F(MatchmakerTest, BaseBattlesAreFoughtAFewTimesADay) {
  constexpr std::uint32_t kBases = 1001;
  LobbyClient ann(world, "Ann");
  ann.Settle();
  // Ann is the only one online, so the first player is her.
  const auto her = [&] { return world.lobby.Online().front(); };
  Press(ann, kBases);
  ann.Settle();
  EXPECT_FALSE(world.lobby.Part<Matchmaker>().UnitOf(her().role)) << "her rank is too low";
  world.lobby.Do("a higher rank", [&] { her().SetLevel(9); });
  Press(ann, kBases);
  Pass(ann, 4);
  ASSERT_TRUE(BattleOf("Ann"));
  EXPECT_EQ(BattleOf("Ann")->plan.mode, EBattleMode::EBattleModePVPDefendAthena);
  EXPECT_EQ(BattleOf("Ann")->Seats().size(), 22u);
  // The battle must be over before the next presses, or BattleOf would still find this one at the
  // end of the test.
  BattleOf("Ann")->End(0, BATTLEPROP::EBattleWinReasonKillCount);
  Pass(ann, 2);
  // Calls CountRun until it refuses, so the test doesn't depend on how many battles a day allows
  // or on whether the one above was counted.
  world.lobby.Do("all of today's battles", [&] {
    while (world.lobby.Part<Calendar>().CountRun(her(), 10)) continue;
  });
  Press(ann, kBases);
  Pass(ann, 4);
  EXPECT_FALSE(BattleOf("Ann"));
}

TEST_F(MatchmakerTest, SinglePlayersFightAfterThreeSecondsAndLaterOnesJoin) {
  LobbyClient ann(world, "Ann"), bob(world, "Bob");
  Press(ann);
  EXPECT_EQ(ann.Await<TSM_TEAM_MATCH_ENTER>().Error, 0u);
  // Two seconds are too few. The next 1.5 make 3.5 in all, which is past the three seconds of
  // waiting.
  Pass(ann, 2);
  EXPECT_FALSE(BattleOf("Ann"));
  Pass(ann, 1.5);
  const auto call = ann.Await<TSM_TEAM_FIGHT_START>();
  ASSERT_TRUE(BattleOf("Ann"));
  EXPECT_EQ(BattleOf("Ann")->id, call.battle_id);
  EXPECT_EQ(BattleOf("Ann")->Seats().size(), 10u) << "newcomers fight 5 on each side";

  // Bob presses when the battle has run for more than 80 seconds. It still takes him in, and
  // within half a second, because joining needs no wait of three seconds.
  Pass(ann, 80);
  Press(bob);
  bob.Settle();
  Pass(bob, 0.5);
  EXPECT_EQ(bob.Await<TSM_TEAM_FIGHT_START>().battle_id, call.battle_id);
  EXPECT_EQ(BattleOf("Ann")->SeatOf("1")->camp, BattleOf("Ann")->SeatOf("2")->camp)
      << "the enemies of newcomers aim worse, so all players are on one side";
}

TEST_F(MatchmakerTest, VehiclesOfSimilarStrengthHaveAQueueOfTheirOwn) {
  constexpr std::uint32_t kWeak = 102, kStrong = 103;
  LobbyClient ann(world, "Ann"), bob(world, "Bob");
  Press(ann, kStrong);
  EXPECT_FALSE(ann.Received(CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_ENTER)) << "her vehicle is too weak";
  Press(ann, kWeak);
  // Both press at the same moment with the same vehicle, so they would meet if modes 101 and 102
  // shared a queue.
  Press(bob);
  Pass(ann, 5);
  bob.Settle();
  ASSERT_TRUE(BattleOf("Ann") && BattleOf("Bob"));
  EXPECT_NE(BattleOf("Ann"), BattleOf("Bob"));
  EXPECT_EQ(BattleOf("Ann")->plan.matchMode, EMatchMode::EMatchModeNormal);
}

TEST_F(MatchmakerTest, PlayersCantQueueAloneAndWithTheirTeam) {
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().front();
  world.lobby.Do("a test", [&] { player.SetLevel(6); });
  // The team searches first, with the vehicle that Ann has chosen for it. The request below then
  // comes by another kind of message, for the same player alone.
  ann.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_CREATE);
  ann.Send(TCM_TEAM_CHANGE_VEHICLE{.VehicleID = 110024});
  ann.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_ENTER);
  EXPECT_EQ(ann.Await<TSM_TEAM_MATCH_ENTER>().Error, 0u);
  ann.Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = 110024, .Mode = 1});
  Pass(ann, 5);
  ASSERT_TRUE(BattleOf("Ann"));
  // If both searches had stayed open, Ann could have been seated twice. One seat shows that only
  // one of them counted.
  EXPECT_EQ(std::ranges::count(BattleOf("Ann")->Seats(), player.Uid(), &Seat::role), 1);
}

TEST_F(MatchmakerTest, StoppingWorksEachTimeAndLeavesNoBattle) {
  LobbyClient ann(world, "Ann");
  // The second round shows that a cancelled search leaves nothing behind that would stop the next
  // one.
  for (int round = 0; round < 2; ++round) {
    ann.received.clear();
    Press(ann);
    ann.Settle();
    EXPECT_TRUE(ann.Received(CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_ENTER));
    Pass(ann, 1);
    ann.Send(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_CANCEL);
    ann.Settle();
    EXPECT_TRUE(ann.Received(CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_CANCEL));
    // The two messages must come apart: the cancel is confirmed at once, but the order to leave
    // the wait screen may not be there yet. It has to arrive within the next 1.25 seconds.
    EXPECT_FALSE(ann.Received(CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_LEAVE)) << "they must see that they have cancelled";
    Pass(ann, 1.25);
    EXPECT_TRUE(ann.Received(CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_LEAVE));
  }
  // Ten seconds are well past the usual wait of three, so a search that had survived its
  // cancellation would have become a battle by now.
  Pass(ann, 10);
  EXPECT_FALSE(BattleOf("Ann"));
}

// The 40 battles fall into three stages. Ann is a newcomer in battles 0 to 2, has level 5 in
// battles 3 to 20, and level 6 from battle 21 on. The level changes at the end of a round, after
// the battle has been left, so it takes effect with the next press.
TEST_F(MatchmakerTest, ExperiencedPlayersGetChangingRulesWithExplanations) {
  LobbyClient ann(world, "Ann");
  std::set<EBattleMode> drawn;
  bool newcomer = true;
  for (int battle = 0; battle < 40; ++battle) {
    Press(ann);
    ann.Settle();
    Pass(ann, 4);
    ASSERT_TRUE(BattleOf("Ann"));
    const EBattleMode rules = BattleOf("Ann")->plan.mode;
    const Seat& seat = *BattleOf("Ann")->SeatOf("1");
    // Rules are explained when they are drawn for the first time, and normal rules not at all.
    // This must be compared before the insert below, which makes the current rules known.
    EXPECT_EQ(seat.explain, rules != EBattleMode::EBattleModeNormal && !drawn.contains(rules));
    if (newcomer) {
      EXPECT_EQ(rules, EBattleMode::EBattleModeNormal);
    }
    drawn.insert(rules);
    battles.Leave("1");
    if (battle == 2) {
      world.lobby.Do("test", [&] { world.lobby.Of(1).SetLevel(5); });
      newcomer = false;
    }
    if (battle == 20) {
      // The normal rules are in the set since the first battle, so at least two others have come
      // up in battles 3 to 20.
      EXPECT_GE(drawn.size(), 3u);
      EXPECT_FALSE(drawn.contains(EBattleMode::EBattleModeMultiFlag)) << "beginners would mostly watch";
      world.lobby.Do("test", [&] { world.lobby.Of(1).SetLevel(6); });
    }
  }
  EXPECT_TRUE(drawn.contains(EBattleMode::EBattleModeMultiFlag));
}

TEST_F(MatchmakerTest, PlayersWhoLeftABattleGetAnotherOne) {
  LobbyClient ann(world, "Ann"), bob(world, "Bob");
  Press(ann);
  Press(bob);
  ann.Settle();
  Pass(ann, 4);
  ASSERT_TRUE(BattleOf("Ann"));
  const std::string first = BattleOf("Ann")->id;
  ASSERT_EQ(BattleOf("Bob"), BattleOf("Ann"));

  // Only messages that answer the second press may count, since the first one has already brought
  // a SM_TEAM_MATCH_ENTER.
  ann.received.clear();
  Press(ann);
  ann.Settle();
  EXPECT_TRUE(ann.Received(CMD_TYPE_MATCH, PROTO_MATCH::SM_ROOM_FIGHT_START))
      << "back into the battle that they are in";
  EXPECT_FALSE(ann.Received(CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_ENTER));

  // Bob stays behind in the first battle, which is only seconds old and would still take players.
  // Ann must be given a different one all the same.
  battles.Leave(BattleOf("Ann")->SeatOf("1")->role);
  Press(ann);
  ann.Settle();
  Pass(ann, 4);
  ASSERT_TRUE(BattleOf("Ann"));
  EXPECT_NE(BattleOf("Ann")->id, first);
}

TEST_F(MatchmakerTest, LeavingTheLadderTooOftenBlocksIt) {
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().at(0);
  Press(ann, 201);
  EXPECT_EQ(ann.Await<TSM_TEAM_MATCH_ENTER>().Error, 3002u) << "their rank doesn't open the ladder";
  world.lobby.Do("a higher rank", [&] { player.SetLevel(4); });
  const std::uint32_t credit = MoneyItem(PROTO_ITEMPACK::CurrencyType_Credit);
  EXPECT_EQ(player.Count(credit), 100);
  // Each time she leaves costs 10 credit, so the 100 from the start become 90, 80 and so on down
  // to 50. The ladder waits longer than other modes, hence 21 seconds.
  for (int left = 1; left <= 5; ++left) {
    Press(ann, 201);
    ann.Settle();
    Pass(ann, 21);
    ASSERT_TRUE(BattleOf("Ann")) << "battle " << left;
    EXPECT_EQ(BattleOf("Ann")->plan.matchMode, EMatchMode::EMatchModeLadder);
    battles.Leave(player.Uid());
    EXPECT_EQ(player.Count(credit), 100 - 10 * left);
  }
  ann.received.clear();
  ann.Send(TCM_TEAM_CREATE_ALONE{.StdModeID = 201, .VehicleID = 110024});
  ann.Settle();
  // The sixth press still opens the wait screen, but the 21 seconds that were enough for each of
  // the five battles before now bring none.
  ASSERT_TRUE(ann.Received(CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_ENTER));
  Pass(ann, 21);
  EXPECT_FALSE(BattleOf("Ann"));
}

TEST_F(MatchmakerTest, InAMeleeTwelveFightForThemselvesAndTheRankingAddsUpTheirPoints) {
  LobbyClient ann(world, "Ann"), bob(world, "Bob");
  for (Player player : world.lobby.Online()) world.lobby.Do("a higher rank", [&] { player.SetLevel(3); });
  for (int round = 1; round <= 2; ++round) {
    Press(ann, 901);
    ann.Settle();
    Pass(ann, 4);
    Press(bob, 901);  // joins the running battle, replacing an opponent
    bob.Settle();
    Pass(bob, 0.5);
    Battle* battle = BattleOf("Ann");
    ASSERT_TRUE(battle);
    ASSERT_EQ(battle, BattleOf("Bob"));
    // Twelve different camps mean that each seat is a side of its own. None may be kNobody,
    // because End takes that value for a battle without a winner.
    std::set<std::uint32_t> camps;
    for (const Seat& seat : battle->Seats()) camps.insert(seat.camp);
    EXPECT_EQ(camps.size(), 12u);
    EXPECT_FALSE(camps.contains(BattleResult::kNobody));
    EXPECT_EQ(battle->plan.seconds, 300);

    // The points are the same in both rounds, so the ranking must show 50 and 30 after the first
    // and 100 and 60 after the second.
    battle->SeatOf("1")->points = 50;
    battle->SeatOf("2")->points = 30;
    battle->End(battle->SeatOf("1")->camp, BATTLEPROP::EBattleWinReasonLadderScore);
    Pass(ann, 1);
    ann.Send(PROTO_RANK::TCM_RANK_REQUEST{.rank_id = 36, .from_idx = 1, .to_idx = 50});
    const auto ranking = ann.Await<PROTO_RANK::TSM_RANK_RESULT>();
    EXPECT_EQ(ranking.rank_idx, 1u);
    EXPECT_EQ(ranking.rank_value, 50u * unsigned(round));
    // Twelve fought, but only Ann and Bob are players and appear in the ranking.
    ASSERT_EQ(ranking.player_list.size(), 2u);
    EXPECT_EQ(ranking.player_list[1].role_id, "2");
    EXPECT_EQ(ranking.player_list[1].rank_value, 30u * unsigned(round));
  }

  EXPECT_EQ(world.lobby.Of(1).Count(Fuel::Item()), 2 * 10 + Fuel::kFull - 10)
      << "with the rewards of the player's ranks";
  // On Monday, Ann gets one mail with the prize for first place. Bob is the last one, since the others aren't players.
  clock.Advance(7 * 86400);
  // Ann enters twice, so a prize that is handed out on each entry would show up as a second mail.
  for (LobbyClient* client : {&ann, &ann, &bob}) {
    client->Leave();
    client->Settle();
    client->Login();
    client->Enter();
    client->Settle();
  }
  // Collects the first parameter of each melee mail, which is the place as text. Comparing the
  // whole list finds a repeated mail as well as a wrong place.
  const auto prizes = [&](RoleId role) {
    std::vector<std::string> places;
    for (const auto& mail : world.lobby.Part<Mails>().Of(role))
      if (mail.template_ == kMeleeMail) places.push_back(mail.param_list.at(0));
    return places;
  };
  EXPECT_EQ(prizes(1), std::vector<std::string>{"1"});
  EXPECT_EQ(prizes(2), std::vector<std::string>{});
}

TEST_F(MatchmakerTest, MissionsAreFoughtOnTheirDaysAndOnlyWithFuel) {
  clock.SetUnixTime(1700042400);  // a Wednesday
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().at(0);
  world.lobby.Do("a rank that opens both", [&] { player.SetLevel(7); });
  Press(ann, 501);
  EXPECT_EQ(ann.Await<TSM_TEAM_MATCH_ENTER>().Error, 311u) << "defences are closed";
  // Pays all but 11 of the fuel. That is one too few for mission 403, which takes 12, but enough
  // for 402, which takes 10 and leaves the 1 that is checked below. The melee at the end then
  // fails on this last 1.
  world.lobby.Do("little fuel", [&] { player.Pay({Fuel::Item(), player.Count(Fuel::Item()) - 11}); });
  Press(ann, 403);  // takes 12
  EXPECT_EQ(ann.Await<TSM_TEAM_MATCH_ENTER>().Error, 312u);
  Press(ann, 402);
  EXPECT_EQ(ann.Await<TSM_TEAM_MATCH_ENTER>().Error, 0u);
  Pass(ann, 4);
  ASSERT_TRUE(BattleOf("Ann"));
  EXPECT_EQ(BattleOf("Ann")->plan.difficulty, 2);
  EXPECT_EQ(player.Count(Fuel::Item()), 1);
  // The mission has to end first, since a press during a battle leads back into it.
  BattleOf("Ann")->End(BattleResult::kNobody, BATTLEPROP::EBattleWinReasonLadderScore);
  Pass(ann, 1);
  Press(ann, 901);
  EXPECT_EQ(ann.Await<TSM_TEAM_MATCH_ENTER>().Error, 312u) << "melees don't begin without fuel either";
}

TEST_F(MatchmakerTest, GamesLearnTheDaysMissionAndWhatThePlayerHasWonThere) {
  clock.SetUnixTime(1700042400);  // a Wednesday: only the convoy is open
  LobbyClient ann(world, "Ann");
  world.lobby.Do("victories", [&] {
    // One victory belongs to mission 4, which is open on this day, and one to mission 5, which
    // isn't. Only the first may be reported: it was won at the second difficulty, so the list
    // reads 0, 1, 0.
    ++Calendar::Victories(world.lobby.Of(1), 4, 2);
    ++Calendar::Victories(world.lobby.Of(1), 5, 1);
  });
  // The game is told these things when it enters. What came at the first entry, before the
  // victories, is forgotten so that Await can't return it.
  ann.Leave();
  ann.Settle();
  ann.Forget();
  ann.Login();
  ann.Enter();
  EXPECT_EQ(ann.Await<TSM_TEAM_PVEMODEL>().Model, 4u);
  EXPECT_EQ(ann.Await<TSM_TEAM_PVECOUNT>().MaxCount, 3u);
  EXPECT_EQ(ann.Await<TSM_TEAM_STARS_COUNT>().Count, (std::vector<std::uint32_t>{0, 1, 0}));
}

TEST_F(MatchmakerTest, InvalidMatchRequestsAreRefusedOnTheWaitScreen) {
  LobbyClient ann(world, "Ann");
  Press(ann, 77);
  EXPECT_NE(ann.Await<TSM_TEAM_MATCH_ENTER>().Error, 0u);
  ann.Send(TCM_TEAM_CREATE_ALONE{.StdModeID = 101, .VehicleID = 5});
  EXPECT_NE(ann.Await<TSM_TEAM_MATCH_ENTER>().Error, 0u);
  // After two refusals a valid request must still be accepted, so a refused one may not leave the
  // player queued.
  Press(ann);
  EXPECT_EQ(ann.Await<TSM_TEAM_MATCH_ENTER>().Error, 0u);
}

}  // namespace
