// The screens for payments with rewards on several days.
#include "base/Format.h"
#include "core/util/Text.h"
#include "economy/recharge/RechargeUILogic.h"
#include "economy/recharge/SimpleFirstRechargeUILogic.h"
#include "economy/recharge/SingleFirstRechargeUILogic.h"
#include "economy/store/NewStoreLeftTabsUILogic.h"
#include "lobby/main/MainEntrances.h"
#include "protocol/PROTO_CHARGE.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_CARD;
using enum FirstRechargeType;

// The fixture gives the player two payments with daily rewards: a permanent one with ID 1 and an
// event with ID 2. Receive sends the state of both, and the tests move through the days by sending
// it again with a higher day or more claimed rewards. A reward's ID joins the payment's ID and the
// day, so 102 is day 2 of the first payment and 203 day 3 of the event. Screens and the lobby's
// entrances both follow FirstRechargeDataManager, so a test can check either after a message or a
// change of the clock.
struct FirstPayment : testing::Test {
  PlayerRig ui;
  const std::uint64_t now = std::uint64_t(Clock::UnixTime());

  FirstPayment() {
    GlobalDatas::Datas().SetCurServerTime(std::int64_t(now));
    GlobalDatas::Datas().SetMilitaryrank(12);
    // The first item is recognised by its InsideID as well as its tag: a test below sends the same
    // item ID with another InsideID, and the offer disappears.
    ui.Receive(PROTO_CHARGE::TSM_CHARGE_ITEM{
        .Items = {{.ItemID = "first", .PriceType = "USD", .Price = 99, .activity_tag = "shouchong", .InsideID = 401},
                  {.ItemID = "recharge7", .PriceType = "USD", .Price = 999, .activity_tag = "recharge.1"}},
        .PlayMoney = PROTO_CHARGE::TPlayMoney{2301, 3000, std::uint32_t(now + 11 * 86400)}});
    Receive(0, {});
  }
  // The event has two ends. It runs for 6 more days but stays visible for 10, which leaves 4 days
  // for claiming rewards only. Day 0 stands for a player who hasn't paid.
  TFirstRecharge Event(std::uint32_t day, std::vector<std::uint32_t> claimed = {}) const {
    return {.stdid = 2,
            .showbegin = now - 86400,
            .showend = now + 10 * 86400,
            .endtime = now + 6 * 86400,
            .award_list = std::move(claimed),
            .cur_day = day};
  }
  // The day applies to both payments, but the claimed rewards only to the first. A test that needs
  // claims in the event has to send Event itself.
  void Receive(std::uint32_t day, std::vector<std::uint32_t> claimed) {
    ui.Receive(TSM_FIRST_RECHARGE_LIST{
        .recharge_list = {{.stdid = 1, .award_list = std::move(claimed), .cur_day = day}, Event(day)}});
  }
  template <class Screen> void Open(FirstRechargeType type, int source = 0) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<Screen>(nullptr, FirstRechargeParam{source, type});
    ui.Step(0.6);
  }
};

