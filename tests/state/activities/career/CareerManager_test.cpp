/*
 * Checks how career seasons are graded, which of them a player gets to see, and how the career
 * screens and the pass's task list present them. The fixture puts the clock on the second day of
 * May 2026. Tests then choose CreateTime where it matters, send server messages through the rig,
 * and read the outcome from CareerManager or from screens they push. Messages for a season screen
 * go out before it is pushed, and a step of time follows before the first tap.
 */
#include "state/activities/career/CareerManager.h"

#include "activities/career/CareerLogic.h"
#include "activities/career/CareerTaskSubUI.h"
#include "base/Format.h"
#include "base/LocalTime.h"
#include "economy/recharge/RechargeUILogic.h"
#include "engine/ui/layout.h"
#include "tables/rows_task.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

namespace career_test {

using namespace PROTO_CAREER;

// Properties that aren't named stay absent from the map, so the cases below also cover results the
// server didn't send. If one is named twice, the last value counts.
CareerPropData Made(std::initializer_list<std::pair<emCareerProp, std::uint32_t>> props) {
  CareerPropData data;
  for (const auto& [prop, value] : props) data.props[prop] = value;
  return data;
}

struct CareerTest : testing::Test {
  // The members declared further down are initialised before this body runs, so may already has
  // its value and the rig exists before rank and clock are set.
  CareerTest() {
    GlobalDatas::Datas().SetMilitaryrank(12);
    GlobalDatas::Datas().SetCurServerTime(may + 86400);
  }
  // The calendar fields count months from 0 and years from 1900: FirstOf(5, 2026) passes 4 and
  // 126. Hours, minutes and seconds stay 0, so the result is the first second of the month.
  static std::uint32_t FirstOf(int month, int year) {
    return std::uint32_t(Clock::TimeOf({.tm_mday = 1, .tm_mon = month - 1, .tm_year = year - 1900}));
  }
  const std::uint32_t may = FirstOf(5, 2026), june = FirstOf(6, 2026);
  PlayerRig ui;
};

TEST_F(CareerTest, SeasonsAreGradedByTheirResults) {
  // The scores are compared exactly, and NaN equals nothing, so absent counts such as no deaths or
  // no attacks must not leave a 0/0 in the array. In the last two cases wins go from none to 3 of
  // 20 and the third score from 10 to 40, while 31 hits in 100 attacks bring the fourth from 0 to
  // 10.
  const struct {
    CareerPropData data;
    std::array<float, 5> scores;
  } cases[] = {
      {Made({{emCareerProp_RankCount, 10}, {emCareerProp_SurvivalTime, 600}}), {100, 0, 10, 0, 0}},
      {Made({{emCareerProp_RankCount, 10}, {emCareerProp_Die, 12}, {emCareerProp_SurvivalTime, 6000}}),
       {100, 0, 10, 0, 0}},
      {Made({{emCareerProp_RankCount, 20}, {emCareerProp_Die, 20}, {emCareerProp_AtkOut, 250'000}}), {0, 15, 10, 0, 8}},
      {Made({{emCareerProp_RankCount, 20},
             {emCareerProp_Die, 20},
             {emCareerProp_WinCount, 3},
             {emCareerProp_AtkCount, 100},
             {emCareerProp_AtkHit, 31}}),
       {0, 0, 40, 10, 0}},
  };
  for (const auto& [data, scores] : cases) EXPECT_EQ(data.Scores(), scores);
  EXPECT_EQ(Made({{emCareerProp_RankCount, 9}}).GetRate(), "") << "too few battles";
  EXPECT_EQ(Made({{emCareerProp_RankCount, 10}}).GetRate(), "tp_zcrj_B");
}

TEST_F(CareerTest, OtherPublishersSeasonsMayHaveNoEndYet) {
  // The table has no column for the end, so the season must be found by its start alone. It begins
  // at the very second the player came, which still counts.
  const TestTables tables({{&StdRecord::kClass, "ID SeasonName StartTime\n1 Spring 2026-05-01\n"}},
                          TestTables::Others::OfTheGame);
  GlobalDatas::Datas().CreateTime = may;
  EXPECT_EQ(CareerManager::Ins().GetSeasonsByYear(2026).size(), 1u);
}

TEST_F(CareerTest, SeasonsBeforeThePlayerCameAreLeftOut) {
  CareerManager& career = CareerManager::Ins();
  GlobalDatas::Datas().CreateTime = may;
  EXPECT_GT(career.All().size(), 30u);
  constexpr std::uint32_t kId = 41;  // May 2026
  // The three entries share one SeasonID and are merged into one season. Mode 1 fills the team
  // results, whose 12 battles are enough for a mark; mode 0 brings no results, so the single ones
  // have none. Mode 7 is neither of these and must leave them as they are.
  ui.Receive(TSM_CAREER{.CareerList = {{.SeasonID = kId, .SeasonBegin = may, .SeasonEnd = june, .ModeID = 0},
                                       {.SeasonID = kId,
                                        .SeasonBegin = may,
                                        .SeasonEnd = june,
                                        .ModeID = 1,
                                        .PropList = {{emCareerProp_RankCount, 12}, {emCareerProp_WinCount, 6}}},
                                       {.SeasonID = kId, .SeasonBegin = may, .SeasonEnd = june, .ModeID = 7}}});
  ASSERT_TRUE(career.GetCurSeason());
  EXPECT_EQ(career.GetCurSeason()->SeasonID, kId);
  // All() still holds the older seasons; the filter by CreateTime works in the queries. May is
  // therefore the first of 2026, and April isn't found although it lies in the same year.
  EXPECT_EQ(career.GetSeasonsByYear(2026).front()->SeasonID, kId);
  EXPECT_EQ(career.ColletionYears(), std::vector{2026});
  EXPECT_TRUE(career.GetCurSeason()->TeamRankPropData.Mark());
  EXPECT_FALSE(career.GetCurSeason()->SingleRankPropData.Mark());
  EXPECT_EQ(career.FindSeason(2026, 4), nullptr);
  GlobalDatas::Datas().SetCurServerTime(june);
  EXPECT_EQ(career.GetCurSeason(), nullptr) << "no season runs at that very second";

  // Back into May, so that a season is running when the screen opens.
  GlobalDatas::Datas().SetCurServerTime(may + 86400);
  UISubsystem::PushUIPlugin<CareerLogic>();
  ui.Step(0.5);
  ui.Click("CareerItem");
  EXPECT_FALSE(ui.Shown("VehicleSubUI")) << "too few battles in this mode";
  ui.Click("TypeItemTeam");
  ui.Step(0.2);
  ui.Click("CareerItem");
  EXPECT_TRUE(ui.Shown("VehicleSubUI"));
  // The shop covers the career screen, which stays below it on the stack. Popping the shop must
  // bring it back with the season's page still open, without another tap.
  UISubsystem::PushUIPlugin<RechargeUILogic>();
  ui.Step(1);
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("VehicleSubUI")) << "after a look at the shop the player reads on";
  ui.Click("CloseButton");
  EXPECT_FALSE(ui.Shown("VehicleSubUI"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(CareerTest, AnotherYearShowsOneOfItsSeasons) {
  constexpr std::uint32_t kLent = 110069;
  const std::uint32_t november = FirstOf(11, 2025), december = FirstOf(12, 2025);
  GlobalDatas::Datas().CreateTime = november;
  // Both seasons belong to the player: one begins at CreateTime, the other is the current one.
  // Only the second names a vehicle, whose id is used again below to build the expected name.
  ui.Receive(TSM_CAREER{.CareerList = {{.SeasonID = 35, .SeasonBegin = november, .SeasonEnd = december, .ModeID = 0},
                                       {.SeasonID = 41,
                                        .SeasonBegin = may,
                                        .SeasonEnd = june,
                                        .ModeID = 0,
                                        .PropList = {{emCareerProp_RankCount, 12}},
                                        .VehicleID = kLent}}});
  UISubsystem::PushUIPlugin<CareerLogic>();
  ui.Step(0.5);
  ui.Click("CareerItem#2");
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("SeasonName"), "May season");
  EXPECT_EQ(ui.Text("VehicleName"), "Driven most: " + L(Format("ID_Vehicle_{0}", kLent))) << "though it isn't owned";
  // A change of year tries to keep the month. May 2025 lies before CreateTime and November 2026
  // after the clock, so each time the screen has to fall back on a season the player can have.
  ui.Click("YearBack");
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("SeasonName"), "November season") << "the player wasn't here in May";
  ui.Click("YearNext");
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("SeasonName"), "May season") << "this year's November hasn't come yet";
  // The screen is popped and a new one is pushed, so the chosen year must be kept somewhere that
  // outlives the screen.
  ui.Click("YearBack");
  UISubsystem::PopUIPlugin();
  ui.Step(0.5);
  UISubsystem::PushUIPlugin<CareerLogic>();
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("YearLabel"), "2025") << "the year stays chosen, as the kind of battles does";
}

TEST_F(CareerTest, YearsWithoutSeasonsAreSkipped) {
  // This needs 64 bits: the largest 32-bit value, 4,294,967,295, is already reached in 2106. It is
  // the second of January in UTC, so the year is 2110 in any time zone.
  constexpr std::int64_t kYear2110 = 4'418'064'000;  // the tables end in 2105
  GlobalDatas::Datas().SetCurServerTime(kYear2110);
  UISubsystem::PushUIPlugin<CareerLogic>();
  ui.Step(0.5);
  // One tap must go from 2110 straight to 2105, over the four years in between.
  ui.Click("YearBack");
  EXPECT_EQ(ui.Text("YearLabel"), "2105");
}

// The smallest screen that can hold the task list. The name "Tasks" must match the element in the
// layout that the test registers, and tasks is set only once LoadResource has run.
struct TaskHost : Screen {
  void LoadResource() override { tasks = AddSubUI<CareerTaskSubUI>("Tasks"); }
  Ref<CareerTaskSubUI> tasks;
};

TEST_F(CareerTest, ThePassHasAllItsTasksInOneList) {
  // The layout has to be registered before Make asks for it by name.
  engine::Module<engine::Layouts>().Put("TaskHost", "TaskHost box fill\n  Tasks CareerTaskSubUI fill\n");
  TaskHost host;
  host.Init({}, ui.Make("TaskHost"), {});
  host.ShowUI({});
  host.tasks->ShowUI({});
  // The tasks arrive after ShowUI, so the rows appear only if the list reacts to the message. Task
  // 3 is sent third, but its status 1 makes it claimable and moves it to the top, where its button
  // claims TaskID 3.
  ui.Receive(TSM_CAREER_TASK_LIST{
      .TaskList = {{.taskstdid = 11}, {.taskstdid = 2}, {.taskstdid = 3, .status = 1}, {.taskstdid = 1}}});
  ui.Step(0.1);
  std::string names;
  for (const char* row : {"TaskItem#1", "TaskItem#2", "TaskItem#3", "TaskItem#4"})
    names += ui.Text(std::string(row) + "/TaskName") + "; ";
  EXPECT_EQ(names, "Deal damage; Fight battles; Win battles; Get assists; ");
  ui.Click("TaskItem#1/GetButton");
  const auto claim = ui.Sent<TCM_CAREER_TASK_REWARD>();
  ASSERT_TRUE(claim);
  EXPECT_EQ(claim->TaskID, 3u);
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(CareerTest, LooksGood) {
  TSM_CAREER message;
  // Months count as 30 days: the first season starts 120 days before May, the last one in May
  // itself. For month 4, 3 - month wraps around, but unsigned arithmetic makes the end may + 30
  // days all the same. Battles run 8, 17, 26, 35, 44, so the first season is below the ten a mark
  // needs.
  for (std::uint32_t month = 0; month < 5; ++month)
    message.CareerList.push_back({.SeasonID = 37 + month,
                                  .SeasonBegin = may - (4 - month) * 30 * 86400,
                                  .SeasonEnd = may - (3 - month) * 30 * 86400,
                                  .ModeID = 0,
                                  .PropList = {{emCareerProp_RankCount, 8 + month * 9},
                                               {emCareerProp_WinCount, 5 + month * 4},
                                               {emCareerProp_RankScore, 120 + month * 180},
                                               {emCareerProp_AtkCount, 900},
                                               {emCareerProp_AtkHit, 320},
                                               {emCareerProp_Die, 9},
                                               {emCareerProp_AtkKill, 60 + month * 40},
                                               {emCareerProp_Lighter, 30},
                                               {emCareerProp_OccupyFlag, 12},
                                               {emCareerProp_AtkOut, 250'000},
                                               {emCareerProp_SurvivalTime, 6000}},
                                  .VehicleID = 110024});
  ui.Receive(message);
  ui.Pictures("career", [] { UISubsystem::PushUIPlugin<CareerLogic>(); });
  ui.Pictures("career season", [this] {
    UISubsystem::PushUIPlugin<CareerLogic>();
    ui.Step(0.5);
    ui.Click("CareerItem");
  });
}

}  // namespace career_test
