/*
 * Plays battles and seasons for one player and checks her score, the rewards she claims and the
 * mails with prizes. Fight changes the score, Claim asks through the client as a game does, and
 * Next ends the season and waits until that has reached her. A reward that is not claimed before
 * Next comes by mail, so the order of these calls decides what a test finds.
 */
#include "localserver/match/Ladder.h"

#include "localserver/activities/Seasons.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_SEASON.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/KeptWorld.h"

namespace ladder_test {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_SEASON;

struct LadderTest : KeptWorld {
  Ladder& Its() { return world->lobby.Part<Ladder>(); }
  // Ben must have logged in once before, or there is no row to read his id from.
  Player Ben() { return world->lobby.Of(*world->db.First<RoleId>("SELECT id FROM role WHERE name = 'Ben'")); }
  void Fight(int change, Ladder::Kind kind = Ladder::kAlone) {
    world->lobby.Do("a battle", [&] { Its().Change(Her(), kind, change); });
  }
  void Next() {
    Seasons& seasons = world->lobby.Part<Seasons>();
    world->lobby.Do("a month", [&] { seasons.Skip(); });
    // On a busy machine, the server reaches its players in several turns of its loop.
    EXPECT_TRUE(ann->Until([&] { return Her().Tally("season", Period::Ever) == seasons.Now(); }));
  }
  std::uint32_t Claim(std::uint32_t grade, Ladder::Kind kind = Ladder::kAlone) {  // the error, or 0
    // Old messages are dropped first, so that an earlier error isn't taken for the answer to this
    // claim. Success shows only by no error having come.
    ann->Settle();
    ann->Forget();
    ann->Send(TCM_GET_GRADE_AWARD{.Grade = grade, .Single = kind});
    ann->Settle();
    return ann->Received(CMD_TYPE_SEASON, SM_SEASON_ERROR) ? ann->Await<TSM_SEASON_ERROR>().error : 0;
  }
  std::vector<std::uint32_t> Prizes() {  // templates of the prize mails
    std::vector<std::uint32_t> prizes;
    for (const auto& mail : world->lobby.Part<Mails>().Of(Her().role))
      if (mail.template_ == kLadderMail || mail.template_ == kGradeMail) prizes.push_back(mail.template_);
    return prizes;
  }
};

TEST_F(LadderTest, AGradeIsRewardedOnceASeasonAndOnlyAfterABattle) {
  EXPECT_EQ(Claim(0), eSign_NotNow) << "the lowest brings nothing";
  Fight(120);
  const std::int64_t silver = Her().Count(kSilver);
  // With 120 points the grade at 50 is open, once. 200 is out of reach, and 51 is no grade at all.
  EXPECT_EQ(Claim(50), 0u);
  EXPECT_EQ(Claim(50), eSign_NotNow);
  EXPECT_EQ(Claim(200), eSign_NotNow);
  EXPECT_EQ(Claim(51), eSign_NotNow);
  EXPECT_EQ(Claim(50, Ladder::kTeam), eSign_NotNow) << "only the single ladder was played";
  EXPECT_EQ(Her().Count(kSilver), silver + 2000);
  Fight(60, Ladder::kTeam);
  EXPECT_EQ(Claim(50, Ladder::kTeam), 0u);
  EXPECT_EQ(Its().ScoreOf(Her(), Ladder::kAlone), 120);
  Next();
  // A new season starts with half the score: 120 becomes 60.
  EXPECT_EQ(Its().ScoreOf(Her(), Ladder::kAlone), 60);
  EXPECT_EQ(Claim(50), eSign_NotNow) << "not before a battle";
  // A lost battle counts as well, and the 55 points left are still enough for the grade at 50.
  Fight(-5);
  EXPECT_EQ(Claim(50), 0u);
  Next();
  Next();
  // Halves are rounded down: 55 becomes 27, then 13.
  EXPECT_EQ(Its().ScoreOf(Her(), Ladder::kAlone), 13);
}

TEST_F(LadderTest, WhatWasntClaimedComesByMailOnce) {
  // Reaches the grades at 50 and 100. Only 100 is claimed, so the mail brings the 2000 for 50.
  Fight(120);
  EXPECT_EQ(Claim(100), 0u);
  Next();
  Restart();  // as after a crash
  EXPECT_EQ(Prizes(), std::vector<std::uint32_t>{kGradeMail}) << "and no prize for being the only one there";
  const auto mail = world->lobby.Part<Mails>().Of(Her().role).front();
  ASSERT_EQ(mail.items.size(), 1u);
  EXPECT_EQ(mail.items[0].count, 2000u);
  Restart();
  Next();
  EXPECT_EQ(Prizes().size(), 1u) << "no battle since then";
}

TEST_F(LadderTest, AGradeThatIsLostAgainKeepsItsReward) {
  // The highest score counts: 115 opens the grade at 100, although 95 are left when she claims it.
  // Later she rises to 215, which opens 200, and falls back to 115.
  Fight(115);
  Fight(-20);
  EXPECT_EQ(Its().ScoreOf(Her(), Ladder::kAlone), 95);
  EXPECT_EQ(Claim(100), 0u);
  Fight(120);
  Fight(-100);
  Next();
  EXPECT_EQ(Prizes(), std::vector<std::uint32_t>{kGradeMail});
  const auto items = world->lobby.Part<Mails>().Of(Her().role).front().items;
  const auto silver = std::ranges::find(items, kSilver, &PROTO_EMAIL::TItemInfo::id);
  ASSERT_NE(silver, items.end());
  EXPECT_EQ(silver->count, 2000u + 4000u) << "for 50 and for 200 points";
  // 115 points have become 57, and 62 after this battle; the height of the last season no longer
  // helps.
  Fight(5);
  EXPECT_EQ(Claim(100), eSign_NotNow) << "a new season";
}

TEST_F(LadderTest, ThePlacesOfASeasonBringTheirPrizes) {
  Fight(300);
  EXPECT_EQ(world->lobby.Part<Scores>().Of(21, Her().role).place, 1u);
  {
    // Ben's client is gone again before the season ends.
    LobbyClient ben(*world, "Ben");
    world->lobby.Do("a battle", [&] { Its().Change(Ben(), Ladder::kAlone, 20); });
  }
  Next();
  // Neither another season without battles nor a restart may bring the prize a second time.
  Next();
  Restart();
  const auto prizes = Prizes();
  EXPECT_EQ(std::ranges::count(prizes, std::uint32_t(kLadderMail)), 1);
  LobbyClient ben(*world, "Ben");
  const auto mails = world->lobby.Part<Mails>().Of(Ben().role);
  EXPECT_EQ(std::ranges::count(mails, std::uint32_t(kLadderMail), &Mails::Record::template_), 0) << "the last place";
}

}  // namespace ladder_test
