// Fundraising, the peak event and the contest of all players. The tests play the server.
#include "activities/board_game/MonoplyMainUILogic.h"
#include "activities/challenge/ChallengeActivityUILogic.h"
#include "activities/pageant/PageantMainUI.h"
#include "activities/supply/RaiseNewUILogic.h"
#include "activities/supply/SilverUILogic.h"
#include "base/Format.h"
#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_RANK.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "protocol/PROTO_VEHICLE.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "state/activities/supply/RaiseDataManager.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_activity.h"
#include "tables/rows_guide.h"
#include "tables/rows_shop.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <gtest/gtest.h>

namespace supply_test {

using namespace PROTO_EXCHANGE;
using namespace PROTO_PAGEANT;

// A player with the ID "1" and some gold, at a fixed server time. The Receive methods send the
// messages of the events with times around kNow, so that the events are running. OpenPeakEvent
// also opens its screen, while the other tests push theirs, some before the data and some after
// it, because both orders occur.
struct Events : testing::Test {
  static constexpr std::int64_t kNow = 1'935'000'000;
  PlayerRig ui;
  Events() {
    GlobalDatas::Datas().Uid = "1";
    GlobalDatas::Datas().SetMilitaryrank(12);
    GlobalDatas::Datas().SetCurServerTime(kNow);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 100);
  }
  void ReceiveRaised(std::uint32_t count) {
    // The first exchange is the free one: a count of 0 leaves it open, and from 1 on it is used
    // up, however many follow.
    ui.Receive(TSM_GOLD_EXCHANGE_INFO{.exchange_count = count, .free_count = std::min(count, 1u)});
  }
  // The player's own points and those of the whole server come in two messages. Reward 1 is
  // already taken, so the next one to claim is 2. The contest runs for another 200,000 seconds and
  // stays visible for 100,000 more.
  void ReceiveContest(std::uint32_t points, std::uint32_t reached) {
    ui.Receive(TSM_ACTIVITY_PAGEANT{.money = points,
                                    .reward_list = {1},
                                    .activity_begin = kNow - 1000,
                                    .activity_end = kNow + 200'000,
                                    .activity_show_begin = kNow - 1000,
                                    .activity_show_end = kNow + 300'000});
    ui.Receive(TSM_ACTIVITY_PAGEANT_SERVER{.score_server = reached});
  }
  void ReceivePlaces(std::uint32_t board = 107) {
    // The player's own place and points agree with the list: place 3 has 700 - 3 * 20 = 640.
    PROTO_RANK::TSM_RANK_RESULT message{.rank_id = board, .rank_idx = 3, .rank_value = 640};
    constexpr const char* kNames[] = {"GreyFinch", "Okafor", "Lindqvist", "HammerAmber99x", "铁狐狸", "Marta"};
    for (std::uint32_t i = 1; i <= 12; ++i) {
      PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST who{.RoleID = std::to_string(i)};
      who.Abstract.Make() = {.RoleName = kNames[i % 6], .Level = 12};
      ui.Receive(std::move(who));
      // Players 1 and 3 change places, so that the player, whose ID is "1", isn't the best. The
      // first place gets 1100 points, far ahead of the 660 of the second, but less than the 1500
      // that rank 1 requires in the contest.
      message.player_list.push_back({.role_id = std::to_string(i == 3   ? 1
                                                               : i == 1 ? 3
                                                                        : i),
                                     .rank_value = i == 1 ? 1100 : 700 - i * 20,
                                     .rank_idx = i});
    }
    ui.Receive(std::move(message));
  }
  void OpenPeakEvent(bool tried = true) {  // its vehicle, for a day
    using namespace PROTO_PEAK_CHALLENGE;
    // The event began 100,000 seconds ago, which is more than one day and less than two, so this
    // is its second day. CurrentTaskID 105 is the first task below that isn't finished.
    PROTO_PEAK_CHALLENGE::TSM_ACTIVITY_INFO info{.BeginTime = kNow - 100'000,
                                                 .RewardTime = kNow + 500'000,
                                                 .EndTIme = kNow + 700'000,
                                                 .LeaseOrderCount = 4,
                                                 .NextWaitSec = 4000,
                                                 .CountLimitVehicleID = 110077,
                                                 .PermanentVehicleID = 4050,
                                                 .CurrentTaskID = 105,
                                                 .TmpVehicleGetted = tried,
                                                 .GroupID = 1,
                                                 .OpenDay = 7};
    constexpr const char* kTexts[] = {"ID_Do_Fight", "ID_Do_Damage", "ID_Challenge_KillsOnce"};
    // Three tasks for each of seven days: i / 3 + 1 puts tasks 101 to 103 on day 1 and 121 on day
    // 7. Each names the one before it as PreTaskID, and the first has none. Four are finished; the
    // fourth differs from the three before it in its status, 1 instead of 2.
    for (std::uint32_t i = 0; i < 21; ++i) {
      TTask task{.TaskID = 101 + i,
                 .DayIdx = i / 3 + 1,
                 .Headline = kTexts[i % 3],
                 .PreTaskID = i ? 100 + i : 0,
                 .Reward = {{.ItemID = 2002, .Count = 3000}, {.ItemID = 1002, .Count = 1}},
                 .Progress = {{.ConditionID = 5450 + i % 3, .Progress = 1, .Show = 3}},
                 .Isfinished = i < 4,
                 .Status = i < 3    ? 2u
                           : i == 3 ? 1u
                                    : 0u};
      info.TaskList.push_back(std::move(task));
    }
    ui.Receive(std::move(info));
    UISubsystem::PushUIPlugin<ChallengeActivityUILogic>();
  }
};

TEST_F(Events, SilverIsRaisedOnceForNothingAndShowsEachMultiplier) {
  ReceiveRaised(0);
  UISubsystem::PushUIPlugin<RaiseNewUILogic>();
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("OperateParent1/Caption"), "Free");
  ui.Click("OperateParent1/Button");
  ui.Step(0.1);
  EXPECT_EQ(ui.Sent<TCM_GOLD_EXCHANGE>()->exchange_id, 1u);
  // The first request hasn't been answered yet, so this click must send nothing.
  ui.Click("OperateParent2/Button");
  EXPECT_FALSE(ui.Sent<TCM_GOLD_EXCHANGE>()) << "its result would replace that of the first request";
  TSM_GOLD_EXCHANGE_RESULT result;
  // Two results in one message are shown one after the other, not as a sum. The steps of time
  // below look once while the first multiplier is visible and once after it has given way to the
  // second.
  for (const std::uint32_t times : {1u, 5u}) result.data_list.push_back({.money = 1750, .double_ = times});
  ui.Receive(std::move(result));
  // The new count follows the result as a message of its own, and the 2 in "2/3" comes from it.
  ReceiveRaised(2);
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("Magnification"), "×1");
  ui.Step(0.7);
  EXPECT_EQ(ui.Text("Magnification"), "×5");
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("ObtainItemFrame"));
  EXPECT_EQ(ui.Text("ProgressBox/ActiveValue"), "2/3");
  EXPECT_EQ(ui.Problems(), "");
}

