/*
 * Checks how veterans lead newcomers: asking with an invitation code, agreeing, claiming rewards
 * and parting. The fixture has Ann and Cid as veterans and leaves Ben at his first rank. Its
 * helpers build on each other: Enter and Bind go through Ask, which sends a request and returns
 * the error number, and TakeAll claims every reward and measures the silver gained. Battles and
 * ranks are set directly on the server, while requests come from the clients. The last test covers
 * the codes themselves, without a world.
 */
#include "localserver/social/Comrades.h"

#include "localserver/activities/TaskCounts.h"
#include "localserver/battle/Fights.h"
#include "localserver/social/Friends.h"
#include "localserver/social/InviteCode.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "tests/rig/LobbyClient.h"

#include <set>

namespace {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_SOLDER;

constexpr std::uint32_t kMoney = 2002;

struct ComradesTest : testing::Test {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"}, ben{world, "Ben"}, cid{world, "Cid"};
  // Of looks the players up in the database, so the clients above must have been created first.
  const Player veteran = Of("Ann"), newcomer = Of("Ben"), other = Of("Cid");
  Comrades& comrades = world.lobby.Part<Comrades>();

  ComradesTest() {
    Rise(veteran, 5);
    Rise(other, 6);
  }
  Player Of(const std::string& name) {
    return world.lobby.Of(world.db.First<RoleId>("SELECT id FROM role WHERE name = ?", name).value_or(0));
  }
  void Rise(const Player& player, std::uint32_t rank) {
    world.lobby.Do("a rank", [&] { player.SetLevel(rank); });
  }
  void Fight(int battles, int victories, std::uint32_t kills) {  // battles of the newcomer
    for (int i = 0; i < battles; ++i) {
      // The first battles are won and the rest are lost, as the newcomer's seat keeps its default
      // side.
      BattleResult result{.winner = i < victories ? 0u : 1u};
      result.seats.push_back({.role = newcomer.Uid(), .stats = {{BATTLEPROP::EBattleStatAtkKill, kills}}, .orders = 5});
      world.lobby.Do("a battle", [&] { world.lobby.Part<TaskCounts>().Count(result); });
    }
  }
  // The error number; 0 if the request was granted.
  template <class T> std::uint32_t Ask(LobbyClient& who, T request) {
    // Messages that are still on their way are taken in and dropped first, so an error found below
    // belongs to this request.
    who.Settle();
    who.Forget();
    who.Send(std::move(request));
    who.Settle();
    for (const MessageObject& message : who.received) {
      if (const auto error = message.Rec<TSM_SOLDER_ERROR>()) return error->error;
      // The two protocols each have an error record of the same name. The requests of newcomers
      // for their rewards belong to the second one.
      if (const auto error = message.Rec<PROTO_TASKSOLDER::TSM_SOLDER_ERROR>()) return error->error;
    }
    return 0;
  }
  std::uint32_t Enter(LobbyClient& who, const Player& whose) {
    return Ask(who, TCM_SOLDER_ADD{.invitation_code = InviteCode::Of(whose.role)});
  }
  void Bind(LobbyClient& leads, const Player& whose) {
    // Ben is the one who asks here, whichever veteran leads him.
    EXPECT_EQ(Enter(ben, whose), 0u);
    EXPECT_EQ(Ask(leads, TCM_SOLDER_AGREE{.RoleID = newcomer.Uid()}), 0u);
    EXPECT_EQ(comrades.VeteranOf(newcomer.role), whose.role);
  }
  // Both players claim all rewards. Returns the silver that each gets.
  std::pair<std::int64_t, std::int64_t> TakeAll(LobbyClient& leads, const Player& who) {
    // Rewards that aren't due are refused and change nothing, so the differences show what was
    // really paid: the veteran's silver first, the newcomer's second.
    const std::int64_t before = who.Count(kMoney), own = newcomer.Count(kMoney);
    for (const StdFetter& task : GetMetaDataMap<StdFetter>())
      Ask(leads, TCM_SOLDER_AWARD{.RoleID = newcomer.Uid(), .TaskID = std::uint32_t(task.ID)});
    for (const StdFetterNewuser& task : GetMetaDataMap<StdFetterNewuser>())
      Ask(ben, PROTO_TASKSOLDER::TCM_TASKSOLDER_GETREWARD{.taskstdid = std::uint32_t(task.ID)});
    return {who.Count(kMoney) - before, newcomer.Count(kMoney) - own};
  }
};

using Silver = std::pair<std::int64_t, std::int64_t>;

TEST_F(ComradesTest, EachStepPaysBothOnceWhicheverVeteranLeads) {
  // These battles come before Ben has a veteran. They bring nothing yet, but they count as soon as
  // he has one.
  Fight(5, 5, 0);
  EXPECT_EQ(TakeAll(ann, veteran), Silver(0, 0)) << "they have no veteran";
  Bind(ann, veteran);
  EXPECT_EQ(TakeAll(ann, veteran), Silver(0, 4000)) << "what they have done before counts";
  Rise(newcomer, 3);
  ann.Settle();
  const auto message = ann.Await<TSM_SOLDER_TASK_CHG>();
  EXPECT_EQ(message.RoleID, newcomer.Uid());
  EXPECT_EQ(message.status, 1u);
  EXPECT_EQ(TakeAll(ann, veteran), Silver(2000, 3000));
  // With the five battles before, Ben now has 30 battles, 10 victories and 50 kills.
  Fight(25, 5, 2);
  Rise(newcomer, 8);
  EXPECT_EQ(TakeAll(ann, veteran), Silver(25'000, 58'000));
  EXPECT_EQ(TakeAll(ann, veteran), Silver(0, 0));

  EXPECT_EQ(Ask(ann, TCM_SOLDER_DEL{.RoleID = newcomer.Uid()}), 0u);
  // The first request has ended the bond, so there is nobody left to part from.
  EXPECT_EQ(Ask(ann, TCM_SOLDER_DEL{.RoleID = newcomer.Uid()}), std::uint32_t(eComrade_Gone));
  // What has been paid is remembered beyond the end of a bond. Otherwise two players could part
  // and meet again for the same silver.
  Bind(ann, veteran);
  EXPECT_EQ(TakeAll(ann, veteran), Silver(0, 0)) << "taken in again";
  EXPECT_EQ(Ask(ann, TCM_SOLDER_DEL{.RoleID = newcomer.Uid()}), 0u);
  Bind(cid, other);
  EXPECT_EQ(TakeAll(cid, other), Silver(0, 0)) << "by another veteran";

  const std::int64_t before = veteran.Count(kMoney);
  // Ann claims these after Ben has gone over to Cid, so her progress outlives the bond. The second
  // 20 repeats a claim and pays nothing.
  for (const std::uint32_t box : {20u, 50u, 20u, 100u, 0u, 7u}) Ask(ann, TCM_SOLDER_PROGRESS_AWARD{.Progress = box});
  EXPECT_EQ(veteran.Count(kMoney) - before, 15'000) << "two boxes, once each";
}

TEST_F(ComradesTest, OnlyNewcomersAreLedAndOnlyByVeterans) {
  EXPECT_EQ(Ask(ben, TCM_SOLDER_ADD{.invitation_code = "nobody"}), std::uint32_t(eComrade_NoCode));
  EXPECT_EQ(Enter(ben, newcomer), std::uint32_t(eComrade_NoCode)) << "their own";
  EXPECT_EQ(Enter(ann, newcomer), std::uint32_t(eComrade_NoCode)) << "of rank 1";
  EXPECT_EQ(Ask(ann, TCM_SOLDER_AGREE{.RoleID = newcomer.Uid()}), 504u) << "they haven't asked";
  Bind(ann, veteran);
  EXPECT_EQ(Enter(ben, other), std::uint32_t(eComrade_HasVeteran));
  // At rank 5 Ben can lead others himself, so the next refusal is no longer about his rank: Ann
  // can't follow the player whom she leads.
  Rise(newcomer, 5);
  EXPECT_EQ(Enter(ann, newcomer), std::uint32_t(eComrade_Turned));
  EXPECT_EQ(Enter(cid, newcomer), 0u) << "newcomers with a veteran can also lead others";
  // Cid still has no veteran of his own; it is rank 10 that makes him too old for a first one.
  Rise(other, 10);
  EXPECT_EQ(Enter(cid, veteran), std::uint32_t(eComrade_NotNew));
  EXPECT_EQ(Ask(cid, TCM_SOLDER_AWARD{.RoleID = newcomer.Uid(), .TaskID = 1}), std::uint32_t(eComrade_Gone))
      << "not their newcomer";
}

TEST_F(ComradesTest, WhoHasLostTheirVeteranFindsAnotherOneAtAnyRank) {
  Bind(ann, veteran);
  Rise(newcomer, 10);
  ben.Settle();
  // The record awaited below is also sent at other times, so the earlier ones must go.
  ben.Forget();
  EXPECT_EQ(Ask(ann, TCM_SOLDER_DEL{.RoleID = newcomer.Uid()}), 0u);
  ben.Settle();
  // The game compares this limit with the player's rank, so the server has to send one above 10
  // for Ben.
  EXPECT_GT(ben.Await<TSM_SOLDER_BASE>().NewMaxLevel, 10u) << "their game offers it";
  Bind(cid, other);
}

TEST_F(ComradesTest, AnAgreementEndsTheNewcomersOtherRequests) {
  EXPECT_EQ(Enter(ben, veteran), 0u);
  EXPECT_EQ(Enter(ben, other), 0u);
  EXPECT_EQ(ann.Await<TSM_SOLDER_APPLY_ADD>().RoleID, newcomer.Uid());
  EXPECT_EQ(Ask(ann, TCM_SOLDER_AGREE{.RoleID = newcomer.Uid()}), 0u);
  cid.Settle();
  EXPECT_EQ(cid.Await<TSM_SOLDER_APPLY_DEL>().RoleID, newcomer.Uid());
  // The request is gone on the server too, not just from Cid's list.
  EXPECT_EQ(Ask(cid, TCM_SOLDER_AGREE{.RoleID = newcomer.Uid()}), 504u);
}

TEST_F(ComradesTest, RequestsOfBlockedPlayersArentDelivered) {
  world.lobby.Do("a quarrel", [&] {
    Player angry = veteran;
    world.lobby.Part<Friends>().Block(angry, newcomer.role);
  });
  ann.Settle();
  ann.Forget();
  // Ben gets no error, so he can't tell from the answer that he is blocked.
  EXPECT_EQ(Enter(ben, veteran), 0u);
  ann.Settle();
  EXPECT_FALSE(ann.Received(CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_APPLY_ADD));
}

TEST_F(ComradesTest, WhoBlocksANewcomerHasNoRequestOfThem) {
  EXPECT_EQ(Enter(ben, veteran), 0u);
  ann.Send(PROTO_FRIEND::TCM_FRIEND_BLACK_ADD{.BlackID = newcomer.Uid()});
  EXPECT_EQ(ann.Await<TSM_SOLDER_APPLY_DEL>().RoleID, newcomer.Uid());
}

TEST_F(ComradesTest, FiveAtATime) {
  const auto join = [&](int i) {
    const std::string name = "New" + std::to_string(i);
    // The client leaves at the end of each call, but its bond stays and still fills one of the
    // five places.
    LobbyClient client(world, name);
    EXPECT_EQ(Enter(client, veteran), 0u);
    return Ask(ann, TCM_SOLDER_AGREE{.RoleID = Of(name).Uid()});
  };
  for (int i = 0; i < 5; ++i) EXPECT_EQ(join(i), 0u);
  // Asking a veteran with five newcomers is still granted; it is the agreement that fails, with
  // 505.
  EXPECT_EQ(join(5), 505u);
  EXPECT_EQ(Ask(ann, TCM_SOLDER_DEL{.RoleID = Of("New0").Uid()}), 0u);
  EXPECT_EQ(join(6), 0u);
}

TEST(Comrades, NeedASecondPlayer) {
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  ann.Settle();
  // With nobody else on the server there is no one to lead, so the game isn't told about comrades
  // until Ben arrives.
  EXPECT_FALSE(ann.Received(CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_BASE));
  LobbyClient ben(world, "Ben");
  ann.Settle();
  EXPECT_TRUE(ann.Received(CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_BASE));
  EXPECT_TRUE(ben.Received(CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_BASE));
}

TEST(Comrades, CanBeCreatedByACheat) {
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  Player player = world.lobby.Online().at(0);
  world.lobby.Do("a rank", [&] { player.SetLevel(5); });
  world.lobby.Do("a crowd", [&] { (*world.lobby.FindCheat("people"))(player, {"40"}); });
  EXPECT_GT(world.db.First<int>("SELECT COUNT(*) FROM role"), 35);
  EXPECT_EQ(world.db.First<int>("SELECT COUNT(*) FROM comrade_request"), 1);
  EXPECT_GT(world.db.First<int>("SELECT COUNT(*) FROM friend_request"), 1);
}

TEST(InviteCodes, LeadBackToTheirRole) {
  std::set<char> first;
  // The last number is 32^6 - 1, the largest that six signs of 32 kinds can hold.
  for (const std::int64_t role : {1, 2, 3, 4, 5, 6, 7, 8, 99'999, 1'000'001, (1 << 30) - 1}) {
    const std::string code = InviteCode::Of(role);
    EXPECT_EQ(code.size(), 6u);
    EXPECT_EQ(InviteCode::RoleOf(code), role) << code;
    first.insert(code[0]);
  }
  EXPECT_GT(first.size(), 4u) << "neighbours differ";
  // People type codes with spaces around them and in small letters, and both must be accepted.
  std::string typed = " " + InviteCode::Of(7) + " ";
  for (char& sign : typed) sign = char(std::tolower(sign));
  EXPECT_EQ(InviteCode::RoleOf(typed), 7);
  // These are too short, too long or contain a sign that codes don't have. The last one has a byte
  // outside ASCII, which is negative where char is signed.
  for (const char* wrong : {"", "ABC", "ABCDEFG", "ABCDE0", "ABCDE\xff"})
    EXPECT_EQ(InviteCode::RoleOf(wrong), 0) << wrong;
  // 0 stands for no role in both directions.
  EXPECT_EQ(InviteCode::Of(0), "");
}

}  // namespace
