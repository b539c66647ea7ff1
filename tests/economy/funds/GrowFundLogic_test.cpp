/*
 * Plays the server for the screen of the growth funds: messages set the state, and the tests read
 * the texts and the requests that come back. The fixture sends the player's means, the prices,
 * three open funds and the tasks of fund 1. Open then builds the screen on that state, which lives
 * outside the screen and so survives its closing. Tests change the state with an update, let some
 * time pass and look again. Tables can be replaced for one test, but a row that is edited in place
 * has to be put back by hand.
 */
#include "economy/funds/GrowFundLogic.h"

#include "economy/recharge/RechargeUILogic.h"
#include "economy/store/NewStoreLeftTabsUILogic.h"
#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_FUND.h"
#include "protocol/PROTO_VIP.h"
#include "state/economy/funds/GrowFundDataManager.h"
#include "state/economy/vip/VipDatas.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_FUND;

// Starts each test with 640 gold, three of item 1003 and no fund bought. Several results depend on
// these amounts, such as the item fund that costs five and can't be paid.
struct FundScreen : testing::Test {
  PlayerRig ui;

  FundScreen() {
    GlobalDatas::Datas().SetCurServerTime(Clock::UnixTime());
    GlobalDatas::Datas().SetMilitaryrank(12);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 640);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 50000);
    ui.Have(1003, 3);
    ui.Receive(PROTO_VIP::TSM_VIP_INFO{.level = 2});
    // The tag ties this price to the fund with the same recharge mark. An order for that fund must
    // then name the item, fund1, and not the tag.
    ui.Receive(PROTO_CHARGE::TSM_CHARGE_ITEM{
        .Items = {{.ItemID = "fund1", .PriceType = "USD", .Price = 1999, .activity_tag = "fund.rank"}},
        .PlayMoney = PROTO_CHARGE::TPlayMoney{2301, 3000, std::uint32_t(Clock::UnixTime() + 11 * 86400)}});
    TSM_FUND_LIST funds;
    for (std::uint32_t id = 1; id <= 3; ++id)
      funds.FundList.push_back({.fundID = id, .fundState = EFundState_Open, .TotalNum = 3});
    ui.Receive(funds);
    Tasks(false);
  }
  // A player of rank 12 who has claimed the first reward.
  void Tasks(bool bought) {
    // Rewards that need the purchase are left out unless bought is true. Task 101 is claimed,
    // those whose id leaves 1 to 4 when divided by 50 can be claimed, and the others are still
    // open: 102 leaves 2 and gets status 1, 105 leaves 5 and gets 0. The paid ones above 150
    // follow the same pattern, so 151 can be claimed.
    TSM_TASK_LIST tasks;
    for (const StdFundtask& row : GetMetaDataMap<StdFundtask>())
      if (row.fund == 1 && (row.UnlockReward != 1 || bought))
        tasks.tasklist.push_back({.taskstdid = std::uint32_t(row.id),
                                  .status = row.id == 101      ? 2u
                                            : row.id % 50 <= 4 ? 1u
                                                               : 0u,
                                  .fundID = 1});
    ui.Receive(tasks);
  }
  // Closes everything first, so the screen is built anew and can't keep a tab or a position. With
  // the source 1 it shows the toggle, without a source it doesn't.
  void Open(const Param& source = {}) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<GrowFundLogic>(nullptr, source);
    ui.Step(0.6);
  }
};

TEST_F(FundScreen, AFundForItemsCanLeadToTheStore) {
  // Replaces the table of the funds while this object lives, and keeps the game's other tables.
  // One fund remains, which costs five of item 1003.
  const TestTables tables(
      {{&StdGrowthFund::kClass,
        "ID OpenTheLimit OpenTheParameters labelname describe Title Purchasetype Purchasetypeparameter1 "
        "Purchasetypeparameter2 Conditiondescription1 pathway\n"
        "3 1 9 ID_Fund_Supply ID_Fund_SupplyAbout ID_Fund_SupplyTitle 2 1003 5 ID_Fund_RankNeeds 1\n"}},
      TestTables::Others::OfTheGame);
  Open();
  ui.Click("BuyButton");
  ui.Step(0.6);
  EXPECT_TRUE(UISubsystem::IsTop<NewStoreNamespace::NewStoreLeftTabsUILogic>()) << "they lack two of the items";
}

