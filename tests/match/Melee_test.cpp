// Special modes: their cards, the melee's screen with its ranking, and the waiting screens.
#include "match/melee/MeleeFightUILogic.h"
#include "match/pve/BattleModeSelectUILogic.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_RANK.h"
#include "protocol/PROTO_VEHICLE.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/match/pve/OpeningTimes.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_match.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_CMD_TYPE;
using namespace PROTO_TEAM;

// Tells the client which special modes are open, how many runs are left and who leads the ranking,
// then checks the cards and screens that follow. This constant ties the opening days, the run
// counts and the expected requests together. The fixture opens the mode today and provides two
// vehicles; Enter goes from the card to the mode's screen, or to the note about its next opening
// when the mode is closed. One test works out opening times from a fixed date, and another lets
// the server's consent alone open the waiting screens.
constexpr std::uint32_t kMelee = 9;

// Days count as in tm_wday, from 0 for Sunday, and begin and end are hours of that day.
TDayModel Day(std::uint32_t day, std::uint32_t begin, std::uint32_t end) {
  return {.DayID = day,
          .Model = kMelee,
          .OpenTime = {{.ID = 1, .BeginTime = begin, .EndTime = end}},
          .VehicleLimit = {1, 3}};
}

struct Melee : testing::Test {
  Melee() {
    // Two vehicles, so that a test can change the selection in the hall.
    for (const std::uint32_t id : {110024u, 110025u}) {
      PROTO_VEHICLE::TSM_VEHICLE_ADD vehicle;
      vehicle.Vehicle.Make() = {.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = 1};
      ui.Receive(std::move(vehicle));
    }
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Medals, 30);
    Open(true);
    // Three of ten runs are used, which is why the screen later shows 7.
    ui.Receive(TSM_TEAM_PVECOUNT{
        .UsedCount = 0, .MaxCount = 0, .PveDate = {{.UsedCount = 3, .MaxCount = 10, .Model = kMelee}}});
  }
  // Sends today's weekday together with the mode in the open list, or tomorrow's with an empty
  // list. The remainder by 7 turns the day after Saturday, 6, into Sunday, 0. A second call
  // replaces what the constructor sent.
  void Open(bool open) {
    const auto today = std::uint32_t(Clock::LocalDate().tm_wday);
    ui.Receive(
        TSM_TEAM_PVEMODEL{.Model = 0,
                          .DayModel = {Day(open ? today : (today + 1) % 7, 10, 22)},
                          .OpenModel = open ? std::vector<std::uint32_t>{kMelee} : std::vector<std::uint32_t>{}});
  }
  // Clicks the same button whether the mode is open or closed; what appears then depends on the
  // last call of Open.
  void Enter() {
    UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();
    ui.Step(0.5);
    ui.Click("StartButton");
    ui.Step(0.5);
  }
  PlayerRig ui;
};

TEST_F(Melee, TheCardOpensTheScreenAndScrollingLoadsTheRanking) {
  Enter();
  ASSERT_TRUE(ui.Shown("MeleeFightFrame"));
  // Entering the screen asks for the ranking by itself, up to index 50.
  auto asked = ui.Sent<PROTO_RANK::TCM_RANK_REQUEST>();
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->to_idx, 50u);
  EXPECT_EQ(ui.Text("UI_HaveTimesLabel"), "7");

  ui.Click("BotLeftbgSprite");  // in the vehicle that is selected in the hall
  const auto request = ui.Sent<TCM_TEAM_CREATE_ALONE>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->StdModeID, 901u);
  // The page takes over the hall's selection, so the expected id is read there rather than written
  // down.
  EXPECT_EQ(int(request->VehicleID), SelectedVehicle::Ins().Get()->Id());
  ui.Receive(TSM_TEAM_MATCH_ENTER{.Error = 0, .CanCancel = true, .MatchUnitID = "1", .TeamModeID = 901});
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("MatchWaitFrame"));
}

TEST_F(Melee, ThePageFollowsTheHallUntilThePlayerChoosesAVehicleThere) {
  Enter();
  // Picks whichever of the fixture's two vehicles isn't selected, so the test doesn't depend on
  // the first choice.
  const int before = SelectedVehicle::Ins().Get()->Id(), after = before == 110024 ? 110025 : 110024;
  UISubsystem::PopAllUI();  // not by the page's own button
  // The page has been opened once before this change. It must not send the vehicle that it showed
  // then.
  SelectedVehicle::Ins().Select(VehicleDatas::Ins().GetVehicleById(after));
  Enter();
  ui.Click("BotLeftbgSprite");
  const auto request = ui.Sent<TCM_TEAM_CREATE_ALONE>();
  ASSERT_TRUE(request);
  EXPECT_EQ(int(request->VehicleID), after);
}

