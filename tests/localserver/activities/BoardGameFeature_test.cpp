/*
 * Plays the board game as a client would: requests go through the lobby, and the tests compare the
 * outcome with the database, the player's items and her mail. The fixture raises her rank and
 * starts the event for a day, which brings the first three dice. As places depend on the seed and
 * throws on chance, most tests write the token's place into the database before they ask for what
 * lies there. Ask drops older messages first, so what a test awaits afterwards was caused by its
 * last request.
 */
#include "localserver/activities/Activities.h"
#include "localserver/activities/Board.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/rig/KeptWorld.h"

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_RICHMAN;

namespace {

constexpr std::uint32_t kDie = 2302, kCoin = 2017;

struct BoardGame : KeptWorld {
  BoardGame() {
    world->lobby.Do("a player", [&] { Her().SetLevel(14); });
    world->lobby.Do("the event", [&] { world->lobby.Part<Activities>().Start("boardgame", 86400); });
    ann->Settle();
  }
  // Returns 0 if the request was granted, otherwise the reason for the refusal. A refusal whose
  // reason is 0 becomes 1, so that it can't look like a success.
  std::uint32_t Ask(PROTO_RICHMAN::CLT_CMD command) {
    ann->Forget();
    const auto outcome = world->lobby.Serve(Her().role, MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_RICHMAN, command));
    ann->Settle();
    return outcome.granted ? 0 : std::max(outcome.refusal, 1u);
  }
  int Place() { return *world->db.First<int>("SELECT place FROM board_game WHERE role = ?", Her().role); }
  // Puts the token on the first place of this kind.
  void PutOn(emEventType event) {
    // A board follows from its seed alone, so this one has the same places as the server's.
    const Board board(*world->db.First<std::uint32_t>("SELECT seed FROM board_game WHERE role = ?", Her().role));
    for (int i = 0; i < Board::kPlaces; ++i)
      if (board.At(i).event == event) {
        // `used = 0` lets the place wait again, even if the token has just used another one.
        world->db.Run("UPDATE board_game SET place = ?, used = 0 WHERE role = ?", i, Her().role);
        return;
      }
    // FAIL returns from this method, while the test that called it goes on.
    FAIL() << "there is no such place";
  }
  std::uint32_t Status() { return ann->Await<TSM_RICHMAN_CELL_UPDATE>().Cell->Task->EventStatus; }
};

}  // namespace

TEST_F(BoardGame, EachDayBringsThreeDiceAndEachThrowTakesOne) {
  EXPECT_EQ(Her().Count(kDie), 3);
  ASSERT_EQ(Ask(CM_RICHMAN_MOVE), 0u);
  const auto move = ann->Await<TSM_RICHMAN_MOVE_RESULT>();
  EXPECT_EQ(int(move.CurPos), Place());
  // The token started at 0, so the throw equals the new place.
  EXPECT_EQ(move.Move, move.CurPos);
  EXPECT_EQ(Her().Count(kDie), 2);
  // Back on the empty start, the token waits for nothing. With the other two dice paid away, the
  // refusal below can only come from the missing dice.
  world->db.Run("UPDATE board_game SET place = 0 WHERE role = ?", Her().role);
  world->lobby.Do("none are left", [&] { Her().Pay({kDie, 2}); });
  EXPECT_NE(Ask(CM_RICHMAN_MOVE), 0u);
}

TEST_F(BoardGame, BeginsAsSoonAsThePlayerReachesItsRank) {
  world->lobby.Do("a lower rank", [&] { Her().SetLevel(5); });
  EXPECT_NE(Ask(CM_RICHMAN_MOVE), 0u);
  ann->Forget();
  world->lobby.Do("a promotion", [&] { Her().SetLevel(12); });
  ann->Settle();
  EXPECT_TRUE(ann->Received(CMD_TYPE_RICHMAN, SM_RICHMAN_INFO));
}

TEST_F(BoardGame, EachPlaceWorksOnce) {
  PutOn(emEventType_Reward);
  EXPECT_NE(Ask(CM_RICHMAN_MOVE), 0u) << "it waits for what lies there";
  ASSERT_EQ(Ask(CM_RICHMAN_EVENT), 0u);
  EXPECT_EQ(Status(), std::uint32_t(emEventStatus_Reward));
  EXPECT_EQ(Her().Count(kCoin), 20);
  EXPECT_EQ(ann->Await<TSM_RICHMAN_PROGRESS>().TotalScore, 20u);
  // Asking again is granted, but brings neither coins nor another reward message.
  EXPECT_EQ(Ask(CM_RICHMAN_EVENT), 0u);
  EXPECT_EQ(Her().Count(kCoin), 20);
  EXPECT_FALSE(ann->Received(CMD_TYPE_RICHMAN, SM_RICHMAN_CELL_REWARD));

  PutOn(emEventType_GoForward);
  const int from = Place();
  Ask(CM_RICHMAN_EVENT);
  EXPECT_GT(Place(), from);
  EXPECT_EQ(ann->Await<TSM_RICHMAN_MOVE_RESULT>().MoveType, std::uint32_t(emMoveType_None));
}