TEST_F(FundScreen, AClosedFundIsNotSoldAlthoughNoConditionIsNamed) {
  // The row has no columns for a condition, so nothing in the table could hide the button. It has
  // to follow the state that the server sends.
  const TestTables tables({{&StdGrowthFund::kClass,
                            "ID labelname describe Title Purchasetype Rechargemark\n"
                            "1 ID_Fund_Rank ID_Fund_RankAbout ID_Fund_RankTitle 3 fund.rank\n"}},
                          TestTables::Others::OfTheGame);
  Open();
  EXPECT_TRUE(ui.Shown("BuyButton"));
  ui.Receive(TSM_FUND_UPDATE{.FundList = TFundInfo{.fundID = 1, .fundState = EFundState_Close}});
  EXPECT_FALSE(ui.Shown("BuyButton"));
}

TEST_F(FundScreen, EachFundHasItsOwnPayment) {
  ui.Pictures("funds", [&] { Open(1); });
  Open(1);
  EXPECT_TRUE(ui.Shown("Toggle"));
  Open();
  EXPECT_FALSE(ui.Shown("Toggle"));
  EXPECT_EQ(ui.Text("TitleMiddle"), "1100 gold over eleven levels");
  EXPECT_EQ(ui.Text("Condition"), "From Lv.9 on");
  EXPECT_TRUE(ui.Shown("ExtraLock"));
  ui.sent.clear();
  // Task 101 is already claimed, so the first button in the list must belong to 102.
  ui.Click("CommonGetButton");
  EXPECT_EQ(ui.Sent<TCM_TASK_REWARD>()->fundTaskID, 102u) << "claimable ones come first";
  // Choosing a tab asks the server for the number of buyers of that fund. The request proves which
  // fund stands behind the tab.
  ui.Click("FundTab#2");
  ui.Step(0.5);
  EXPECT_EQ(ui.Sent<TCM_FUND_BUYNUM>()->fundID, 2u);
  // Fund 2 is paid with gold and asks for a confirmation first. The request leaves after OK and
  // not with this click.
  ui.Click("BuyButton");
  ui.Step(0.5);
  ui.Click("OKButton");
  EXPECT_EQ(ui.Sent<TCM_FUND_BUY>()->fundID, 2u);
  ui.Step(0.5);
  ui.Click("FundTab#3");
  ui.Step(0.5);
  ui.sent.clear();
  ui.Click("BuyButton");  // needs five items, of which the player lacks two
  EXPECT_FALSE(ui.Sent<TCM_FUND_BUY>());
  // Fund 1 is paid with real money: the same button creates an order instead of buying from the
  // server directly.
  Open();
  ui.Click("BuyButton");
  EXPECT_EQ(ui.Sent<PROTO_CHARGE::TCM_CREATE_ORDER>()->ItemID, "fund1");
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(FundScreen, KeepsItsTabWhileThePlayerBuysGoldForIt) {
  Open(1);
  ui.Click("FundTab#2");
  ui.Step(0.5);
  UISubsystem::PushUIPlugin<RechargeUILogic>();
  ui.Step(0.6);
  // Back from the recharge screen, the fund screen must have kept its tab and also its source,
  // since the toggle is still there.
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("TitleMiddle"), "700 gold over 120 battles");
  EXPECT_TRUE(ui.Shown("Toggle"));
}

TEST_F(FundScreen, BeginsAtTheTopUnlessThePlayerReturns) {
  constexpr float kScrolled = 200;
  // Looks the list up at each call, because the screen may have been built again after another one
  // covered it.
  const auto view = [this] { return ui.Find("TaskView")->Get<engine::ScrollView>(); };
  Open();
  view()->SetOffset({0, kScrolled});
  UISubsystem::PushUIPlugin<RechargeUILogic>();
  ui.Step(0.6);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_EQ(view()->Offset().y, kScrolled);
  // Now the screen is closed and not just covered, so the next opening is a new visit and begins
  // at 0.
  UISubsystem::PopAllUI();
  UISubsystem::PushUIPlugin<GrowFundLogic>();
  ui.Step(0.6);
  EXPECT_EQ(view()->Offset().y, 0);
}

