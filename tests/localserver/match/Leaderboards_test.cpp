/*
 * Checks what clients are told about the leaderboards and which prize mails a finished week leaves
 * behind. Tests write levels, times, scores or guild rows straight into the world, then either ask
 * for a board through a client or count mails in the lobby. The prize tests depend on order: the
 * scores come first, then the rows are moved into the past, and the mails are counted after a
 * restart.
 */
#include "localserver/battle/Fights.h"
#include "localserver/match/BestTimes.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/PROTO_RANK.h"
#include "tests/rig/KeptWorld.h"

namespace leaderboards_test {

using namespace localserver;
using namespace PROTO_RANK;

struct Leaderboards : KeptWorld {
  // Earlier messages are forgotten before the request, so the awaited result can't belong to a
  // board that was asked for before. The range asks for everything from the first place on.
  TSM_RANK_RESULT Ask(LobbyClient& who, std::uint32_t board, std::vector<std::uint32_t> courses = {}) {
    who.Settle();
    who.Forget();
    who.Send(TCM_RANK_REQUEST{.rank_id = board, .from_idx = 0, .to_idx = 0xffffffff, .param_list = std::move(courses)});
    return who.Await<TSM_RANK_RESULT>();
  }
  // The name must already belong to a role, since the query result is dereferenced.
  Player Of(const std::string& name) {
    return world->lobby.Of(*world->db.First<RoleId>("SELECT id FROM role WHERE name = ?", name));
  }
  // A week has ended in which Ann was the best of two.
  void EndWeek() {
    world->lobby.Do("battles", [&] {
      world->lobby.Part<Scores>().Add(8, Of("Ann").role, 300);
      world->lobby.Part<Scores>().Add(8, Of("Ben").role, 200);
    });
    // The clock isn't touched. The rows are aged instead: the scores move back by one period and
    // every role by seven days, so that both agree on which week has ended.
    world->db.Run("UPDATE score SET period = period - 1 WHERE board = 8");
    world->db.Run("UPDATE role SET day = day - 7");
  }
  std::int64_t Prizes(const std::string& name) {
    const auto mails = world->lobby.Part<Mails>().Of(Of(name).role);
    return std::ranges::count(mails, std::uint32_t(kWeekBestMail), &Mails::Record::template_);
  }
};

TEST_F(Leaderboards, RanksAndCoursesAreOrderedByWhatPlayersHave) {
  LobbyClient ben(*world, "Ben"), eve(*world, "Eve");
  world->lobby.Do("ranks", [&] {
    Of("Ben").SetLevel(9);
    Of("Ann").SetLevel(4);
    Of("Eve").SetLevel(4);
    // Ann and Eve are both at level 4, so these 3 points alone decide that Eve comes second and
    // Ann third.
    Of("Eve").Give({MoneyItem(PROTO_ITEMPACK::CurrencyType_Exp), 3});
    BestTimes& times = world->lobby.Part<BestTimes>();
    times.Note(BestTimes::Race(3), Of("Ann").role, 90'000, 0);
    times.Note(BestTimes::Race(3), Of("Eve").role, 80'000, 0);
    // This slower time must not replace Ann's 90,000, which is read back as her rank_value below.
    // Eve's 80,000 puts her second.
    times.Note(BestTimes::Race(3), Of("Ann").role, 95'000, 0);
  });
  const auto ranks = Ask(*ann, 9);
  ASSERT_EQ(ranks.player_list.size(), 3u);
  EXPECT_EQ(ranks.player_list[0].role_id, Of("Ben").Uid());
  EXPECT_EQ(ranks.player_list[1].role_id, Of("Eve").Uid()) << "the same rank with more experience";
  EXPECT_EQ(ranks.rank_idx, 3u);
  // rank_idx is the place of the player who asks, counted from 1, so the same board gives Ann 3
  // and Ben 1.
  EXPECT_EQ(Ask(ben, 9).rank_idx, 1u);
  const auto course = Ask(*ann, 19, {3});
  ASSERT_EQ(course.player_list.size(), 2u);
  EXPECT_EQ(course.rank_idx, 2u);
  EXPECT_EQ(course.rank_value, 90'000u);
  EXPECT_EQ(course.param_list, std::vector<std::uint32_t>{3});
  EXPECT_TRUE(Ask(*ann, 19, {4}).player_list.empty());
  EXPECT_TRUE(Ask(*ann, 12345).player_list.empty()) << "there is no such board";
}

TEST_F(Leaderboards, OnMondayTheWeeksBestFindTheirPrizesInTheMailOnce) {
  // EndWeek looks Ben up by name, so his role must exist first. The temporary client is gone after
  // this statement.
  LobbyClient(*world, "Ben").Settle();
  EndWeek();
  Restart();
  LobbyClient ben(*world, "Ben");
  EXPECT_EQ(Prizes("Ann"), 1);
  EXPECT_EQ(Prizes("Ben"), 0) << "the last place";
  // The week is still over after a second restart, but it must not be paid again.
  Restart();
  EXPECT_EQ(Prizes("Ann"), 1);
}

TEST_F(Leaderboards, ThePrizeStaysWhenTheLastOneDeletesTheirAccount) {
  {
    LobbyClient ben(*world, "Ben");
    ben.Settle();
    // Ben's score has to be added while his role can still be found by name. Without him Ann is
    // alone on the board, yet she must count as the best of two and not as the last place.
    EndWeek();
    ben.DeleteAccount();
  }
  Restart();
  EXPECT_EQ(Prizes("Ann"), 1);
}

TEST_F(Leaderboards, GuildsAreListedByLevelAndExperience) {
  for (int i = 0; i < 3; ++i) {
    // All three have level 2, so the experience of 0, 10 and 20 decides: Guild2 leads and Guild0
    // comes third.
    world->db.Run("INSERT INTO guild (name, level, exp) VALUES (?, ?, ?)", "Guild" + std::to_string(i), 2, 10 * i);
    // LastId has to be read here, while the guild is the latest row inserted.
    world->db.Run("INSERT INTO guild_member (role, guild) VALUES (?, ?)", 100 + i, world->db.LastId());
    world->db.Run("INSERT INTO role (id, name) VALUES (?, ?)", 100 + i, "Member" + std::to_string(i));
  }
  ann->Send(PROTO_ARMY_FRAME::TCM_RANK_REQUEST{.from_idx = 0, .count = 20});
  const auto guilds = ann->Await<PROTO_ARMY_FRAME::TSM_RANK_RESULT>();
  ASSERT_EQ(guilds.List.size(), 3u);
  EXPECT_EQ(guilds.List[0].Name, "Guild2");
  EXPECT_EQ(guilds.List[2].Rank, 3u);
}

}  // namespace leaderboards_test
