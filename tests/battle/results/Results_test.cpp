/*
 * Opens the screens that follow a battle with made-up reports and checks what they show, send and
 * leave behind. A report has to reach BattleReportDataManager before its screen is pushed, through
 * the rig's constructor, Receive or an assignment. Step then lets time pass, because bars, rewards
 * and countdowns run by the clock, and many checks depend on how much of it has gone by. Other
 * answers, such as profiles and rankings, may arrive while the screen is open. A few tests call
 * the functions behind the bars directly, with small tables of their own.
 */
#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/results/GradeBar.h"
#include "battle/results/ShowResults.h"
#include "battle/results/pve/BattleReports.h"
#include "battle/results/pve/EndlessResults.h"
#include "battle/results/pve/PveResults.h"
#include "battle/results/pve/RaceResults.h"
#include "battle/results/pvp/BattleResultMainUILogic.h"
#include "core/state/ArenaMatch.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "net/codec/SerializeUtil.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ERROR.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_MATCH.h"
#include "protocol/PROTO_REPORT.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "protocol/tables.h"
#include "rules/lobby/Errors.h"
#include "state/lobby/CustomParams.h"
#include "state/lobby/GuideDatas.h"
#include "state/match/pve/PVEDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "tables/rows_activity.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"
#include "tests/rig/ReportRig.h"
#include "tests/rig/ScreenChecks.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>

// Used only as a template argument, for which a declaration is enough.
class ShareMVPUILogic;

namespace {

// Waits just long enough for the screen to be there while its rewards are still hidden. Tests that
// count them at once rely on this.
void Open(UiRig& ui) {
  UISubsystem::PushUIPlugin<BattleResultMainUILogic>();
  ui.Step(0.7);
}

// The server's answer with the player's own profile.
void Introduce(PlayerRig& ui) {
  PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST self{.RoleID = "Ann", .Time = 0};
  self.Abstract.Make() = {.RoleName = "Ann", .rank_count = 61, .rank_win = 34};
  ui.Receive(std::move(self));
}

// Gives 0 for a missing grid too, so a zero alone doesn't prove that the grid is there.
int Revealed(UiRig& ui) {
  int count = 0;
  if (const auto grid = ui.Find("ItemGrid"))
    for (const auto& item : grid->Children()) count += item->ActiveSelf();
  return count;
}

}  // namespace

TEST(Results, RewardsAppearOneByOneAfterTheBar) {
  // The last two numbers are the player's rank and the experience before the gain, the same that
  // MilitaryRankRuns gets below.
  ReportRig ui({.experience = 300, .items = 3}, 5, 60);
  Open(ui);
  EXPECT_TRUE(ui.Shown("MainVictorySprite"));
  EXPECT_FALSE(ui.Shown("MainFailSprite"));
  EXPECT_EQ(ui.Text("JihuiValue"), "6");
  EXPECT_EQ(Revealed(ui), 0);
  // One sign for each of the three items holds its place until the item appears.
  EXPECT_TRUE(ui.Shown("Place3") && !ui.Shown("Place4")) << "signs promise them";
  ui.Step(5);
  EXPECT_FALSE(ui.Shown("Place1"));
  EXPECT_EQ(ui.Text("AddExpLabel"), "+300");
  // The last run of the bar tells where it ends, so the expected text follows the rank table.
  EXPECT_EQ(ui.Text("ExpLabel"), MilitaryRankRuns(5, 60, 300).back().reached);
  EXPECT_EQ(Revealed(ui), 3);
  ui.Click("QuitBtn");
  ui.Step(0.5);
  // Closing also drops the report; otherwise it would still count as waiting to be shown.
  EXPECT_FALSE(BattleReportDataManager::Ins().IsHaveReportData());
  EXPECT_FALSE(ui.Shown("BattleResultFrame"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Results, SwitchingTabsShowsAllRewards) {
  ReportRig ui({.won = false, .experience = 2000, .items = 5}, 5, 60);
  Open(ui);
  EXPECT_TRUE(ui.Shown("MainFailSprite"));
  ui.Step(2);  // the bar runs
  ui.Click("WarStatisticsBtn");
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("NormalModeBattle"));
  EXPECT_FALSE(ui.Shown("NormalModeAward"));
  ui.Click("OneselfStatisticsBtn");
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("OneSelfSatitstics"));
  EXPECT_EQ(ui.Text("DamageView/Labelitem#1"), L("EBattleStatJQAtkOut")) << "also weapons that did none";
  EXPECT_EQ(ui.Text("DamageView/Labelitem#10"), L("ID_BattleOtherDamage")) << "the lines add up to the total";
  ui.Click("AwardStatisticsBtn");
  // Far too short for the bar and five items: leaving the tab must have brought both to their end.
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("ExpLabel"), MilitaryRankRuns(5, 60, 2000).back().reached);
  EXPECT_EQ(Revealed(ui), 5);
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Results, AreSharedUnlessTheServerHasSwitchedThatOff) {
  ReportRig ui;
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  Open(ui);
  EXPECT_TRUE(ui.Shown("ShareBtn"));
  CustomParams::Ins().ListCustomParam = {{.param_id = 8, .param_list = {"0"}}, {.param_id = 9, .param_list = {"0"}}};
  // The parameters have changed behind an open screen, which only looks at them again when it
  // reloads.
  UISubsystem::GetUI<BattleResultMainUILogic>()->ReloadDatas();
  EXPECT_FALSE(ui.Shown("ShareBtn"));
}

