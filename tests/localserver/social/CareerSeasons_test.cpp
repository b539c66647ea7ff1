/*
 * Checks which seasons a player's career answer lists and which score each one holds. The fixture
 * logs Ann into a world on a stepped clock and asks for her career with the message that a game
 * would send. The tests change her score in the ladder or write season rows straight into the
 * database, then read the answer, in which a later season follows an earlier one.
 */
#include "localserver/activities/Seasons.h"
#include "localserver/match/Ladder.h"
#include "protocol/PROTO_CAREER.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/rig/LobbyClient.h"

#include <algorithm>

using namespace localserver;

namespace career_seasons_test {

using namespace PROTO_CAREER;

struct CareerSeasons : testing::Test {
  // Members are built in this order, so the clock already stands in May 2026 when the world
  // creates Ann's role.
  Clock::Stepped clock{1777636800};  // 1 May 2026
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = ann.OnServer();

  TSM_CAREER Received() {
    // Without this, Await could return the answer to an earlier request.
    ann.Forget();
    ann.Send(PROTO_CMD_TYPE::CMD_TYPE_CAREER, CM_CAREER_REQUEST);
    return ann.Await<TSM_CAREER>();
  }
  static std::uint32_t Value(const TCareerData& data, emCareerProp prop) {
    const auto found = std::ranges::find(data.PropList, std::uint32_t(prop), &TPropData::prop_id);
    // A missing property gives 0 as well, so a test that must tell the two apart has to look at
    // PropList itself.
    return found == data.PropList.end() ? 0 : found->prop_value;
  }
};

TEST_F(CareerSeasons, BeginWithTheMonthInWhichThePlayerCame) {
  constexpr std::uint32_t kMay2026 = 41;
  const TSM_CAREER message = Received();
  ASSERT_EQ(message.CareerList.size(), 1u);
  EXPECT_EQ(message.CareerList[0].SeasonID, kMay2026);
  EXPECT_TRUE(message.CareerList[0].PropList.empty());
}

TEST_F(CareerSeasons, KeepTheirScoreWhenTheyEnd) {
  const Ladder& ladder = world.lobby.Part<Ladder>();
  world.lobby.Do("a battle", [&] { ladder.Change(player, Ladder::kTeam, 340); });
  ASSERT_EQ(Received().CareerList.size(), 2u);
  EXPECT_EQ(Value(Received().CareerList[1], emCareerProp_RankScore), 340u);
  // 31 days after 1 May is 1 June, so the next battle falls into the next season.
  clock.Advance(31 * 86400);
  ann.Turn();
  ann.Settle();
  world.lobby.Do("the next one", [&] { ladder.Change(player, Ladder::kTeam, 5); });
  const TSM_CAREER message = Received();
  ASSERT_EQ(message.CareerList.size(), 3u);
  EXPECT_EQ(Value(message.CareerList[1], emCareerProp_RankScore), 340u);
  // Half of the old score is carried over before the battle counts: 340 / 2 + 5 = 175.
  EXPECT_EQ(Value(message.CareerList[2], emCareerProp_RankScore), 175u);
  EXPECT_EQ(message.CareerList[2].SeasonID, message.CareerList[1].SeasonID + 1);
}

TEST_F(CareerSeasons, ShowAScoreThatSankToNothing) {
  const Ladder& ladder = world.lobby.Part<Ladder>();
  for (const int change : {20, -20}) {
    world.lobby.Do("a battle", [&] { ladder.Change(player, Ladder::kTeam, change); });
    const TSM_CAREER message = Received();
    ASSERT_EQ(message.CareerList.size(), 2u);
    // The property has to be sent with the value 0; leaving it out would keep 20 on the screen.
    ASSERT_EQ(message.CareerList[1].PropList.size(), 1u) << "games keep the last value that they got";
    EXPECT_EQ(message.CareerList[1].PropList[0].prop_value, std::uint32_t(ladder.ScoreOf(player, Ladder::kTeam)));
  }
}

TEST_F(CareerSeasons, OfManyYearsFitIntoTheMessage) {
  const std::int64_t now = world.lobby.Part<Seasons>().Now();
  // 181 seasons with 2 modes and 25 properties make 9,050 rows.
  for (std::int64_t season = now - 15 * 12; season <= now; ++season)
    for (const int mode : {0, 1})
      for (int prop = 1; prop <= 25; ++prop)
        world.db.Run("INSERT INTO career_season VALUES (?, ?, ?, ?, ?)", player.role, season, mode, prop, 2'000'000);
  // Ann's role must be about as old as the rows, or its age could shorten the list before the size
  // limit does.
  world.db.Run("UPDATE role SET created = created - 15 * 365 * 86400");
  EXPECT_EQ(Received().CareerList.size(), 8u * 12 * 2);
}

}  // namespace career_seasons_test