// No screen of the exchange is open when the result arrives. The silver has been granted by then,
// so the frame with the items must appear anyway.
TEST_F(Events, SilverIsShownEvenIfThePlayerHasLeft) {
  TSM_GOLD_EXCHANGE_RESULT result;
  result.data_list.push_back({.money = 1750, .double_ = 3});
  ui.Receive(std::move(result));
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("ObtainItemFrame"));
}

TEST_F(Events, ALeasedVehicleIsOfferedForTheNextBattle) {
  constexpr std::uint32_t kKestrel = 110024, kLeased = 110077;
  // A vehicle arrives as it would from the server. A UseCount above 0 makes it a leased one with
  // that many battles; the ordinary vehicle has 0.
  const auto receive = [&](std::uint32_t vehicle, std::uint32_t uses) {
    PROTO_VEHICLE::TSM_VEHICLE_ADD added;
    added.Vehicle.Make() = {.VehicleStdID = vehicle, .IsGet = true, .IsBattleList = true, .Rank = 1, .UseCount = uses};
    ui.Receive(std::move(added));
    ui.Step(0.5);
  };
  receive(kKestrel, 0);
  // Another vehicle is selected first, so the last check shows that the button has changed the
  // selection. It must have arrived before, because GetVehicleById looks it up among the known
  // ones.
  SelectedVehicle::Ins().Select(VehicleDatas::Ins().GetVehicleById(kKestrel));
  UISubsystem::PushUIPlugin<ChallengeActivityUILogic>();
  ui.Step(0.5);
  receive(kLeased, 3);
  ASSERT_TRUE(ui.Shown("OKButton"));
  ui.Click("OKButton");
  ui.Step(0.5);
  EXPECT_EQ(SelectedVehicle::Ins().Get()->Id(), int(kLeased));
}

