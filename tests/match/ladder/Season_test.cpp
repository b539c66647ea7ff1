/*
 * Plays the server and the player of a ranked season: the tests inject season, score and award
 * messages through the rig, then read SeasonDataManager and the panels' text. The single and the
 * team ladder keep separate scores and claimed flags, told apart by Single 1 or 0. Messages come
 * before the window opens, because the ladder shown first depends on the rewards already known.
 */
#include "state/match/ladder/SeasonDataManager.h"

#include "match/queue/MatchTimeUILogic.h"
#include "protocol/PROTO_MATCH.h"
#include "protocol/PROTO_RANK.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "protocol/PROTO_TEAM.h"
#include "social/profile/UserInfoUILogic.h"
#include "state/match/GamePlayType.h"
#include "state/match/MatchDatas.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_SEASON;

struct Season : testing::Test {
  PlayerRig ui;
  // Both are in seconds. Server time is set to kNow before each test, so the time left in a season
  // follows from Receive's last argument.
  static constexpr std::int64_t kNow = 1'935'000'000, kDay = 86400;

  void SetUp() override {
    GlobalDatas::Datas().Uid = "1";
    GlobalDatas::Datas().SetMilitaryrank(12);
    GlobalDatas::Datas().SetCurServerTime(kNow);
  }
  // Sends what a server would send for a season that ends left seconds from now. Settlement lies
  // 600 seconds before the end, so left = 300 puts the present between the two.
  void Receive(std::uint32_t score, std::uint32_t team = 0, std::int64_t left = 9 * kDay) {
    ui.Receive(PROTO_RANK::TSM_RANK_SWITCH{.rank_switch = 1});
    ui.Receive(
        TSM_SEASON_INFO{.SettlementTime = std::uint64_t(kNow + left - 600), .EndTime = std::uint64_t(kNow + left)});
    TSM_SEASON_GRADE_AWARD grades{.GradeScore = score, .GradeScoreTeam = team};
    for (const std::uint32_t grade : {0u, 50u, 100u, 200u, 300u, 500u, 700u, 1000u, 1500u, 2200u}) {
      // Grades 0 and 50 arrive claimed for the single ladder, only 0 for the team. A score of 340
      // thus leaves 100, 200 and 300 to claim, and a team score of 60 leaves 50.
      grades.Award.push_back({.Grade = grade, .Getted = grade < 100});
      grades.AwardTeam.push_back({.Grade = grade, .Getted = grade == 0});
    }
    ui.Receive(std::move(grades));
  }
  void Open() {
    UISubsystem::PushUIPlugin<UserInfoUILogic>();
    ui.Step(0.5);
    ui.Click("LadderAwardButton");
    ui.Step(0.5);
  }
};

TEST_F(Season, GradesAreClaimedByTheirLowestScore) {
  Receive(340, 60);
  EXPECT_TRUE(SeasonDataManager::Ins().IsShowRed());
  Open();
  EXPECT_EQ(ui.Text("LadderAwardPanel/Score"), "340");
  EXPECT_EQ(ui.Text("TaskItem#1/TaskName"), "Silver II");
  ui.Click("TaskItem#1/GetButton");
  const auto claim = ui.Sent<TCM_GET_GRADE_AWARD>();
  ASSERT_TRUE(claim);
  EXPECT_EQ(claim->Grade, 100u);
  EXPECT_EQ(claim->Single, 1u);
  // Plays the server's confirmation. All three reached grades are confirmed, though only the first
  // was clicked, so the list moves on to a grade beyond 340.
  for (const std::uint32_t grade : {100, 200, 300}) ui.Receive(TSM_SEASON_GRADE_AWARD_CHG{.Grade = grade, .Single = 1});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("TaskItem#1/TaskName"), "Gold I") << "the next grade";
  EXPECT_TRUE(SeasonDataManager::Ins().IsShowRed()) << "the reward of the team's grade";
  ui.Click("Tabs/CommonTabItem#2");
  ui.Step(0.2);
  ui.Click("TaskItem#1/GetButton");
  EXPECT_EQ(ui.Sent<TCM_GET_GRADE_AWARD>()->Single, 0u);
  ui.Receive(TSM_SEASON_GRADE_AWARD_CHG{.Grade = 50, .Single = 0});
  EXPECT_FALSE(SeasonDataManager::Ins().IsShowRed());
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Season, AServerMayListOnlyClaimedGrades) {
  // Grades that the message leaves out count as unclaimed: one from 300 is within 340 and must
  // wait for a claim, while one from 500 is still out of reach.
  ui.Receive(TSM_SEASON_GRADE_AWARD{.Award = {{.Grade = 100, .Getted = true}}, .GradeScore = 340});
  for (const TaskData& grade : SeasonDataManager::Ins().GetAwardDataList(SeasonDataManager::Alone)) {
    const auto from = std::uint32_t(GetMetaData<StdSports>(grade.id)->min);
    EXPECT_EQ(grade.status, from == 100 ? kTaskClaimed : from <= 340 ? kTaskWaits : kTaskRuns) << from;
  }
  for (const std::uint32_t grade : {50, 200, 300}) ui.Receive(TSM_SEASON_GRADE_AWARD_CHG{.Grade = grade, .Single = 1});
  EXPECT_FALSE(SeasonDataManager::Ins().IsShowRed()) << "all are claimed now";
}