TEST(Results, ExplainTheBadgesOfTheBestIfAnybodyHasOne) {
  for (const bool scored : {true, false}) {
    ReportRig ui;
    auto report = SampleReport{.mode = EMatchMode::EMatchModeCustom}.Make();
    for (auto& player : report.reports)
      if (!scored) player.mvp = 0;
    // Replaces the rig's report. A custom battle opens with the list of players, so no tab has to
    // be clicked.
    ui.Receive(std::move(report));
    Open(ui);
    ui.Step(1);
    EXPECT_TRUE(ui.Shown("RankModeBattle"));
    EXPECT_EQ(ui.Shown("MvpDes"), scored);
  }
}

TEST(Results, AreStillThereAfterAnotherScreen) {
  ReportRig ui;
  Open(ui);
  ui.Step(1);
  ASSERT_TRUE(ui.Shown("NormalModeAward/TotalValue"));
  UISubsystem::PushUIPlugin<ShareMVPUILogic>();
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("NormalModeAward/TotalValue"));
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("NormalModeAward/TotalValue"));
  // Second round with another tab: coming back must not lead to the first one again.
  ui.Click("WarStatisticsBtn");
  ui.Step(1);
  UISubsystem::PushUIPlugin<ShareMVPUILogic>();
  ui.Step(1);
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("NormalModeBattle")) << "at the tab that was open";
}

TEST(Results, MissionsTellTheLimitsAndWhatWasReached) {
  ReportRig ui;
  PROTO_ARENA_LOADING::TEscortRule rule;  // the limits come before the battle
  // Limits and results are matched by id and not by position. The report has only id 1, so the
  // first limit, 50, must not be the one shown.
  rule.purpose = {{.id = 3, .p = 50}, {.id = 1, .p = 12}};
  PVEDataManager::Ins().SM_escortRule = rule;
  PROTO_ARENA_LOGIC::TSM_PVE_REPORT convoy{.matchMode = 4, .difficultLevel = 2, .success = true};
  convoy.reports = SampleReport{.players = 4}.Make().reports;
  convoy.escort.emplace_back().purpose = {{.id = 1, .p = 6, .success = true}};
  ui.Receive(convoy);
  UISubsystem::PushUIPlugin<ArenaPveReportUI>();
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("ConditionText"), "Vehicles lost, at most 12");
  EXPECT_EQ(ui.Text("ValueText"), "6");
}

// The result of a convoy waits behind that of another battle.
TEST(Results, EachShowsItsOwnPlayers) {
  // Nine players here and two in the convoy: a third player on the screen proves that the list
  // belongs to this battle.
  ReportRig ui({.players = 9});
  PROTO_ARENA_LOGIC::TSM_PVE_REPORT convoy{.matchMode = 4, .difficultLevel = 1};
  convoy.reports = SampleReport{.players = 2}.Make().reports;
  ui.Receive(convoy);
  Open(ui);
  ui.Step(1);
  ui.Click("WarStatisticsBtn");
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("ThirdPlayer"));
  EXPECT_TRUE(ui.Shown("Heads"));  // heading of the list with the other players
}

TEST(Results, TheBestOfTheWeekHaveNames) {
  ReportRig ui;
  Open(ui);
  const auto receiveName = [](const char* role, const char* name) {
    PROTO_ROLEABSTRACT::stRoleAbstract about;
    about.RoleName = name;
    OtherRoles::Ins().AddRoleAbstract(role, &about);
  };
  PROTO_RANK::TSM_WEEK_RESULT week;
  week.kill_top.Make() = {.role_id = "7", .value = 9, .vehicle_id = 110024};
  week.hurt_top.Make() = {.role_id = "8", .value = 48200, .vehicle_id = 110025};
  ui.Receive(week);
  receiveName("7", "Bo");
  // One name isn't enough: the line stays empty until both are known.
  EXPECT_EQ(ui.Text("CommonData"), "");
  receiveName("8", "Cleo");
  EXPECT_EQ(ui.Text("CommonData"), "Best of this week: Bo destroyed 9 with Kestrel  ·  Cleo dealt 48200 with Bulwark");
}

TEST(Results, ABarRunsThroughTheRanksThatWereGained) {
  UiRig ui;
  // Rank 2 needs no experience and is passed at once. Rank 4 is the last.
  const TestTables tables(
      {{&StdRoleInfo::kClass, "rank exp rankname iconname\n1 100 A a\n2 0 B b\n3 50 C c\n4 10 D d\n"}});
  // The expected runs come from functions, because a constexpr array can't hold vectors with
  // memory of their own.
  static constexpr struct {
    std::uint32_t rank, before, gain;
    std::vector<std::pair<float, float>> (*runs)();
    const char* reached;
  } kCases[] = {
      {1, 20, 30, [] { return std::vector<std::pair<float, float>>{{0.2f, 0.5f}}; }, "50/100"},
      {1, 20, 90, [] { return std::vector<std::pair<float, float>>{{0.2f, 1.f}, {1.f, 1.f}, {0.f, 0.2f}}; }, "10/50"},
      {1, 0, 900, [] { return std::vector<std::pair<float, float>>{{0.f, 1.f}, {1.f, 1.f}, {0.f, 1.f}}; }, "50/50"},
      {4, 4, 900, [] { return std::vector<std::pair<float, float>>{{1.f, 1.f}}; }, "10/10"},
  };
  for (const auto& one : kCases) {
    SCOPED_TRACE(one.gain);
    // With 20 of 100 and a gain of 90, the bar fills from 0.2, shows rank 2 as full, and ends in
    // rank 3 with the remaining 10 of 50. A gain that is too large stops at a full bar: 900 from
    // rank 1 ends at 50/50 in rank 3.
    const auto runs = MilitaryRankRuns(one.rank, one.before, one.gain);
    std::vector<std::pair<float, float>> fills;
    for (const ExpAniEvent& run : runs) fills.push_back({run.start, run.end});
    EXPECT_EQ(fills, one.runs());
    EXPECT_EQ(runs.back().reached, one.reached);
  }
  // A report that comes after a restart only knows where the gain has led.
  for (const auto& [rank, experience, gain] : {std::array{3u, 20u, 5u}, {3u, 20u, 60u}}) {
    // Goes back by the gain. From 20 in rank 3, a gain of 60 leads through rank 2 to 60 in rank 1,
    // as 60 + 60 - 100 = 20.
    const RankProgress before = RankBefore({rank, experience}, gain);
    // Pairs compare the rank first, so 60 in rank 1 is less than 20 in rank 3.
    EXPECT_LT(std::pair(before.rank, before.experience), std::pair(rank, experience));
    const auto runs = MilitaryRankRuns(before.rank, before.experience, gain);
    EXPECT_TRUE(runs.back().reached.starts_with(Format("{0}/", experience))) << runs.back().reached;
  }
  // A rank outside the table gives no runs, so their last one can't be taken without a check.
  EXPECT_TRUE(MilitaryRankRuns(9, 0, 10).empty());
}