// A vehicle with a DueTime is on trial and doesn't count as owned, although IsGet is set, or the
// event would stop selling it. The same record with a DueTime of 0 is owned for good.
TEST_F(Events, AVehicleOnTrialCanBeBought) {
  auto& event = ChallengeActivityManger::Ins();
  event.PermanentStdVehicleID = 110024;
  AVehicle::Record record{.VehicleStdID = event.PermanentStdVehicleID, .IsGet = true, .Rank = 1, .DueTime = 86400};
  VehicleDatas::Ins().AddVehicle(record);
  EXPECT_FALSE(event.HasVehicle());
  record.DueTime = 0;
  VehicleDatas::Ins().UpdateVehicle(record);
  EXPECT_TRUE(event.HasVehicle());
}

TEST_F(Events, AVehicleOnTrialSaysForHowLong) {
  constexpr std::uint32_t kOnTrial = 110069;
  // Both vehicles are in the garage before the trial is announced. The opposite order is the
  // subject of the next test.
  for (const std::uint32_t vehicle : {110024u, kOnTrial}) {
    PROTO_VEHICLE::TSM_VEHICLE_ADD added;
    added.Vehicle.Make() = {.VehicleStdID = vehicle, .IsGet = true, .IsBattleList = true, .Rank = 1};
    ui.Receive(std::move(added));
  }
  SelectedVehicle::Ins().Select(VehicleDatas::Ins().GetVehicleById(110024));
  OpenPeakEvent();
  ui.Step(0.5);
  // The time is a length in seconds, not a date: 3 * 86400 becomes "3d".
  ui.Receive(PROTO_PEAK_CHALLENGE::TSM_CM_GET_TMP_VEHICLE_OK{.VehicleID = kOnTrial, .Time = 3 * 86400});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("Lent/LimitLabel"), "Oriole (trial) is yours for 3d.");
}

// The announcement names a vehicle that the garage doesn't have yet. It has to be kept until the
// vehicle arrives, or the player would never be told about the trial.
TEST_F(Events, AVehicleOnTrialCanArriveAfterItsAnnouncement) {
  constexpr std::uint32_t kOnTrial = 110069;
  const auto receive = [this](std::uint32_t vehicle) {
    PROTO_VEHICLE::TSM_VEHICLE_ADD added;
    added.Vehicle.Make() = {.VehicleStdID = vehicle, .IsGet = true, .IsBattleList = true, .Rank = 1};
    ui.Receive(std::move(added));
  };
  receive(110024);
  SelectedVehicle::Ins().Select(VehicleDatas::Ins().GetVehicleById(110024));
  OpenPeakEvent();
  ui.Step(0.5);
  ui.Receive(PROTO_PEAK_CHALLENGE::TSM_CM_GET_TMP_VEHICLE_OK{.VehicleID = kOnTrial, .Time = 3 * 86400});
  receive(kOnTrial);
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("Lent/LimitLabel"));
}

TEST_F(Events, OnlyAsManyOrdersAreSpentAsTheLeasedVehicleHasRoomFor) {
  PROTO_VEHICLE::TSM_VEHICLE_ADD leased;
  // With 8 battles left there is room for two more orders. The player has four, so sending the
  // whole stock would waste the other two.
  leased.Vehicle.Make() = {.VehicleStdID = 110077, .IsGet = true, .IsBattleList = true, .Rank = 1, .UseCount = 8};
  ui.Receive(std::move(leased));
  OpenPeakEvent();  // with four orders
  ui.Step(0.5);
  ui.Click("RentButton");
  const auto request = ui.Sent<PROTO_PEAK_CHALLENGE::TCM_USE_LEASE_ORDER>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->UseCount, 2u);
}

