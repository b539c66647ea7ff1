/*
 * Takes the battle pass and the career through whole months on a server whose clock moves when a
 * test advances it. Cheat lines finish tasks, set levels or begin a season, and requests claim
 * rewards or buy levels, each settled before the test goes on. The results are read in two ways:
 * from the server's own state, and from the last message of a kind that the client got. Both
 * passes live in the same part of the lobby and differ by their `PassKind`.
 */
#include "localserver/activities/Passes.h"

#include "localserver/activities/Seasons.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Charges.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_BATTLEPASS.h"
#include "protocol/PROTO_CAREER.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_GM.h"
#include "protocol/PROTO_TASK_BATTLEPASS.h"
#include "tables/rows_task.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Purchase.h"

#include <algorithm>

using namespace localserver;

namespace passes_test {

namespace Pass = PROTO_BATTLEPASS;
namespace Career = PROTO_CAREER;
namespace CareerPass = PROTO_TASK_BATTLEPASS;
using PROTO_CMD_TYPE::CMD_TYPE_BATTLEPASS;

// Steps of whole days from noon land on noon again, far from the change of day.
constexpr std::int64_t kMay2026 = 1777636800;  // 1 May, at noon
constexpr std::uint32_t kCoins = 2013;

struct PassTest : testing::Test {
  // Declared before the world, so that the server already starts with this clock and is gone
  // before the clock is.
  Clock::Stepped clock{kMay2026};
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = ann.OnServer();
  Passes& passes = world.lobby.Part<Passes>();
  PassTest() {
    // Without a rank there is no pass, as the test with the recruit shows.
    world.lobby.Do("a rank", [&] { player.SetLevel(12); });
  }