TEST_F(FundScreen, AFundThatIsClaimedAndCanNotBeBoughtAgainLeavesTheList) {
  constexpr std::uint32_t kBattles = 2;
  ui.Receive(TSM_FUND_UPDATE{.FundList = TFundInfo{.fundID = kBattles, .fundState = EFundState_TimeEnd}});
  Open();
  EXPECT_TRUE(ui.Shown("FundTab#3")) << "it is over, and the player hasn't had it";
  // The player reads about the third tab while another fund is about to go. Three tabs then become
  // two, and the choice has to follow the fund to its new place instead of staying at the third.
  ui.Click("FundTab#3");
  ui.Step(0.5);
  const std::string title = ui.Text("TitleMiddle");
  for (const StdFundtask& row : GetMetaDataMap<StdFundtask>())
    if (std::uint32_t(row.fund) == kBattles)
      ui.Receive(TSM_TASK_UPDATE{.task = TTask{.taskstdid = std::uint32_t(row.id), .status = 2, .fundID = kBattles}});
  // The state is the same as before, but now every task of the fund is claimed. Over and without a
  // reward left, it goes from the list.
  ui.Receive(TSM_FUND_UPDATE{.FundList = TFundInfo{.fundID = kBattles, .fundState = EFundState_TimeEnd}});
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("FundTab#3"));
  EXPECT_EQ(ui.Text("TitleMiddle"), title) << "the player stays at the fund that they read about";
}

TEST_F(FundScreen, AGoalForEverybodyCanShowTheProgress) {
  // The row belongs to the table that the other tests read too, so the last line of this test sets
  // it back. The check between them must not end the test early, or the change would stay.
  auto& row = const_cast<StdFundtask&>(*GetMetaData<StdFundtask>(101));
  row.iscount = 1;
  ui.Receive(TSM_TASK_LIST{.tasklist = {{.taskstdid = 101, .progress = {{1, 3}}, .fundID = 1}}});
  Open();
  EXPECT_EQ(ui.Text("TaskItem/Condition"), "Lv.5\n3/5");
  row.iscount = 0;
}

TEST_F(FundScreen, ABoughtFundPaysItsRewards) {
  // Counts what can be claimed without a purchase. The paid tasks that follow must not raise the
  // number while the fund isn't bought.
  const int forAll = GrowFundDataManager::Ins().ClaimsCount();
  EXPECT_GT(forAll, 0);
  Tasks(true);
  EXPECT_EQ(GrowFundDataManager::Ins().ClaimsCount(), forAll) << "other servers send them before the purchase, too";
  ui.Receive(TSM_FUND_UPDATE{.FundList = TFundInfo{.fundID = 1, .fundState = EFundState_Activate, .TotalNum = 4}});
  ui.Pictures("fund bought", [&] { Open(); });
  Open();
  EXPECT_EQ(ui.Text("BuyButton"), "Owned");
  EXPECT_FALSE(ui.Shown("ExtraLock"));
  ui.sent.clear();
  ui.Click("ExtraGetButton");
  // The ids above 150 are the paid rewards, so this shows that the second button claims from their
  // row and not from the free one.
  const std::uint32_t claimed = ui.Sent<TCM_TASK_REWARD>()->fundTaskID;
  EXPECT_GT(claimed, 150u);
  ui.Click("GetButton");
  EXPECT_FALSE(ui.Sent<TCM_REWARD_ONE_KEY>()) << "the first claim isn't answered yet";
  // Confirms the claim. From here on no request is waiting, and the button for all rewards works.
  ui.Receive(TSM_TASK_UPDATE{.task = TTask{.taskstdid = claimed, .status = kTaskClaimed, .fundID = 1}});
  ui.Click("GetButton");
  EXPECT_EQ(ui.Sent<TCM_REWARD_ONE_KEY>()->fundID, 1u);
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