TEST_F(Events, TodaysCardIsInSightHoweverManyDaysThePeakEventHas) {
  using namespace PROTO_PEAK_CHALLENGE;
  constexpr std::uint32_t kDays = 14;
  // The event began 30 days ago and has 14 days, so today's card is the last one. The list has to
  // scroll to its end by itself, since nothing in this test moves it.
  PROTO_PEAK_CHALLENGE::TSM_ACTIVITY_INFO info{.BeginTime = kNow - 30 * 86400,
                                               .RewardTime = kNow + 500'000,
                                               .EndTIme = kNow + 700'000,
                                               .TmpVehicleGetted = true,
                                               .OpenDay = kDays};
  for (std::uint32_t day = 1; day <= kDays; ++day)
    info.TaskList.push_back({.TaskID = day, .DayIdx = day, .Headline = "ID_Do_Fight", .Isfinished = 1, .Status = 2});
  ui.Receive(std::move(info));
  UISubsystem::PushUIPlugin<ChallengeActivityUILogic>();
  ui.Step(1);
  EXPECT_TRUE(ui.Find("CardList")->Get<engine::ScrollView>()->ShowsEnd());
}

TEST_F(Events, MoreBattlesCanComeAsAChangeOfTheLeasedVehicle) {
  constexpr std::uint32_t kLeased = 110077;
  for (const std::uint32_t vehicle : {110024u, kLeased}) {
    PROTO_VEHICLE::TSM_VEHICLE_ADD added;
    // The leased vehicle is known already, with two battles left, when the screen opens. Further
    // battles then come as an update and not as a new vehicle.
    added.Vehicle.Make() = {.VehicleStdID = vehicle, .IsGet = true, .IsBattleList = true, .Rank = 1, .UseCount = 2};
    ui.Receive(std::move(added));
  }
  SelectedVehicle::Ins().Select(VehicleDatas::Ins().GetVehicleById(110024));
  OpenPeakEvent();
  ui.Step(0.5);
  // The order is used up before the vehicle changes, as two separate messages. The offer has to
  // react to the second one, whose UseCount of 6 is the number shown.
  ui.Receive(PROTO_PEAK_CHALLENGE::TSM_LEASE_ORDER_CHG{.LeaseOrderCount = 0});
  PROTO_VEHICLE::TSM_VEHICLE_UPDATE more;
  more.Vehicle.Make() = {.VehicleStdID = kLeased, .IsGet = true, .IsBattleList = true, .Rank = 1, .UseCount = 6};
  ui.Receive(std::move(more));
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("UsesLabel"), "Battles left: 6");
  EXPECT_TRUE(ui.Shown("Lent/OKButton")) << "the player can drive it next";
}

TEST_F(Events, ATaskOfThePeakEventSaysAllThatItAsksFor) {
  OpenPeakEvent();
  using namespace PROTO_PEAK_CHALLENGE;
  // OnceAchieve adds the last part of the text, "in one battle".
  TTask task{.TaskID = 1, .DayIdx = 1, .Headline = "ID_Fund", .OnceAchieve = 1};
  // Each line of the description becomes a part of the text, joined by dots. The first two belong
  // to the entries of Progress in the same order. The third has no entry and is shown as it
  // stands.
  task.Des = "ID_Do_Destroy\nID_Do_Win\nID_ChallengeTips";
  // Show decides whether numbers appear: the first condition with 3 gets "1/4", the second with 2
  // gets none.
  task.Progress = {{.ConditionID = 5456, .Progress = 1, .Show = 3}, {.ConditionID = 5453, .Show = 2}};
  ui.Receive(PROTO_PEAK_CHALLENGE::TSM_ACTIVITY_INFO{.BeginTime = kNow - 1000,
                                                     .RewardTime = kNow + 500'000,
                                                     .EndTIme = kNow + 700'000,
                                                     .TaskList = {task},
                                                     .OpenDay = 1});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("TaskCardItem/Progress"),
            "Destroy vehicles 1/4 · Win battles · Only battles in the leased vehicle count. · in one battle");
  EXPECT_FALSE(ui.Shown("NoTasks"));
  // A second message replaces the list of tasks and doesn't add to it. Without tasks the screen
  // must say so, not keep the old card.
  ui.Receive(PROTO_PEAK_CHALLENGE::TSM_ACTIVITY_INFO{
      .BeginTime = kNow - 1000, .RewardTime = kNow + 500'000, .EndTIme = kNow + 700'000, .OpenDay = 1});
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("NoTasks"));
}

