#include "battle/results/GradeBar.h"
#include "battle/results/pvp/BattleResultMainUILogic.h"
#include "tables/rows_ranking.h"
#include "tests/rig/ReportRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

namespace {

void Open(UiRig& ui) {
  UISubsystem::PushUIPlugin<BattleResultMainUILogic>();
  ui.Step(0.7);
}

int Revealed(UiRig& ui) {
  int count = 0;
  if (const auto grid = ui.Find("ItemGrid"))
    for (const auto& item : grid->Children()) count += item->ActiveSelf();
  return count;
}

}  // namespace

TEST(Results, TheRewardsComeOneByOneBehindTheBar) {
  ReportRig ui({.experience = 300, .items = 3}, 1, 60);
  Open(ui);
  EXPECT_TRUE(ui.Shown("MainVictorySprite"));
  EXPECT_FALSE(ui.Shown("MainFailSprite"));
  EXPECT_EQ(ui.Text("JihuiValue"), "6");
  EXPECT_EQ(Revealed(ui), 0);
  ui.Step(5);
  EXPECT_EQ(ui.Text("AddExpLabel"), "+300");
  EXPECT_EQ(ui.Text("ExpLabel"), "360/400");
  EXPECT_EQ(Revealed(ui), 3);
  ui.Click("QuitBtn");
  ui.Step(0.5);
  EXPECT_FALSE(BattleReportDataManager::Ins().IsHaveReportData());
  EXPECT_FALSE(ui.Shown("BattleResultFrame"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Results, WhoLooksAtAnotherTabMissesNothing) {
  ReportRig ui({.won = false, .experience = 2000, .items = 5}, 1, 60);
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
  ui.Click("AwardStatisticsBtn");
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("ExpLabel"), "760/1600");
  EXPECT_EQ(Revealed(ui), 5);
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Results, ABarRunsThroughTheRanksThatWereGained) {
  UiRig ui;
  const TestTables tables(
      {{&StdRoleInfo::kClass, "rank exp rankname iconname\n1 100 A a\n2 0 B b\n3 50 C c\n4 10 D d\n"}});
  static constexpr struct {
    std::uint32_t rank, before, gain;
    std::vector<std::pair<float, float>> (*runs)();
    const char* reached;
  } kCases[] = {
      {1, 20, 30,
       [] {
         return std::vector<std::pair<float, float>>{{0.2f, 0.5f}};
       },
       "50/100"},
      {1, 20, 90,
       [] {
         return std::vector<std::pair<float, float>>{{0.2f, 1.f}, {1.f, 1.f}, {0.f, 0.2f}};
       },
       "10/50"},
      {1, 0, 900,
       [] {
         return std::vector<std::pair<float, float>>{{0.f, 1.f}, {1.f, 1.f}, {0.f, 1.f}};
       },
       "50/50"},
      {4, 4, 900,
       [] {
         return std::vector<std::pair<float, float>>{{0.4f, 1.f}};
       },
       "10/10"},
  };
  for (const auto& one : kCases) {
    SCOPED_TRACE(one.gain);
    const auto runs = MilitaryRankRuns(one.rank, one.before, one.gain);
    std::vector<std::pair<float, float>> fills;
    for (const ExpAniEvent& run : runs) fills.push_back({run.start, run.end});
    EXPECT_EQ(fills, one.runs());
    EXPECT_EQ(runs.back().reached, one.reached);
  }
  EXPECT_TRUE(MilitaryRankRuns(9, 0, 10).empty());
}

TEST(Results, WhoFoughtBadlyFindsHimselfAtOnce) {
  ReportRig ui({.place = 17});
  Open(ui);
  ui.Step(1);
  ui.Click("WarStatisticsBtn");
  ui.Step(0.3);
  bool found = false;
  for (const auto& row : ui.Find("Grid")->Children()) {
    const auto self = UIBinding::GetUIGameObject(row, "Self");
    found = found || (row->ActiveSelf() && self && self->ActiveSelf());
  }
  EXPECT_TRUE(found);
}

TEST(Results, Looks) {
  ReportRig ui({.place = 14});
  for (const char* tab : {"AwardStatisticsBtn", "WarStatisticsBtn", "OneselfStatisticsBtn"})
    ui.Pictures(std::string("result-") + tab, [&] {
      Open(ui);
      ui.Step(1);
      if (tab != std::string("AwardStatisticsBtn")) ui.Click(tab);
      ui.Step(5);
    });
}