TEST_F(FirstPayment, IsBoughtAndClaimedDayByDay) {
  ui.Pictures("first payment", [&] { Open<SimpleFirstRechargeUILogic>(E_FirstRecharge, 1); });
  Open<SimpleFirstRechargeUILogic>(E_FirstRecharge);
  EXPECT_FALSE(ui.Shown("GetAwardButton"));
  EXPECT_TRUE(ui.Shown("VipBrings")) << "it leads to VIP 1";
  // The expected score is calculated for rank 1 with the game's own helper, so changes to the
  // vehicle's values don't break the test.
  EXPECT_EQ(ui.Text("ViewVehilce#1/VScoreLabel"),
            Format(L("ID_VehicleScore"), GameUtil::Localized(AVehicleHelper::GetVehicleScore(110069, 1))))
      << "a trial vehicle keeps the rank with which it comes";
  ui.sent.clear();
  ui.Click("BuyButton");
  EXPECT_EQ(ui.Sent<PROTO_CHARGE::TCM_CREATE_ORDER>()->ItemID, "first");
  Receive(2, {101});
  ui.Pictures("first payment bought", [&] { Open<SimpleFirstRechargeUILogic>(E_FirstRecharge); });
  Open<SimpleFirstRechargeUILogic>(E_FirstRecharge);
  EXPECT_FALSE(ui.Shown("BuyButton"));
  EXPECT_FALSE(ui.Shown("VipBrings"));
  ui.sent.clear();
  // Day 1 is already claimed and day 3 hasn't come, so neither click may send a request. Only day
  // 2 lies between these limits.
  ui.Click("DateItem#1/GetAwardButton");
  ui.Click("DateItem#3/GetAwardButton");
  EXPECT_FALSE(ui.Sent<TCM_FIRST_RECHARGE_REWARD>());
  ui.Click("DateItem#2/GetAwardButton");
  EXPECT_EQ(ui.Sent<TCM_FIRST_RECHARGE_REWARD>()->awardstdid, 102u);
  // The request alone changes nothing. Reward 102 counts as open until the server's next message
  // lists it as claimed.
  EXPECT_EQ(FirstRechargeDataManager::Ins().ClaimsCount(E_FirstRecharge), 1);
  Receive(3, {101, 102, 103});
  EXPECT_TRUE(FirstRechargeDataManager::Ins().IsReceived(E_FirstRecharge));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(FirstPayment, IsOfferedOnlyWhereItIsSold) {
  // The entrance is looked up and asked anew at each call, so the same check can follow every
  // message.
  const auto isOffered = [] { return MainEntrances::IsShown(*MainEntrances::Ins().Find("ShouChongButton")); };
  EXPECT_TRUE(isOffered());
  ui.Receive(PROTO_CHARGE::TSM_CHARGE_ITEM{.Items = {{.ItemID = "first", .InsideID = 1}}});  // it sells something else
  EXPECT_FALSE(isOffered());
  // The shop still lacks the item here, so the entrance can only be back because the player has
  // paid.
  Receive(1, {});
  EXPECT_TRUE(isOffered()) << "buyers still claim their rewards";
}

TEST_F(FirstPayment, AnEventHasATabForEachDay) {
  ui.Pictures("payment event", [&] { Open<SingleFirstRechargeUILogic>(E_Activity); });
  ui.Pictures("payment days", [&] { Open<SingleFirstRechargeUILogic>(E_FirstRecharge, 1); });
  Open<SingleFirstRechargeUILogic>(E_Activity);
  // A time left at 0 would be printed as a date in 1970 in UTC.
  EXPECT_EQ(ui.Text("LimitTime").find("1970"), std::string::npos);
  ui.sent.clear();
  ui.Click("BuyButton");
  EXPECT_EQ(ui.Sent<PROTO_CHARGE::TCM_CREATE_ORDER>()->ItemID, "recharge7");
  // Days 1 to 3 can be claimed now and none of them is, so the selected tab decides which reward
  // is requested.
  Receive(3, {});
  ui.Click("DateItem#3");
  ui.Click("GetButton");
  EXPECT_EQ(ui.Sent<TCM_FIRST_RECHARGE_REWARD>()->awardstdid, 203u);
  // News of the gold must not move the selection or be taken for the confirmation of day 3.
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 60);  // the reward comes before the new state of the days
  TSM_FIRST_RECHARGE_UPDATE update;
  update.recharge.Make() = Event(3, {203});
  ui.Receive(update);
  ui.sent.clear();
  ui.Click("GetButton");
  const auto next = ui.Sent<TCM_FIRST_RECHARGE_REWARD>();
  ASSERT_TRUE(next) << "the next day is selected";
  // Days 4 to 7 haven't come, so after day 3 the selection goes back to the earliest reward that
  // is left.
  EXPECT_EQ(next->awardstdid, 201u);
  // Eight days on, the event has ended after 6 but is still visible until 10. Rewards 201 and 202
  // are what keeps it open.
  GlobalDatas::Datas().SetCurServerTime(std::int64_t(now) + 8 * 86400);
  EXPECT_TRUE(FirstRechargeDataManager::Ins().IsOpen(E_Activity)) << "there are rewards left";
  const auto hasPage = [] { return MainEntrances::IsShown(*MainEntrances::Ins().Find("ActivityRechargeButton")); };
  EXPECT_TRUE(hasPage());
  ui.Receive(TSM_FIRST_RECHARGE_LIST{.recharge_list = {Event(7, {201, 202, 203, 204, 205, 206, 207})}});
  EXPECT_FALSE(hasPage()) << "all rewards are claimed";
  // The clock still stands between the two ends, but with day 0 there is nothing to claim and no
  // longer anything to buy.
  Receive(0, {});
  EXPECT_FALSE(FirstRechargeDataManager::Ins().IsOpen(E_Activity)) << "others have nothing to do there";
  Receive(3, {});
  // Past day 10 even unclaimed rewards don't keep the event open.
  GlobalDatas::Datas().SetCurServerTime(std::int64_t(now) + 11 * 86400);
  EXPECT_FALSE(FirstRechargeDataManager::Ins().IsOpen(E_Activity));
  Receive(3, {});
  ui.Step(1);
  EXPECT_FALSE(UISubsystem::IsTop<SingleFirstRechargeUILogic>()) << "it closes with the event";
  EXPECT_EQ(ui.Problems(), "");
}

// Whoever looks at a day's vehicle from there returns to that day.
TEST_F(FirstPayment, TheStoreKeepsTheChosenDay) {
  GlobalDatas::Datas().SetMilitaryrank(20);
  Receive(3, {});
  UISubsystem::PushUIPlugin<NewStoreNamespace::NewStoreLeftTabsUILogic>(nullptr, 500000);
  ui.Step(0.6);
  ui.Click("DateItem#3");
  // The store stays beneath this screen and is uncovered again, without being opened anew.
  UISubsystem::PushUIPlugin<RechargeUILogic>();  // as good as a vehicle's screen
  ui.Step(1);
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  ui.sent.clear();
  ui.Click("GetButton");
  const auto claimed = ui.Sent<TCM_FIRST_RECHARGE_REWARD>();
  ASSERT_TRUE(claimed);
  // Rewards 201 and 202 could be claimed as well, so only a kept selection leads to 203.
  EXPECT_EQ(claimed->awardstdid, 203u);
}

}  // namespace