TEST(Results, TheListOpensAtThePlayersOwnRow) {
  ReportRig ui({.place = 17});
  Open(ui);
  ui.Step(1);
  ui.Click("WarStatisticsBtn");
  ui.Step(0.3);
  bool found = false;
  for (const auto& row : ui.Find("Grid")->Children()) {
    const auto self = UIBinding::GetUIGameObject(row, "Self");
    // Only an active row counts: the mark must be on a row that is in use, without any scrolling
    // by the test.
    found = found || (row->ActiveSelf() && self && self->ActiveSelf());
  }
  EXPECT_TRUE(found);
}

TEST(Results, ALadderScoreMovesThroughItsGrades) {
  UiRig ui;
  const TestTables tables({{&StdSports::kClass, "id min max icon name\n1 0 99 a A\n2 100 199 b B\n3 200 200 c C\n"}});
  using Runs = std::vector<std::tuple<float, float, int>>;
  static constexpr int kRises = ExpAniEvent::kRises, kFalls = ExpAniEvent::kFalls;
  // A grade's bar is measured up to the beginning of the next, so 99 fills 0.99 of it. From 199
  // one more point enters the last grade, which has a single score and is full at once. Losing 199
  // empties the bar, then runs the lower grade's bar from full to empty.
  const struct {
    int score, change;
    Runs runs;
  } cases[] = {{0, 99, {{0.f, 0.99f, 0}}},  // the next grade begins at 100
               {199, 0, {{0.99f, 0.99f, 0}}},
               {0, 199, {{0.f, 1.f, 0}, {0.f, 0.99f, kRises}}},
               {199, 1, {{0.99f, 1.f, 0}, {1.f, 1.f, kRises}}},
               {199, -199, {{0.99f, 0.f, 0}, {1.f, 0.f, kFalls}}},
               {199, 2, {}}};  // there is no grade above
  for (const auto& one : cases) {
    SCOPED_TRACE(one.change);
    Runs runs;
    for (const ExpAniEvent& run : LadderRuns(one.score, one.change, false))
      runs.emplace_back(run.start, run.end, int(run.begins));
    EXPECT_EQ(runs, one.runs);
  }
  // The label counts to 100, where the next grade begins, and not to this grade's maximum of 99.
  EXPECT_EQ(LadderRuns(0, 20, false).front().reached, "20/100");
}

TEST(Results, EveryModeHasItsPanels) {
  // The panel a mode opens with, and the one behind the tab of the players. It is empty for custom
  // battles, which begin with the players and have no second panel to check.
  static constexpr struct {
    EMatchMode mode;
    const char *first, *players;
  } kCases[] = {{EMatchMode::EMatchModeNormal, "NormalModeAward", "NormalModeBattle"},
                {EMatchMode::EMatchModeLadder, "RankModeAward", "RankModeBattle"},
                {EMatchMode::EMatchModeCustom, "RankModeBattle", ""},
                {EMatchMode::EMatchModeNormalScuffle, "NormalModeAward", "NormalMvpStatistics"}};
  for (const auto& [mode, first, players] : kCases) {
    SCOPED_TRACE(first);
    ReportRig ui({.mode = mode, .won = false});
    Open(ui);
    EXPECT_TRUE(ui.Shown(first));
    // The profile comes while the screen is open, and only ranked battles add a line from it.
    Introduce(ui);
    EXPECT_EQ(ui.Shown("RankTimes"), mode == EMatchMode::EMatchModeLadder);
    ui.Step(1);
    if (*players) ui.Click("WarStatisticsBtn");
    ui.Step(4);
    EXPECT_TRUE(!*players || ui.Shown(players));
    EXPECT_EQ(ui.Shown("MyRankmean"), mode == EMatchMode::EMatchModeLadder) << "nobody has a ranked score";
    // The report says lost for all modes, but in a melee the place decides and not the side.
    EXPECT_EQ(ui.Shown("MainVictorySprite"), mode == EMatchMode::EMatchModeNormalScuffle);
    EXPECT_EQ(ui.Problems(), "");
  }
}

TEST(Results, OfAMeleeCelebrateTheUpperHalf) {
  // The limit lies between 4 and 5, half of the eight players.
  for (const int place : {1, 4, 5, 8}) {
    ReportRig ui({.mode = EMatchMode::EMatchModeNormalScuffle, .players = 8, .place = place});
    Open(ui);
    ui.Step(0.5);
    const char* const title = place <= 4 ? "MainVictorySprite" : "MainFailSprite";
    EXPECT_TRUE(ui.Shown(title)) << place;
    EXPECT_TRUE(ui.Text(title).starts_with("Place " + std::to_string(place))) << ui.Text(title);
  }
}