TEST_F(Events, TheContestShowsFreePlacesAndClaimsInOrder) {
  ReceiveContest(640, 300);
  UISubsystem::PushUIPlugin<PageantMainUI>();
  ui.Step(0.5);
  // The places arrive when the screen is already open, so the list has to be filled afterwards.
  ReceivePlaces();
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("RankItem#1/RankLabel"), "1");
  // The best player has 1100 points and rank 1 requires 1500, so nobody holds it. That player
  // therefore appears in the second row.
  EXPECT_EQ(ui.Text("RankItem#1/ValueLabel"), "1500") << "a free rank shows the required points";
  EXPECT_EQ(ui.Text("RankItem#2/ValueLabel"), "1100");
  // Two neighbouring values on both sides of a mark: the bar must reach 47% exactly at 280 and not
  // one point earlier.
  for (const auto& [reached, percent] : {std::pair(279u, "46.5%"), {280u, "47%"}}) {  // 280 is the mark "at 47%"
    ui.Receive(TSM_ACTIVITY_PAGEANT_SERVER{.score_server = reached});
    ui.Step(0.1);
    EXPECT_EQ(ui.Text("ProgressValue"), percent);
  }
  ui.Click("GetAwardBtn");
  // Reward 1 is in the list of those already taken, so the button claims the next one.
  EXPECT_EQ(ui.Sent<TCM_ACTIVITY_PAGEANT_REWARD>()->reward_id, 2u);
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Events, TheContestsRankingReachesAsFarAsBeforeWhenThePlayerReturns) {
  constexpr std::uint32_t kRead = 40, kPageant = 107;
  ReceiveContest(640, 300);
  UISubsystem::PushUIPlugin<PageantMainUI>();
  ui.Step(0.5);
  PROTO_RANK::TSM_RANK_RESULT places{.rank_id = kPageant};
  for (std::uint32_t i = 1; i <= kRead; ++i)
    places.player_list.push_back({.role_id = std::to_string(i), .rank_value = 700 - i, .rank_idx = i});
  ui.Receive(std::move(places));
  // Another screen covers the contest and is closed again. What was sent until then is dropped, so
  // the request below belongs to the return.
  UISubsystem::PushUIPlugin<RaiseNewUILogic>();
  ui.Step(1);
  ui.sent.clear();
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  const auto asked = ui.Sent<PROTO_RANK::TCM_RANK_REQUEST>();
  ASSERT_TRUE(asked);
  // The request reaches to place 40, as far as the player had read. A shorter one would cut the
  // list under the reader.
  EXPECT_EQ(asked->to_idx, kRead);
}

// Twenty players are loaded. The first of them has place 4, since the better ones require more points.
TEST_F(Events, TheContestsPlaceIsRightBeforeThePlayerHasScrolledToIt) {
  constexpr std::uint32_t kLoaded = 20, kPageant = 107;
  ReceiveContest(60, 300);
  UISubsystem::PushUIPlugin<PageantMainUI>();
  ui.Step(0.5);
  // The server says 25, counted without free ranks. The first player has 699 points and stands in
  // place 4, so three ranks are free and 25 + 3 = 28. Place 25 isn't among the loaded ones, so the
  // shift has to come from those that are.
  PROTO_RANK::TSM_RANK_RESULT places{.rank_id = kPageant, .rank_idx = 25, .rank_value = 60};
  for (std::uint32_t i = 1; i <= kLoaded; ++i)
    places.player_list.push_back({.role_id = std::to_string(100 + i), .rank_value = 700 - i, .rank_idx = i});
  ui.Receive(std::move(places));
  ui.Step(0.1);
  EXPECT_EQ(ui.Text("MyRankLab"), "Your place: 28");
}