TEST_F(Melee, AClosedModeShowsItsNextOpeningAndItsRewards) {
  // Closes the mode that the fixture opened, before the page is built.
  Open(false);
  Enter();
  EXPECT_FALSE(ui.Shown("MeleeFightFrame"));
  EXPECT_TRUE(ui.Shown("ViewReward"));
  ui.Click("SubCloseButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("ViewReward"));
  // Just the beginning is compared, since the remaining time depends on when the test runs.
  EXPECT_TRUE(ui.Text("UI_OpenCutDownTimeLabel").starts_with("Opens in")) << ui.Text("UI_OpenCutDownTimeLabel");
}

TEST_F(Melee, TheNextOpeningIsTheFirstWindowThatBeginsAfterNow) {
  // Months count from 0 and years from 1900, so this is 6 December 2023 at 15:00 local time. The
  // -1 lets mktime find out about summer time.
  std::tm date{.tm_hour = 15, .tm_mday = 6, .tm_mon = 11, .tm_year = 123, .tm_isdst = -1};  // a Wednesday
  const std::int64_t now = std::mktime(&date), hour = 3600, day = 24 * hour;
  const struct {
    const char* what;
    std::vector<TDayModel> week;
    // Seconds from now until the expected opening. Tomorrow's midnight is 24 - 15 = 9 hours away,
    // and a Friday without hours 48 - 15 = 33. A window that has begun today counts again in a
    // week, less the 5 hours since 10:00.
    std::int64_t after;
  } cases[] = {
      {"later today", {Day(3, 20, 22)}, 5 * hour},
      {"tomorrow, from midnight on", {Day(4, 0, 24)}, 9 * hour},
      {"in a week, since today's has begun", {Day(3, 10, 16)}, 7 * day - 5 * hour},
      {"the nearer one", {Day(1, 8, 9), Day(5, 8, 9)}, 2 * day - 7 * hour},
      {"a day without hours, from midnight on", {{.DayID = 5, .Model = kMelee}}, 33 * hour},
      {"never", {}, 0},
  };
  // Without an opening, value_or falls back to now, which matches the 0 of the last case.
  for (const auto& one : cases)
    EXPECT_EQ(OpeningTimes::Next(one.week, kMelee, now).value_or(now), now + one.after) << one.what;
}

TEST_F(Melee, TheServersAnswerOpensBothOtherWaitingScreens) {
  // Replaces both tables for this test: 402 belongs to mode 4, and 601 to mode 6, whose row has
  // two titles to page through.
  const TestTables tables({{&StdTeamMode::kClass, "mode_id battle_mode difficulty\n402 4 2\n601 6 1\n"},
                           {&StdPveMode::kClass,
                            "id name MatchPicTitle1 MatchPicDes1 MatchPic1 MatchPicTitle2 MatchPicDes2 MatchPic2\n"
                            "4 Convoy\n6 Race Ford Shallow twinford_ford Bridge Narrow twinford_bridge\n"}});
  for (const auto& [mode, frame] : {std::pair(402u, "MatchPveFrame"), std::pair(601u, "MatchPveRaceFrame")}) {
    const auto accept = [&] {
      ui.Receive(TSM_TEAM_MATCH_ENTER{.Error = 0, .CanCancel = true, .MatchUnitID = "1", .TeamModeID = mode});
      ui.Step(2);
    };
    // Nothing was pushed before, so the consent itself must open the screen that fits the mode.
    accept();
    EXPECT_TRUE(ui.Shown(frame));
    EXPECT_EQ(ui.Text("UI_TimeLabel"), "00:02");
    if (mode == 601) {
      EXPECT_EQ(ui.Text("UI_RaceTiptitle"), "Ford");
      // Turns to the second title of the race's row.
      ui.Click("RightSprite");
      EXPECT_EQ(ui.Text("UI_RaceTiptitle"), "Bridge");
    }
    ui.sent.clear();
    ui.Click("CancleMatchButton");
    ASSERT_EQ(ui.sent.size(), 1u);
    // Both screens cancel with the same message as the ordinary wait, and close when the leave
    // message arrives.
    EXPECT_TRUE(ui.sent[0].Is(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_CANCEL));
    ui.Receive(TSM_TEAM_MATCH_LEAVE{.Error = 0});
    ui.Step(0.5);
    EXPECT_FALSE(ui.Shown(frame));
  }
}

TEST_F(Melee, LooksGood) {
  ui.Pictures("modes-special", [this] {
    UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();
    ui.Step(0.5);
  });
  ui.Pictures("melee", [this] {
    Enter();
    PROTO_RANK::TSM_RANK_RESULT ranking{.rank_id = 36, .rank_idx = 4, .rank_value = 120};
    // Thirty rows with falling values in whole numbers: 1000 for the first, 333 for the third, 33
    // for the last.
    for (std::uint32_t i = 1; i <= 30; ++i) ranking.player_list.push_back({std::to_string(i), 1000 / i, i});
    ui.Receive(std::move(ranking));
    ui.Step(0.5);
  });
  ui.Pictures("melee-rewards", [this] {
    Enter();
    // Shows the second tab with the opening times unfolded.
    ui.Click("CommonTabItem#2");
    ui.Click("TimeIcon");
    ui.Step(0.5);
  });
}

}  // namespace