TEST(Results, OfRankedBattlesShowAllThatTheyBrought) {
  ReportRig ui({.mode = EMatchMode::EMatchModeLadder, .items = 0});
  Open(ui);
  ui.Step(6);
  EXPECT_EQ(ui.Text("GoldAward/TotalLabel"), "Silver");
  EXPECT_EQ(ui.Text("ExpAward/TotalLabel"), "Experience");
  // The report has no items, yet the honour gained takes a place in their grid.
  EXPECT_EQ(ui.Text("ItemGrid/ItemName"), "Honour");
}

TEST(Results, OfRankedBattlesSayWhatHasIncreasedTheHonour) {
  // The line is worked out backwards from the total: 30 / 1.2 = 25 before the increase. If the
  // vehicle brought it, only the part above 1 is named, 0.2.
  for (const auto& [vehicle, line] : {std::pair(false, "Honour\n25 x1.2"), std::pair(true, "Honour\nVehicle x0.2")}) {
    ReportRig ui({.mode = EMatchMode::EMatchModeLadder, .items = 0});
    // A changed copy of the rig's own report, which replaces the first when it is received.
    auto report = *BattleReportDataManager::Ins().ArenaReportData;
    for (auto& player : report.reports) {
      player.incRankMoney = 30;
      player.rankMoneyBL = 1.2f;
      player.vehicleRankMoney = vehicle;
    }
    ui.Receive(report);
    Open(ui);
    ui.Step(6);
    EXPECT_EQ(ui.Text("ItemGrid/ItemName"), line);
    EXPECT_EQ(ui.Text("ItemGrid/ItemCount"), "30");
  }
}

TEST(Results, OfRankedBattlesIncludeTheMultiplier) {
  constexpr struct {
    EMatchMode mode;
    float times;
    // In a normal battle 2.5 is cut to 2 and applies to the base alone: 100 * 2 + 25 = 225. In a
    // ranked one the base already contains the factor, so the sum is 100 + 25 = 125 and the factor
    // is only shown.
    const char *total, *shown;
  } kCases[] = {{EMatchMode::EMatchModeNormal, 2.5f, "225", "x2"}, {EMatchMode::EMatchModeLadder, 1.5f, "125", "x1.5"}};
  for (const auto& one : kCases) {
    ReportRig ui({.mode = one.mode, .items = 0});
    auto report = *BattleReportDataManager::Ins().ArenaReportData;
    for (auto& player : report.reports) player.exp.Make() = {.base = 100, .mvp = 25, .beilv = one.times};
    ui.Receive(report);
    Open(ui);
    EXPECT_EQ(ui.Text("ExpAward/TotalValue"), one.total);
    EXPECT_EQ(ui.Text("ExpAward/BaseTimes"), one.shown);
    EXPECT_EQ(ui.Problems(), "");
  }
}

TEST(Results, HaveRoomForEveryBonusAndItem) {
  ReportRig ui;
  auto report = *BattleReportDataManager::Ins().ArenaReportData;
  for (auto& player : report.reports) {
    player.itemRewards.clear();
    // Ten items and five bonuses, so that grid and list both have more to hold than usual.
    for (const std::uint32_t item : {1000, 1001, 1002, 1003, 1004, 3101, 3103, 3104, 6111, 6112})
      player.itemRewards.push_back({.itemId = item, .count = 1});
    auto& experience = player.exp.Make();
    experience.base = experience.mvp = 10;
    experience.stat = 35;
    experience.bonus.clear();
    for (int i = 0; i < 5; ++i) experience.bonus.push_back({.name = "ID_BattleFirstVictory", .amount = 5});
  }
  ui.Receive(report);
  Open(ui);
  // Long enough for the bar and for ten items, one after the other.
  ui.Step(9);
  EXPECT_EQ(Revealed(ui), 10);
  ui.Picture("bonuses");
  // Gives a widget's rectangle on the screen. The name must exist, as nothing is checked here.
  const auto area = [&ui](const char* name) { return ScreenChecks::OnScreen(*ui.Find(name)->Get<engine::Widget>()); };
  EXPECT_TRUE(ScreenChecks::Holds(area("ItemGrid"), area("ItemGrid/Item#10"), 1)) << "or it can't be scrolled to";
  // Heights count downwards, so the end of the list must not lie below the top of the experience.
  EXPECT_LE(area("AwardList").y + area("AwardList").height, area("ExpAward").y) << "or the lines cover the items";
}

// Other servers leave out the score before the battle, and the country of players who haven't chosen any.
TEST(Results, TheLadderScoreMayComeWithThePlayersSummary) {
  ReportRig ui({.mode = EMatchMode::EMatchModeLadder, .items = 0});
  auto report = *BattleReportDataManager::Ins().ArenaReportData;
  for (auto& player : report.reports) {
    // A score of 0 stands for one that wasn't sent. The profile below supplies it, and holds the
    // score after the battle: 420 is shown, without adding the 20 again.
    player.rankScore = 0;
    player.incRankScore = 20;
    player.countryId = 0;
  }
  ui.Receive(report);
  Open(ui);
  PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST self{.RoleID = "Ann", .Time = 0};
  self.Abstract.Make() = {.RoleName = "Ann", .rank = 420, .rank_single = 420};
  ui.Receive(std::move(self));
  ui.Step(4);
  EXPECT_EQ(ui.Text("RankModeAward/ExpLabel"), "420/500");
  ui.Click("WarStatisticsBtn");
  ui.Step(1);
  const Ref<engine::Node> flag = ui.Find("RankModeBattle/Flag");
  ASSERT_TRUE(flag);
  // Without a country the row still gets a flag instead of an empty space.
  EXPECT_EQ(flag->Get<engine::Sprite>()->sprite, "flag_16");
}