// Player 120 was last on the first page and has been pushed down to 21 by somebody who moved up.
// The list then holds 21 different players, but the own place is 22; counting rows would give one
// too few.
TEST_F(Events, TheContestsPlacesStayRightWhenSomebodyWasOvertaken) {
  constexpr std::uint32_t kPage = 20, kPageant = 107;
  ReceiveContest(1970, 300);
  UISubsystem::PushUIPlugin<PageantMainUI>();
  ui.Step(0.5);
  PROTO_RANK::TSM_RANK_RESULT places{.rank_id = kPageant, .rank_idx = 22, .rank_value = 1970};
  for (std::uint32_t i = 1; i <= kPage; ++i)
    places.player_list.push_back({.role_id = std::to_string(100 + i), .rank_value = 2000 - i, .rank_idx = i});
  // The message is copied, not moved, because it is filled again for the second page.
  ui.Receive(places);
  places.player_list.clear();  // the next page begins with the last one of the first
  places.player_list.push_back({.role_id = "120", .rank_value = 1980, .rank_idx = 21});
  places.player_list.push_back({.role_id = "1", .rank_value = 1970, .rank_idx = 22});
  ui.Receive(places);
  ui.Step(0.1);
  EXPECT_EQ(ui.Text("MyRankLab"), "Your place: 22");
}

TEST_F(Events, TheContestRanksNobodyWhomTheServerDoesNot) {
  constexpr std::uint32_t kPageant = 107;
  // The second row requires 0 points, which a player with none would fulfil. The server's answer
  // has no place for the player, and that decides: the label says that the player isn't listed.
  const TestTables places({{&StdPageant::kClass, "id tallranking lowranking Forintegral\n1 1 3 100\n2 4 20 0\n"}},
                          TestTables::Others::OfTheGame);
  ReceiveContest(0, 300);
  UISubsystem::PushUIPlugin<PageantMainUI>();
  ui.Step(0.5);
  ui.Receive(PROTO_RANK::TSM_RANK_RESULT{.rank_id = kPageant});
  ui.Step(0.1);
  EXPECT_EQ(ui.Text("MyRankLab"), Format(L("ID_StdPageant_My_ranking"), L("ID_Rank_NotListed")));
}

TEST_F(Events, PointsThatWereBoughtCanBeUsedAtOnce) {
  constexpr std::uint32_t kStreamer = 2303;
  ReceiveContest(640, 300);
  UISubsystem::PushUIPlugin<PageantMainUI>();
  ui.Step(0.5);
  ui.Click("AddScoreItem1");
  ui.Step(0.5);
  ui.Click("FunctionButton");
  ASSERT_TRUE(ui.Sent<PROTO_ITEMPACK::TCM_ITEM_QUICKBUY>());
  // The purchase is played in the order of the server: first the items are in the pack, then the
  // frame shows what was obtained. The dialog takes its number from what the player has by then.
  ui.Have(kStreamer, 3);
  const auto bought = ObtainItemData::CreatObtainItemData();
  bought->AddRepeat(ItemData::CreatItemData(kStreamer, 3));
  UIHelper::ShowObtainItem(bought);
  ui.Step(2);
  // The frame with the items is still open, and the dialog must wait until it is closed. Otherwise
  // one would cover the other.
  EXPECT_FALSE(ui.Shown("SelectControlConfirm"));
  ui.Click("ObtainItemFrame");
  ui.Step(1);
  ASSERT_TRUE(ui.Shown("SelectControlConfirm"));
  ui.Click("ConfirmButton");
  // The dialog opens with the three that were bought, and they are used without another choice.
  EXPECT_EQ(ui.Sent<TCM_ACTIVITY_PAGEANT_INC_SCORE>()->item_list[0].ItemCount, 3u);
  EXPECT_TRUE(HeldButton::Is(*ui.Find("AddScoreItem1"))) << "the server hasn't taken these three yet";
  ui.Step(0.1);
  EXPECT_TRUE(ui.Shown("AddScoreItem1/Fireworks"));
}