TEST_F(Season, AGradeWithoutRewardHasNoRedDot) {
  ui.Receive(TSM_SEASON_GRADE_AWARD{.Award = {{.Grade = 0}}, .GradeScore = 40});
  EXPECT_FALSE(SeasonDataManager::Ins().IsShowRed()) << "the player couldn't claim it";
}

TEST_F(Season, TheListOpensWithTheLadderThatHasRewards) {
  // Alone, 40 reaches just grade 0, which is already claimed; the team's 60 reaches 50, which
  // isn't.
  Receive(40, 60);
  Open();
  EXPECT_EQ(ui.Text("LadderAwardPanel/Score"), "60") << "the team's";
}

TEST_F(Season, TheWaitingScreenShowsTheNextGradeExceptInTheLastMinutes) {
  using Data = SeasonDataManager;
  const auto next = [](Data::Ladder ladder = Data::Alone) {
    const auto grade = Data::Ins().NextLadderGradeSportData(ladder);
    return grade ? grade->name : "";
  };
  EXPECT_EQ(next(), "");
  Receive(340, 60);
  EXPECT_EQ(next(), "Gold I");
  EXPECT_EQ(next(Data::Team), "Silver II");
  Receive(2300);
  EXPECT_EQ(next(), "");
  Receive(340, 0, 300);
  EXPECT_EQ(next(), "");
  PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST own{.RoleID = "1", .Time = 0};
  own.Abstract.Make() = {.Level = 12, .rank_single = 340};
  ui.Receive(std::move(own));
  Receive(0);
  EXPECT_EQ(next(), "Gold I") << "before the season's first battle, half of the last score counts";
  Receive(2300);
  // The 340 from the abstract reaches the fifth grade (0, 50, 100, 200, 300); the season's 2300
  // would reach the tenth.
  EXPECT_EQ(Data::HeldGrade(Data::Alone), 5) << "shops don't count the season's best score";
  Receive(340, 0, 300);
  int goes = 0;
  // The callback runs at once for a normal match. For the ladder, with 300 seconds left, it is
  // held back until the player presses OKButton, so the count first stays at 1.
  const auto ask = [&](EMatchMode mode) { Data::CheckRankSeasonIsEnd(std::int64_t(mode), [&goes] { ++goes; }); };
  ask(EMatchMode::EMatchModeNormal);
  EXPECT_EQ(goes, 1);
  ask(EMatchMode::EMatchModeLadder);
  ui.Step(0.5);
  EXPECT_EQ(goes, 1);
  ui.Click("OKButton");
  ui.Step(0.5);
  EXPECT_EQ(goes, 2);
}

TEST_F(Season, LooksGood) {
  ui.Pictures("season", [&] {
    Receive(340, 60);
    Open();
  });
  UISubsystem::ClearAllUI();
  ui.Pictures("ranks", [&] {
    UISubsystem::PushUIPlugin<UserInfoUILogic>();
    ui.Step(0.5);
    ui.Click("RankLine");
    ui.Step(0.5);
    EXPECT_TRUE(ui.Shown("AwardItem#1/Next")) << "the next rank";
  });
  UISubsystem::ClearAllUI();
  ui.Pictures("profile", [&] {
    Receive(340, 60);
    UISubsystem::PushUIPlugin<UserInfoUILogic>();
  });
  UISubsystem::ClearAllUI();
  // With the default nine days left and a score of 340 there is a next grade, which this screen
  // needs in order to show NextGrade.
  ui.Pictures("waiting", [&] {
    Receive(340, 60);
    MatchDatas::Ins().SingleModeSelect = 2;
    UISubsystem::PushUIPlugin<MatchTimeUILogic>(nullptr, GamePlayType::Guide_Game);
    ui.Step(0.5);
    EXPECT_TRUE(ui.Shown("NextGrade"));
  });
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