TEST(Results, OfDesertersAreDefeats) {
  for (const bool left : {true, false}) {  // other servers may keep the number after an earlier battle
    ReportRig ui({.mode = EMatchMode::EMatchModeLadder, .items = 0});
    auto report = *BattleReportDataManager::Ins().ArenaReportData;
    for (auto& player : report.reports) {
      // Set in both rounds, but a defeat is shown only if the score has fallen too, since the
      // number alone may come from an earlier battle.
      player.deserterLevel = player.roleID == "Ann";
      // Without honour there is nothing in the grid, so the text that explains this appears.
      player.incRankMoney = 0;
      if (left) player.incRankScore = -17;
    }
    ui.Receive(report);
    Open(ui);
    EXPECT_EQ(ui.Shown("MainFailSprite"), left) << "their side has won";
    EXPECT_EQ(ui.Text("RankModeAward/NoAward"), L(left ? "ID_LeftIsLost" : "ID_BattleNoItems"));
  }
}

// Our server gives them the next rank, whatever the experience.
TEST(Results, LeadNewPlayersToTheRankThatTheyWereGiven) {
  // The rig starts at 60 in rank 2 and gains 120. If the rank stays, the bar ends at 180 of 900.
  // If rank 3 was given, it must end there at 0, though 180 would never have filled rank 2.
  for (const auto& [rank, reached] : {std::pair(2u, "180/900"), {3u, "0/1200"}}) {
    ReportRig ui({.experience = 120}, 2, 60);
    GlobalDatas::Datas().SetMilitaryrank(rank);
    // Set before the screen opens, as the present rank and experience decide where the bar has to
    // end.
    if (rank > 2) GlobalDatas::Datas().Exp = 0;
    Open(ui);
    ui.Step(7);
    EXPECT_EQ(ui.Text("ExpLabel"), reached);
    EXPECT_EQ(Revealed(ui), 3);
  }
}

TEST(Results, OfOtherServersMayNumberAllPlayersAndLeaveTheBattleNameless) {
  ReportRig ui;
  auto report = *BattleReportDataManager::Ins().ArenaReportData;
  report.battleID = "";
  // Every player gets a number, so one that isn't zero doesn't yet mean the best; that is the
  // player with 1.
  for (std::uint32_t place = 0; auto& player : report.reports) player.mvp = ++place;
  ui.Receive(report);
  EXPECT_EQ(BattleReportDataManager::Ins().ShownArena().places[0]->mvp, 1u);
  Open(ui);
  EXPECT_EQ(Revealed(ui), 0) << "they appear one by one";
}

TEST(Results, AreForThoseWhoHaveFought) {
  ReportRig ui;
  auto& kept = BattleReportDataManager::Ins().ArenaReportData;
  // Takes the report out and leaves the manager empty, so that what is kept afterwards can only
  // come from Receive.
  auto report = *std::exchange(kept, {});
  GlobalDatas::Datas().IsLookBattle = true;
  ui.Receive(report);
  EXPECT_TRUE(kept) << "they have left the battle before its end, and watch another one";
  kept.reset();
  // The player is no longer in the report, and it is dropped although nothing else has changed.
  for (auto& player : report.reports) player.roleID = "other";
  ui.Receive(report);
  EXPECT_FALSE(kept);
}

// For example when a reward from elsewhere arrives.
TEST(Results, StayAsTheyAreWhenABalanceChanges) {
  ReportRig ui({.items = 3});
  Open(ui);
  ui.Step(1);
  // Redraws the whole screen in the middle of the bar. This must neither reveal the rewards early
  // nor stop them from appearing later.
  UISubsystem::Reflesh();
  EXPECT_EQ(Revealed(ui), 0) << "the bar still runs";
  ui.Step(5);
  EXPECT_EQ(Revealed(ui), 3);
}