  template <class Request> void Ask(Request request) {
    ann.Send(std::move(request));
    ann.Settle();
  }
  void ClaimAll() {
    ann.Send(CMD_TYPE_BATTLEPASS, Pass::CM_TASK_BATTLEPASS_ONEKEY);
    ann.Settle();
  }
  void Cheat(const std::string& line) { Ask(PROTO_GM::TCM_GM{.TextContent = line}); }
  // Goes day by day, so that the server handles each midnight on its own, as it would for a player
  // who stays.
  void Days(int days) {
    for (; days > 0; --days) {
      clock.Advance(86400);
      ann.Turn();
      ann.Settle();
    }
  }
  // Returns an empty record if no such message came, so a check for 0 or for an empty list would
  // pass then as well. Messages pile up until `Forget`.
  template <class Record> Record Last() const {
    Record last;
    for (const MessageObject& message : ann.received)
      if (const auto record = message.Rec<Record>()) last = *record;
    return last;
  }
  std::int64_t Level(PassKind kind = PassKind::Battle) const { return passes.Of(player, kind).level; }
};

TEST_F(PassTest, FourEveningsAWeekReachTheHighestLevel) {
  EXPECT_EQ(Last<Pass::TSM_TASK_LIST>().cur_week, 1u);
  int levelAfterTwoWeeks = 0;
  for (int day = 1; day <= 28; ++day) {
    // In each week the days with the remainders 1, 2, 3 and 0 are played, such as 1, 2, 3 and 7.
    if (day % 7 <= 3) {  // four evenings per week
      Cheat("@task pass");
      ClaimAll();
    }
    if (day == 14) levelAfterTwoWeeks = int(Level());
    // Stops on 28 May, while the fourth week is still open.
    if (day < 28) Days(1);
  }
  EXPECT_EQ(Last<Pass::TSM_TASK_LIST>().cur_week, 4u);
  EXPECT_NEAR(levelAfterTwoWeeks, 16, 2);
  EXPECT_EQ(Level(), 30);
  EXPECT_EQ(Last<Pass::TSM_BATTLEPASS_UPDATE>().exp, 0u) << "there is no next level";
}

TEST_F(PassTest, UnclaimedRewardsAreNotLost) {
  // From 1 May to 28 May, the last day of the fourth week. The tasks are finished there and not
  // claimed.
  Days(27);
  Cheat("@task pass");
  const std::int64_t before = Level();
  Days(1);
  EXPECT_GT(Level(), before) << "tasks of the weeks count when their time is over";
  EXPECT_TRUE(Last<Pass::TSM_TASK_LIST>().task.empty());
  // Read after the weeks have been counted, because the season's mail pays for this level.
  const std::int64_t level = Level();
  // From 29 May to 1 June.
  Days(3);
  EXPECT_EQ(Level(), 1) << "the next season";
  const auto mails = world.lobby.Part<Mails>().Of(player.role);
  const auto mail = std::ranges::find(mails, std::uint32_t(kPassMail), &Mails::Record::template_);
  ASSERT_NE(mail, mails.end());
  const std::int64_t coins = player.Count(kCoins);
  world.lobby.Do("mail", [&] { world.lobby.Part<Mails>().TakeAll(player); });
  EXPECT_EQ(player.Count(kCoins), coins + 20 * level) << "twenty with each level";
}

TEST_F(PassTest, SpecialTasksCountAtTheEndOfTheirWeek) {
  Cheat("@task pass");
  Days(6);
  const Passes::State before = passes.Of(player, PassKind::Battle);
  Days(1);
  const Passes::State after = passes.Of(player, PassKind::Battle);
  // A new level can leave less experience than before, so either of the two may show the gain.
  EXPECT_TRUE(after.level > before.level || after.exp > before.exp);
}

TEST_F(PassTest, FinishedTasksCountForPlayersWhoAreAwayAtTheMonthsEnd) {
  const auto coins = [this] {  // in the season's mail
    std::int64_t all = 0;
    for (const Mails::Record& mail : world.lobby.Part<Mails>().Of(player.role))
      if (mail.template_ == std::uint32_t(kPassMail))
        for (const auto& one : mail.items) all += one.id == kCoins ? one.count : 0;
    return all;
  };
  // To 21 May. The player leaves there and comes back on 5 June, and the clock makes that way in
  // one step, with nobody online when the season ends.
  Days(20);
  Cheat("@task pass");
  ann.Leave();
  ann.Settle();
  clock.Advance(15 * 86400);
  ann.Login();
  ann.Enter();
  ann.Settle();
  EXPECT_GE(coins(), 20 * 8) << "the weekly tasks alone are worth eight levels";
  EXPECT_EQ(Level(), 1);
}

TEST_F(PassTest, WhoeverReturnsHasTheCareerAsItIsNow) {
  ann.Leave();
  ann.Settle();
  // `player` still works without a client. The gain can't be sent to anybody, so the messages
  // after the return have to show it.
  world.lobby.Do("a battle ends meanwhile", [&] { passes.Gain(player, PassKind::Career, 200); });
  ann.Connect();
  ann.Enter();
  EXPECT_GT(Level(PassKind::Career), 1);
  EXPECT_EQ(Last<CareerPass::TSM_TASK_BATTLEPASS>().level, Level(PassKind::Career));
  EXPECT_FALSE(Last<Career::TSM_CAREER_TASK_LIST>().TaskList.empty());
}

TEST_F(PassTest, FinishedWeeklyTasksOfTheCareerCountAtTheirEnd) {
  // The weekly tasks of the career count for those with honour, so it has to be there before they
  // are finished.
  Cheat("@pass 1 career honour");
  Cheat("@task career");
  Days(7);
  EXPECT_GE(Level(PassKind::Career), 4) << "10 tasks with 30 points each, and those of the first day";
  Cheat("@task career");
  // Claims the second week's tasks by hand, so that the end of the week must find nothing left to
  // count.
  Ask(Career::TCM_CAREER_ONEKEY{.task_type = 20});
  const auto exp = [this] { return passes.Of(player, PassKind::Career).exp; };
  const std::int64_t before = exp(), level = Level(PassKind::Career);
  Days(7);
  EXPECT_EQ(Level(PassKind::Career), level);
  EXPECT_EQ(exp(), before) << "claimed ones don’t count again";
}

TEST_F(PassTest, WhatCountsOnTheLastDayBelongsToTheEndedSeason) {
  // To 31 May. The next day is the first of June, and the change of day settles one season and
  // opens another.
  Days(30);
  Cheat("@task career");
  Days(1);
  // The ended season comes as an update and the new one as a whole pass, so both can be told apart
  // after the same midnight.
  const auto ended = Last<CareerPass::TSM_TASK_BATTLEPASS_UPDATE>();
  const auto next = Last<CareerPass::TSM_TASK_BATTLEPASS>();
  EXPECT_GT(ended.level, 1u);
  EXPECT_EQ(next.level, 1u);
  EXPECT_LT(ended.begin_time, next.begin_time) << "else an open pass doesn’t notice the new season";
}

TEST_F(PassTest, RewardsComeOnceAndHonourBringsTheSecond) {
  Cheat("@pass 4");
  const std::int64_t silver = player.Count(kSilver);
  // A reward's id is made of the season's id, the row and the level: 104 is level 4 of the free
  // row, and 204 is level 4 of the row for honour.
  const std::uint32_t set = Last<Pass::TSM_BATTLEPASS_UPDATE>().activity_id * 1000;
  // At level 4 the free rewards of levels 1 and 4 are given. 101 is listed twice and must count
  // once.
  Ask(Pass::TCM_REWARD{.id_list = {set + 101, set + 104, set + 107, set + 204, set + 101}});
  EXPECT_EQ(player.Count(kSilver), silver + 4150 + 4650) << "not of level 7, and nothing for honour";
  Ask(Pass::TCM_REWARD{.id_list = {set + 101, set + 204}});
  EXPECT_EQ(player.Count(kSilver), silver + 4150 + 4650);
  EXPECT_EQ(player.Count(kCoins), 40);
  Cheat("@pass 4 honour");
  Ask(Pass::TCM_REWARD{.id_list = {set + 204}});
  EXPECT_EQ(player.Count(kCoins), 70);
  // 101, 104 and 204 are claimed now, and the requests that were refused or repeated leave no
  // trace.
  EXPECT_EQ(Last<Pass::TSM_BATTLEPASS_UPDATE>().reward_list.size(), 3u);
}

TEST_F(PassTest, GoldBuysLevelsUpToTheLimit) {
  constexpr std::uint32_t kOne = 3, kFive = 4, kHonour = 1;
  world.lobby.Do("gold", [&] { player.Give({kGold, 5000}); });
  const std::int64_t gold = player.Count(kGold);
  // The largest count is there because a sum or a price made of it could wrap around to a small
  // one.
  for (const std::uint32_t count : {0u, 6u, 0xffffffffu}) Ask(Pass::TCM_BUY_LEVEL{.stdID = kOne, .buy_count = count});
  Ask(Pass::TCM_BUY_LEVEL{.stdID = kFive, .buy_count = 2});
  Ask(Pass::TCM_BUY_LEVEL{.stdID = kHonour, .buy_count = 1});
  Ask(Pass::TCM_BUY_LEVEL{.stdID = 99, .buy_count = 1});
  EXPECT_EQ(player.Count(kGold), gold);
  EXPECT_EQ(Level(), 1);
  // The first and second of these are sold: 1 + 3 + 5 = 9. Another pack of five is more than the
  // one allowed, and another three would make six, which was refused above.
  Ask(Pass::TCM_BUY_LEVEL{.stdID = kOne, .buy_count = 3});
  Ask(Pass::TCM_BUY_LEVEL{.stdID = kFive, .buy_count = 1});
  Ask(Pass::TCM_BUY_LEVEL{.stdID = kFive, .buy_count = 1});
  Ask(Pass::TCM_BUY_LEVEL{.stdID = kOne, .buy_count = 3});
  EXPECT_EQ(Level(), 9);
  EXPECT_EQ(player.Count(kGold), gold - 3 * 60 - 270);
  Cheat("@pass 29");
  Ask(Pass::TCM_BUY_LEVEL{.stdID = kOne, .buy_count = 2});
  EXPECT_EQ(Level(), 29) << "there is only one left";
  // Drops the older lists, so that the count below comes from this purchase: 3 + 1 = 4, as the two
  // levels at 29 were refused.
  ann.Forget();
  Ask(Pass::TCM_BUY_LEVEL{.stdID = kOne, .buy_count = 1});
  EXPECT_EQ(Last<Pass::TSM_BATTLEPASS>().buy_list.at(0).count, 4u) << "a change doesn’t raise a count that is known";
}

TEST_F(PassTest, LevelsThatArentThereArentSold) {
  constexpr std::uint32_t kFive = 4;
  world.lobby.Do("gold", [&] { player.Give({kGold, 5000}); });
  const std::int64_t gold = player.Count(kGold);
  Cheat("@pass 26");
  // 26 + 5 = 31 is one more than the highest level. Nothing is sold then, instead of a part for
  // the full price.
  Ask(Pass::TCM_BUY_LEVEL{.stdID = kFive, .buy_count = 1});
  EXPECT_NE(BuyAs(ann, "passlevels", "2|2"), 0) << "eight levels, of which four are left";
  EXPECT_EQ(Level(), 26);
  EXPECT_EQ(player.Count(kGold), gold);
  EXPECT_EQ(BuyAs(ann, "pass", "2|1"), 0);
  // From 25 the same five levels end exactly at 30.
  Cheat("@pass 25");
  Ask(Pass::TCM_BUY_LEVEL{.stdID = kFive, .buy_count = 1});
  EXPECT_EQ(Level(), 30);
}

TEST_F(PassTest, PlayMoneyBuysOnlyWhatWasPaidFor) {
  Charges& charges = world.lobby.Part<Charges>();
  // Checks and completes an order in one go, and returns what `Do` says: false if either step
  // refused it.
  const auto buy = [&](const std::string& item, const std::string& activity) {
    return world.lobby.Do("buy",
                          [&] { charges.Complete(player, charges.CheckOrder(player, item, activity), "order"); });
  };
  EXPECT_FALSE(buy("careerlevels", "2|1")) << "a level of the career instead of honour";
  EXPECT_FALSE(buy("pass", "2|2")) << "the dearer one";
  EXPECT_FALSE(buy("pass", "2|99"));
  EXPECT_FALSE(buy("pass", "2|"));
  EXPECT_FALSE(buy("pass", ""));
  // Eight levels on top of the first make 9, and honour comes with them, so the pass below is
  // refused.
  EXPECT_TRUE(buy("passlevels", "2|2"));
  EXPECT_FALSE(buy("pass", "2|1")) << "they have it";
  EXPECT_EQ(Level(), 9);
  EXPECT_NO_THROW(charges.CheckOrder(player, "careerpasslevels", "2|6")) << "of other games";
  EXPECT_TRUE(buy("careerpass", "4|1|5"));
  EXPECT_TRUE(buy("careerlevels", "4|1|7"));
  EXPECT_TRUE(passes.Of(player, PassKind::Career).honour);
  EXPECT_EQ(Level(PassKind::Career), 2);
  // Starts at 2 because one level has already been bought, and goes on until an order is refused.
  // Nine more make 11.
  int levels = 2;
  while (buy("careerlevels", "4|1|7")) ++levels;
  EXPECT_EQ(levels, 11) << "ten a season, or what the month’s money buys";
}

TEST_F(PassTest, TheCareersWeeksAreForHonour) {
  constexpr std::uint32_t kOfDay = 1, kOfWeek = 11;
  Cheat("@task career");
  // A task of the week can't be claimed without honour, and 999 is no task, so the experience
  // stays at 0.
  Ask(Career::TCM_CAREER_TASK_REWARD{.TaskID = kOfWeek});
  Ask(Career::TCM_CAREER_TASK_REWARD{.TaskID = 999});
  EXPECT_EQ(passes.Of(player, PassKind::Career).exp, 0);
  // Asked for twice and paid once, with 20 points.
  Ask(Career::TCM_CAREER_TASK_REWARD{.TaskID = kOfDay});
  Ask(Career::TCM_CAREER_TASK_REWARD{.TaskID = kOfDay});
  EXPECT_EQ(Last<CareerPass::TSM_TASK_BATTLEPASS_UPDATE>().exp, 20u);
  Ask(Career::TCM_CAREER_ONEKEY{.task_type = 20});
  EXPECT_EQ(Level(PassKind::Career), 2) << "the other five of the day";
  Cheat("@pass 2 career honour");
  // The ten tasks of the week were finished before there was honour and still count: with 30
  // points each they lead from level 2 to 5.
  Ask(Career::TCM_CAREER_ONEKEY{.task_type = 20});
  EXPECT_EQ(Level(PassKind::Career), 5);
}

TEST_F(PassTest, BelowItsRankThereIsNone) {
  LobbyClient ben(world, "Ben");
  ben.Settle();
  // Ann came first, so Ben is the second one online.
  const Player recruit = world.lobby.Online().at(1);
  const std::int64_t silver = recruit.Count(kSilver);
  // The first reward of three different seasons, so that one of them fits whichever of the three
  // is on.
  ben.Send(Pass::TCM_REWARD{.id_list = {1101, 2101, 3101}});
  ben.Settle();
  EXPECT_EQ(recruit.Count(kSilver), silver);
}

TEST_F(PassTest, ASeasonThatBeginsEarlySettlesTheLastOne) {
  Cheat("@pass 10 honour");
  Cheat("@season");
  EXPECT_EQ(Level(), 1);
  EXPECT_EQ(Last<Pass::TSM_BATTLEPASS>().honor_unlock, 0u);
  Cheat("@pass 2");
  Cheat("@season");
  // Each early season settles the one before it, the one with honour and then the one at level 2,
  // so there are two mails.
  const auto mails = world.lobby.Part<Mails>().Of(player.role);
  EXPECT_EQ(std::ranges::count(mails, std::uint32_t(kPassMail), &Mails::Record::template_), 2);
}

}  // namespace passes_test