TEST_F(BoardGame, ABattleHoldsTheTokenUntilItIsFoughtBoughtOffOrGivenUp) {
  PutOn(emEventType_BattleCommon);
  EXPECT_NE(Ask(CM_RICHMAN_MOVE), 0u);
  EXPECT_EQ(Ask(CM_RICHMAN_EVENT), 0u);
  EXPECT_EQ(Status(), std::uint32_t(emEventStatus_None));
  EXPECT_NE(Ask(CM_RICHMAN_CELL_REWARD), 0u);
  // One fight fulfils the task, so the claim that was refused above now goes through, once. After
  // that the token is free to move.
  world->lobby.Do("a battle", [&] { Did(Her(), PROTO_TASKCOND::ETaskCondType_FightCount); });
  EXPECT_EQ(Ask(CM_RICHMAN_CELL_REWARD), 0u);
  EXPECT_EQ(Her().Count(kCoin), 20);
  EXPECT_NE(Ask(CM_RICHMAN_CELL_REWARD), 0u);
  EXPECT_EQ(Ask(CM_RICHMAN_MOVE), 0u);

  PutOn(emEventType_BattleRank);
  const std::int64_t gold = Her().Count(2001);
  // Buying off the battle costs 15 gold and completes the task, but doesn't pay it out. Its reward
  // still has to be claimed, so giving up is refused.
  EXPECT_EQ(Ask(CM_RICHMAN_CELLTASK_JUMP), 0u);
  EXPECT_EQ(Her().Count(2001), gold - 15);
  EXPECT_EQ(Status(), std::uint32_t(emEventStatus_Complete));
  EXPECT_NE(Ask(CM_RICHMAN_GIVE_UP), 0u) << "its reward waits";

  PutOn(emEventType_CostSilver);
  EXPECT_EQ(Ask(CM_RICHMAN_GIVE_UP), 0u);
  EXPECT_EQ(Status(), std::uint32_t(emEventStatus_Giveup));
}

TEST_F(BoardGame, TheGoalBringsItsRewardAndANewBoard) {
  world->db.Run("UPDATE board_game SET place = ? WHERE role = ?", Board::kGoal, Her().role);
  EXPECT_NE(Ask(CM_RICHMAN_MOVE), 0u);
  EXPECT_EQ(Ask(CM_RICHMAN_EVENT), 0u);
  EXPECT_EQ(Place(), 0);
  EXPECT_EQ(Her().Count(kCoin), 200);
  EXPECT_EQ(ann->Await<TSM_RICHMAN_INFO>().Reset, 1u);
  const auto claim = [&](std::uint32_t box) {
    return world->lobby.Serve(Her().role, NetProtocolManager::MessageOf(TCM_RICHMAN_PROGRESS_REWARD{.RewardID = box}))
        .granted;
  };
  EXPECT_TRUE(claim(2));
  EXPECT_FALSE(claim(2));
  EXPECT_FALSE(claim(3)) << "that takes more coins";
}

TEST_F(BoardGame, WhatIsntClaimedComesByMail) {
  world->db.Run("UPDATE board_game SET place = ? WHERE role = ?", Board::kGoal, Her().role);
  Ask(CM_RICHMAN_EVENT);
  // A start with 0 seconds ends the running event.
  world->lobby.Do("the end", [&] { world->lobby.Part<Activities>().Start("boardgame", 0); });
  ann->Settle();
  EXPECT_EQ(Her().Count(kDie), 0);
  int prizes = 0, rest = 0;
  for (const auto& mail : world->lobby.Part<Mails>().Of(Her().role)) {
    prizes += mail.template_ == kBoardMail;
    rest += mail.template_ == kBoardRestMail;
  }
  EXPECT_EQ(prizes, 1);
  EXPECT_EQ(rest, 1);
  EXPECT_NE(Ask(CM_RICHMAN_MOVE), 0u);
}

TEST_F(BoardGame, TheGoalCountsEvenIfTheEventEndsBeforeTheTokenArrives) {
  world->db.Run("UPDATE board_game SET place = ? WHERE role = ?", Board::kGoal, Her().role);
  world->lobby.Do("the end", [&] { world->lobby.Part<Activities>().Start("boardgame", 0); });
  ann->Settle();
  EXPECT_NE(Ask(CM_RICHMAN_EVENT), 0u);
  std::uint32_t coins = 0;
  // The goal's 200 coins have to come by mail, although the player never asked for them. They are
  // summed over all mails, so it doesn't matter how they are split.
  for (const auto& mail : world->lobby.Part<Mails>().Of(Her().role))
    for (const auto& one : mail.items) coins += one.id == kCoin ? one.count : 0;
  EXPECT_EQ(coins, 200u);
}