TEST(Results, MissionsShowTheFastestPlayers) {
  ReportRig ui;
  const auto players = SampleReport{.won = false, .players = 4, .place = 2}.Make().reports;
  PROTO_ARENA_LOGIC::TSM_PVE_REPORT convoy{.matchMode = 4, .difficultLevel = 2, .reports = players};
  convoy.escort.push_back({.progress = 82, .useTime = 252, .star = 3});
  // Difficulty and mode are those of the convoy, so the ranking belongs to the battle shown.
  PROTO_RANK::TSM_PVE_RESULT fastest{.difficult = 2, .match_mode = 4};
  // Seven are sent, but the list takes five. With its template it has six children.
  for (std::uint32_t i = 0; i < 7; ++i)
    fastest.pve_top.push_back({.role_id = std::to_string(i), .value = 231 + i * 9, .vehicle_id = 110024 + i});
  ui.UiRig::Pictures("convoy", [&] {
    ui.Receive(convoy);
    UISubsystem::PushUIPlugin<BattleResultPveMainUILogic>();
    ui.Step(0.7);
    ui.Receive(fastest);
    ui.Step(2);
    EXPECT_TRUE(ui.Shown("razi_ui_renwujieshu_ui"));
    EXPECT_EQ(Revealed(ui), 3);
    EXPECT_EQ(ui.Text("UI_CurPercentProgressLabel"), "82%");
    EXPECT_EQ(ui.Text("UI_PveModeLabel"), L("ID_EBattleModePVEEscort"));
    EXPECT_EQ(ui.Find("FastestList")->Children().size(), 6u);  // including the hidden template
  });
  // Opened once more after the pictures, and the tab is clicked while the first one is still
  // appearing.
  UISubsystem::PushUIPlugin<BattleResultPveMainUILogic>();
  ui.Step(0.7);
  ui.Click("WarStatisticsBtn");
  ui.Step(0.1);
  EXPECT_TRUE(ui.Shown("PVEEscortModeBattle")) << "although the first tab has just opened";
  ui.Click("QuitBtn");
  ui.Step(0.5);
  EXPECT_FALSE(BattleReportDataManager::Ins().PVEReportData);

  SpecialBattle::Ins().floor = GetMetaData<StdClimbingTower>(5);  // which has a ranking
  ui.UiRig::Pictures("tower", [&] {
    ui.Receive(PROTO_ARENA_LOGIC::TSM_CLIMB_TOWER_REPORT{.success = true, .usedTime = 59, .reports = players});
    UISubsystem::PushUIPlugin<BattleResultClimbTowerUILogic>();
    ui.Step(3);
    EXPECT_EQ(ui.Text("UI_CurUseTimeLabel"), "00:59");
    ui.Receive(PROTO_RANK::TSM_RANK_CLIMB_TOWER{.level_id = 5, .player_list = {{.role_id = "1", .rank_value = 61}}});
    // An answer for another floor comes last and must not replace the 61 seconds of floor 5.
    ui.Receive(PROTO_RANK::TSM_RANK_CLIMB_TOWER{.level_id = 6, .player_list = {{.role_id = "1", .rank_value = 99}}});
    EXPECT_EQ(ui.Text("ClimbTowerBattleResultFrame/FastestList/Time"), "01:01") << "not that of another floor";
  });
  EXPECT_EQ(ui.Problems(), "");
}

// ---- other modes
// The player, Ann, is second of six.
static PROTO_ARENA_LOGIC::TSM_RACE_REPORT RaceReport() {
  PROTO_ARENA_LOGIC::TSM_RACE_REPORT race;
  // From last to first, so the screen has to sort them. The number is unsigned, so the loop must
  // end at 1: a condition that allowed 0 would never fail.
  for (std::uint32_t place = 6; place >= 1; --place)
    race.reports.push_back({.roleName = place == 2 ? "Ann" : "Racer " + std::to_string(place),
                            .roleID = place == 2 ? "Ann" : std::to_string(place),
                            .level = place,
                            .vipLevel = place % 3,
                            .stdVehicleID = 110024,
                            .itemRewards = {{.itemId = 1001, .count = 6}},
                            .countryId = 15,
                            .ranking = place,
                            .missioncomplete = place < 5,
                            .usedtime = 100000 + place * 5430,
                            .historyUsedTime = 112000});
  return race;
}

TEST(Results, OfARaceReturnToTheLobbyByThemselves) {
  ReportRig ui;
  // The countdown belongs to the arena. In the lobby the same screen stays open until it is
  // closed.
  StageSubsystem::EnterArenaStage();
  const auto open = [&] {
    // Set anew at each opening, because the report is gone once the screen has closed.
    BattleReportDataManager::Ins().PVERaceReportData = RaceReport();
    UISubsystem::PushUIPlugin<BattleRaceResultMainUILogic>();
    ui.Step(1);
  };
  ui.Pictures("race-result", open);
  open();
  const auto& rows = ui.Find("Players")->Children();
  std::string places, news;
  for (const auto& row : rows) {
    // Rows that aren't in use would add their text to the places.
    if (!row->ActiveSelf()) continue;
    places += UIBinding::GetUIComponet<engine::Label>(row, "RankLevel")->Text();
    news += UIBinding::GetUIGameObject(row, "NewIcon")->ActiveSelf() ? '+' : '-';
  }
  EXPECT_TRUE(places.starts_with("12345")) << places;
  // The earlier best is 112000. Places 1 and 2 took 105430 and 110860 and have beaten it; place 3
  // with 116290 has not.
  EXPECT_TRUE(news.starts_with("++---")) << news;
  ui.Click("AddButton");
  ui.Receive(PROTO_FRIEND::TSM_FRIEND_ERROR{.Error = PROTO_ERROR::eRoom_Friend_NumMax});
  ui.Step(0.1);
  EXPECT_EQ(ui.Text("Toast1/Description"), "Your list is full");
  ui.Step(7);
  // About eight seconds after opening the result is still there, and three seconds later the game
  // is back in the lobby.
  EXPECT_TRUE(BattleReportDataManager::Ins().PVERaceReportData);
  ui.Step(3);
  EXPECT_FALSE(BattleReportDataManager::Ins().PVERaceReportData);
  EXPECT_EQ(StageSubsystem::CurStateType(), StageType_Depot);
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Results, OfARaceOfferFriendshipToPlayersWhoLeft) {
  ReportRig ui;
  BattleReportDataManager::Ins().PVERaceReportData = {.reports = {{.roleName = "Bo", .roleID = "ai1", .ranking = 1},
                                                                  {.roleName = "Cy", .roleID = "ai2", .ranking = 2}}};
  // The report has only the ids of bots. The roster from the beginning of the battle is searched
  // by name: it has an id for Cy, but none for Bo, who therefore gets no button.
  ArenaRoster::Ins().Fill({{.rolename = "Bo"}, {.rolename = "Cy", .roleId = "7"}}, 0);
  UISubsystem::PushUIPlugin<BattleRaceResultMainUILogic>();
  ui.Step(1);
  ui.Click("AddButton");
  EXPECT_EQ(ui.Sent<PROTO_FRIEND::TCM_FRIEND_ADD>()->FriendID, "7") << "the first is a bot";
}