TEST_F(Events, ThePeakEventShowsNoMoreThanTheNextDay) {
  OpenPeakEvent();  // on its second day
  ui.Step(0.6);
  // Selects a day and returns the title that is shown afterwards. A day that can't be opened
  // leaves the old title, which is how a refusal is recognised.
  const auto chosen = [&](int day) {
    ui.Click(Format("CarItem#{0}", day));
    ui.Step(0.3);
    return ui.Text("DayName");
  };
  const std::string next = chosen(3);
  EXPECT_NE(next, chosen(2));
  // Day 3 is chosen again because the line before has left day 2 selected. Only then does an
  // unchanged title after day 4 mean that the click was refused.
  EXPECT_EQ(chosen(3), next);
  EXPECT_EQ(chosen(4), next) << "too early";
}

TEST_F(Events, FreeExchangesDontRemindWhoMayNotMakeThem) {
  // With the game's own table the free exchange waits without a message from the server. The row
  // below has 0 in its raise column, so that player may not make an exchange and must not be
  // reminded.
  EXPECT_TRUE(RaiseDataManager::Ins().Waits());
  const TestTables tables({{&StdVip::kClass, "vipIndex vipLv raise\n1 0 0\n"}}, TestTables::Others::OfTheGame);
  EXPECT_FALSE(RaiseDataManager::Ins().Waits());
}

TEST_F(Events, SuppliesStandInTheOrderOfTheirRanks) {
  // The ranks 8, 5, 7 and 9 don't follow the order of the IDs. Sorted by rank the functions are
  // 26, 29, 15 and 55, so an order by ID would be noticed in the first two titles.
  const TestTables tables({{&StdFunctionOpen::kClass, "ID level\n15 8\n26 5\n29 7\n55 9\n"}},
                          TestTables::Others::OfTheGame);
  UISubsystem::PushUIPlugin<SilverUILogic>();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("Supply#1/Title"), L("ID_Nice_ceremony"));
  EXPECT_EQ(ui.Text("Supply#2/Title"), L("ID_RaziFactory"));
}

TEST_F(Events, LookGood) {
  // The same event twice, once after the trial vehicle was received and once before.
  ui.Pictures("peak", [&] { OpenPeakEvent(); });
  ui.Pictures("peak-trial", [&] { OpenPeakEvent(false); });
  ui.Pictures("raise", [&] {
    TSM_GOLD_EXCHANGE_INFO info{.exchange_count = 1, .free_count = 1};
    for (const std::uint32_t times : {1u, 3u})
      info.log_list.push_back({.role_id = "1", .time = kNow, .double_ = times, .money = 1750});
    ui.Receive(std::move(info));
    UISubsystem::PushUIPlugin<RaiseNewUILogic>();
  });
  ui.Pictures("raise_lucky", [&] {
    UISubsystem::PushUIPlugin<RaiseNewUILogic>();
    ui.Step(0.4);
    // The result comes after the screen has opened, so that the picture catches it while it is
    // being shown.
    TSM_GOLD_EXCHANGE_RESULT result;
    for (int i = 0; i < 3; ++i) result.data_list.push_back({.money = 1750, .double_ = 5});
    ui.Receive(std::move(result));
  });
  ui.Pictures("pageant", [&] {
    ReceiveContest(640, 300);
    UISubsystem::PushUIPlugin<PageantMainUI>();
    ui.Step(0.4);
    ReceivePlaces();
  });
  ui.Pictures("pageant_points", [&] {
    // The contest isn't sent again here: its messages went to the same rig for the picture before.
    UISubsystem::PushUIPlugin<PageantMainUI>();
    ui.Step(0.4);
    ui.Click("ScoreBtn");
  });
  ui.Pictures("expedition_ranking", [&] {
    constexpr std::uint32_t kBoardGame = 23;
    UISubsystem::PushUIPlugin<MonoplyMainUILogic>();
    ui.Step(0.4);
    ui.Click("RankButton");
    // The board game uses the same kind of ranking with the number 23. The player is third in it,
    // so the own row has a prize to show.
    ReceivePlaces(kBoardGame);
    EXPECT_TRUE(ui.Shown("PersonalList/RewardItem")) << "what the player's own place brings";
  });
}

}  // namespace supply_test