TEST(Results, OfARaceSayWhyThereIsNoReward) {
  for (const auto& [idle, why] :
       {std::pair(false, "No items this time"), {true, "You didn’t drive, so there are no rewards."}}) {
    ReportRig ui;
    // Leaves the race as the only result waiting.
    BattleReportDataManager::Ins().ArenaReportData.reset();
    auto race = RaceReport();
    for (auto& racer : race.reports) {
      racer.itemRewards.clear();
      // For a racer without rewards this flag chooses between the two explanations.
      racer.robot = idle;
    }
    ui.Receive(std::move(race));
    ShowBattleResultRaceUI();
    ui.Step(1);
    EXPECT_EQ(ui.Text("NoAwards"), why);
  }
}

TEST(Results, OfARaceWaitInTheLobbyForPlayersWhoWereAway) {
  ReportRig ui;
  BattleReportDataManager::Ins().ArenaReportData.reset();
  const auto open = [&] {
    ui.Receive(RaceReport());
    ShowBattleResultRaceUI();
    ui.Step(1);
  };
  ui.Pictures("race-result-lobby", open);
  open();
  // Longer than the countdown in the arena takes.
  ui.Step(15);
  EXPECT_TRUE(ui.Shown("ArenaBattleRaceResultFrame")) << "no countdown";
  EXPECT_EQ(ui.Text("RaceMapNameLabel"), "Your place: 2");
  EXPECT_TRUE(ui.Shown("PublicItem")) << "the rewards";
  // Forgets earlier messages, so the one found below was sent by closing the screen.
  ui.sent.clear();
  ui.Click("CloseButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("ArenaBattleRaceResultFrame"));
  EXPECT_TRUE(std::ranges::any_of(ui.sent, [](const MessageObject& message) {
    return message.Is(PROTO_CMD_TYPE::CMD_TYPE_MATCH, PROTO_MATCH::CM_ROOM_FIGHT_END);
  })) << "or the server sends it again";
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Results, OfTheEndlessModeListEachKindOfReward) {
  ReportRig ui;
  PROTO_ARENA_LOGIC::TSM_ENDLESS_FIGHT_REPORT endless{.endless_round = 12, .use_seconds = 492};
  const auto usual = SampleReport{.players = 4}.Make();
  endless.reports.assign(usual.reports.begin(), usual.reports.end());
  auto& own = endless.role_reward.emplace_back();
  own.role_id = "Ann";
  // One kind of reward only, so the other kind has to say that there is none. Of the two items,
  // the second has an id that the tables don't know.
  own.reward_list.push_back({.reward_type = PROTO_ARENA_LOGIC::EReward_normal,
                             .begin_round = 1,
                             .end_round = 12,
                             .items = {{.itemId = 1001, .count = 6}, {.itemId = 99999999, .count = 2}}});
  const auto open = [&] {
    BattleReportDataManager::Ins().EndlessReportData = endless;
    UISubsystem::PushUIPlugin<PVEInterminableBattleResultMainUILogic>();
    ui.Step(1.5);
  };
  ui.Pictures("endless-result", open);
  open();
  EXPECT_TRUE(ui.Shown("razi_ui_renwujieshu_ui"));
  // 492 seconds are 8 minutes and 12 seconds.
  EXPECT_EQ(ui.Text("CompleteTimeValue"), "08:12");
  EXPECT_TRUE(ui.Shown("FirstObj/NoRewardLabel"));
  EXPECT_FALSE(ui.Shown("ChallengeObj/NoRewardLabel"));
  EXPECT_EQ(std::ranges::count_if(ui.Find("ChallengeObj/ItemGrid")->Children(), &engine::Node::ActiveSelf), 1)
      << "only the item that this game knows";
  ui.Click("QuitBtn");
  ui.Step(0.5);
  EXPECT_FALSE(BattleReportDataManager::Ins().EndlessReportData);
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Results, LetThePlayerComplainAboutOthers) {
  // With the player in first place, the second row belongs to somebody else, who can be reported.
  ReportRig ui({.place = 1});
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  const auto open = [&] {
    // Runs several times in a row, so whatever the last round left open has to go first.
    UISubsystem::ClearAllUI();
    Open(ui);
    ui.Step(1);
    ui.Click("WarStatisticsBtn");
    ui.Step(1);
    ui.Click("SecondPlayer");
    ui.Step(0.5);
  };
  ui.Pictures("result-box", open);
  ui.Pictures("complaint", [&] {
    open();
    ui.Click("FurtherButton");
    ui.Step(0.5);
  });
  open();
  ui.Click("FurtherButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("ReportSendButton"));
  EXPECT_FALSE(ui.Shown("OperateBox"));
  ui.Click("CauseItem#2");
  ui.Type("RemarkInput", "Stood still");
  ui.Click("ReportSendButton");
  // A refusal keeps the form open with its text, and the button must work a second time.
  ui.Receive(PROTO_REPORT::TSM_SEND_ERROR{.error = eRoom_TooMuch});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("RemarkInput"), "Stood still") << "it can be sent again";
  ui.Click("ReportSendButton");
  const auto complaint = ui.Sent<PROTO_REPORT::TCM_REPORT>();
  ASSERT_TRUE(complaint);
  EXPECT_EQ(complaint->contont, "Stood still");
  ui.Receive(PROTO_REPORT::TSM_SEND_ERROR{.error = 789});  // accepted
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("ReportSendButton"));
  EXPECT_EQ(ui.Problems(), "");
}

// A bot drives on under the name of a player who left: they can still be befriended or reported.
TEST(Results, SayWhoIsABot) {
  ReportRig ui;
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  auto report = SampleReport{.place = 1}.Make();
  // With every player marked as a bot and no roster to say otherwise, a click gives a short
  // message in place of the box.
  for (auto& one : report.reports) one.ai = true;
  ui.Receive(std::move(report));
  Open(ui);
  ui.Step(1);
  ui.Click("WarStatisticsBtn");
  ui.Step(1);
  ui.Click("SecondPlayer");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("ToastFrame"), "Lindqvist is a bot");
  EXPECT_FALSE(ui.Shown("OperateBox"));
  // The name is enough to find the player behind the bot, and the request then carries the id from
  // the roster.
  ArenaRoster::Ins().Fill({{.rolename = "Lindqvist", .roleId = "7"}}, 0);  // a player when the battle began
  ui.Step(2);
  ui.Click("SecondPlayer");
  ui.Step(0.5);
  ASSERT_TRUE(ui.Shown("OperateBox"));
  ui.Click("AddFriendButton");
  EXPECT_EQ(ui.Sent<PROTO_FRIEND::TCM_FRIEND_ADD>()->FriendID, "7");
}

TEST(Results, FlagsAreCountedInPercentAsInTheBattle) {
  ReportRig ui;
  ArenaMatch::Ins().OnlyBattleMode = EBattleMode::EBattleModeCenterFlag;  // the arena has forgotten its BattleMode
  // The share of the score needed to win: 15 of 60 is 25% and 12 of 60 is 20%.
  ArenaRoster::Ins().WinScroe = 60;
  Open(ui);
  EXPECT_EQ(ui.Text("Mycursocre") + " : " + ui.Text("Othercurscore"), "25% : 20%");
}

// The player has gone from the result to a friend's battle, and returns.
TEST(Results, StayTheSameAfterWatchingAnotherBattle) {
  // The 360 already include the gain, so the bar has to start at 360 - 300 = 60.
  ReportRig ui({.experience = 300}, 5, 360);
  // Differs from the battle of the report. What the arena and its roster now hold belongs to the
  // other battle, so the scores appear as plain numbers and not in percent.
  BattleReportDataManager::Ins().mArenaBeforeBattle = "a friend's";
  ArenaMatch::Ins().OnlyBattleMode = EBattleMode::EBattleModeCenterFlag;
  ArenaRoster::Ins().WinScroe = 60;
  Open(ui);
  EXPECT_EQ(ui.Text("Mycursocre") + " : " + ui.Text("Othercurscore"), "15 : 12");
  ui.Step(5);
  EXPECT_EQ(ui.Text("ExpLabel"), MilitaryRankRuns(5, 60, 300).back().reached);
  ArenaMatch::Ins().ArenaMapName = "ID_Map_1";
  ArenaRoster::Ins().ArenaLoadingPlayers.resize(10);
  UISubsystem::PushUIPlugin<ShareMVPUILogic>();
  ui.Step(1);
  EXPECT_EQ(ui.Text("MapName"), "") << "that is the other battle's map";
}

// The player has left the battle early, and has gained experience in the lobby until it was over.
TEST(Results, ThatArriveInTheLobbyLeadToThePresentExperience) {
  ReportRig ui({.experience = 300}, 5, 60);
  using Report = PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT;
  const Report report = *std::exchange(BattleReportDataManager::Ins().ArenaReportData, {});
  // The package holds a whole message as bytes, which can be read only if the server's messages
  // are registered.
  GameNetProtocolDefine::InitializeGameNetProtocolSM();
  // Experience at present, with the gain of 300 and what came since. The bar must end here, and so
  // starts at 560 - 300 = 260.
  GlobalDatas::Datas().Exp = 560;
  const auto package = SerializeUtil::Serialize(Report::kRecord.cmdType, Report::kRecord.cmd, Report::kRecord, &report);
  ui.Receive(PROTO_MATCH::TSM_ROOM_FIGHT_RESULT{.battle_id = report.battleID,
                                                .package = std::vector(package.begin(), package.end())});
  Open(ui);
  ui.Step(5);
  EXPECT_EQ(ui.Text("ExpLabel"), MilitaryRankRuns(5, 260, 300).back().reached);
}

TEST(Results, Looks) {
  const auto look = [](const std::string& name, const SampleReport& sample, std::initializer_list<const char*> tabs) {
    ReportRig ui(sample);
    // Copied into a string so that the comparison below is one of text and not of pointers.
    for (const std::string tab : tabs)
      ui.Pictures(name + "-" + tab, [&] {
        Open(ui);
        Introduce(ui);
        ui.Step(1);
        // The rewards are open from the start, and custom battles don't need the click either.
        if (tab != "AwardStatisticsBtn") ui.Click(tab);
        // Lets the bar finish and all items appear before the picture is taken.
        ui.Step(7);
      });
  };
  look("result", {.place = 13, .items = 7}, {"AwardStatisticsBtn", "WarStatisticsBtn", "OneselfStatisticsBtn"});
  look("ladder", {.mode = EMatchMode::EMatchModeLadder, .won = false}, {"AwardStatisticsBtn", "WarStatisticsBtn"});
  look("room", {.mode = EMatchMode::EMatchModeCustom}, {"AwardStatisticsBtn"});  // opens with the players
  look("melee", {.mode = EMatchMode::EMatchModeNormalScuffle, .players = 8}, {"WarStatisticsBtn"});
  look("melee-last", {.mode = EMatchMode::EMatchModeNormalScuffle, .players = 8, .place = 8}, {"AwardStatisticsBtn"});
}
