/*
 * Follows growth funds from closed through open and active to finished, by sending a client's
 * requests to a lobby and reading the answers. A fund's state depends on the player's rank, VIP
 * level, purchases and claimed rewards, so the tests change these inside the lobby and then ask
 * for the list or wait for one that comes unasked. Rewards and prices are checked as differences
 * from counts taken beforehand. One fund is bought with real money through an order, while the
 * others cost gold or materials.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Vip.h"
#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FUND.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Purchase.h"

#include <algorithm>
#include <utility>

namespace funds_test {

using namespace localserver;
using namespace PROTO_CHARGE;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_FUND;

constexpr std::uint32_t kRankFund = 1, kBattleFund = 2, kSupplyFund = 3;

class FundsTest : public testing::Test {
protected:
  Player Her() { return world.lobby.Online().at(0); }
  // Runs the work inside the lobby, then settles, so that messages caused by the change have
  // reached the client when this returns.
  void Do(const std::function<void(Player&)>& work) {
    world.lobby.Do("test", [&] {
      Player she = Her();
      work(she);
    });
    ann.Settle();
  }
  // Asks for a fresh list on each call and drops earlier messages, including any a test still
  // wanted to await. The result is also 0 if the fund isn't in the list.
  std::uint32_t StateOf(std::uint32_t fund) {
    ann.Forget();
    ann.Send(CMD_TYPE_FUND, CM_FUND_LIST);
    for (const TFundInfo& one : ann.Await<TSM_FUND_LIST>().FundList)
      if (one.fundID == fund) return one.fundState;
    return 0;
  }
  // For requests that must fail: it waits for a fund error, and forgets older messages first so
  // that an earlier error can't pass for this one.
  template <class T> std::uint32_t Refusal(T request) {
    ann.Forget();
    ann.Send(request);
    return ann.Await<TSM_FUND_ERROR>().error;
  }
  void PayFund() { EXPECT_EQ(BuyAs(ann, "fund1"), 0); }

  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
};

TEST_F(FundsTest, TheRankFundPaysEverybodyAndItsBuyersMore) {
  EXPECT_EQ(StateOf(kRankFund), std::uint32_t(EFundState_Close));
  // The list awaited after the rank change must be one that the change itself caused, not the
  // answer to the question above.
  ann.Forget();
  Do([](Player& she) { she.SetLevel(9); });
  EXPECT_EQ(ann.Await<TSM_FUND_LIST>().FundList.at(0).fundState, std::uint32_t(EFundState_Open))
      << "without a question";
  const std::int64_t silver = Her().Count(kSilver), gold = Her().Count(kGold);
  ann.Send(TCM_TASK_REWARD{.fundID = kRankFund, .fundTaskID = 101});
  ann.Settle();
  EXPECT_EQ(Her().Count(kSilver), silver + 10000);
  EXPECT_EQ(Refusal(TCM_TASK_REWARD{.fundID = kRankFund, .fundTaskID = 101}), eSign_NotNow) << "once";
  EXPECT_EQ(Refusal(TCM_TASK_REWARD{.fundID = kRankFund, .fundTaskID = 151}), eSign_NotNow) << "for buyers";
  EXPECT_EQ(Refusal(TCM_FUND_BUY{.fundID = kRankFund}), eRoom_NotForSale) << "it costs play money";

  ann.Forget();
  PayFund();
  const TFundInfo now = *ann.Await<TSM_FUND_UPDATE>().FundList;
  EXPECT_EQ(now.fundState, std::uint32_t(EFundState_Activate));
  EXPECT_EQ(now.TotalNum, 1u);
  // Claims whatever is open in one request. Task 101 was already paid with 10000 silver, so this
  // adds the other 20000 of the 30000 checked below.
  ann.Send(TCM_REWARD_ONE_KEY{.fundID = kRankFund});
  ann.Settle();
  EXPECT_EQ(Her().Count(kGold), gold + 300) << "for the player's three ranks";
  EXPECT_EQ(Her().Count(kSilver), silver + 30000);
  EXPECT_EQ(Refusal(TCM_REWARD_ONE_KEY{.fundID = kRankFund}), eSign_NotNow);
  ann.Send(TCM_CREATE_ORDER{.ItemID = "fund1"});
  EXPECT_EQ(ann.Await<TSM_CHARGE_ERROR>().error, eRoom_NotForSale) << "it is sold once";

  // At this rank one more claim leaves nothing to wait for, which turns the state from active to
  // finished.
  Do([](Player& she) { she.SetLevel(30); });
  ann.Forget();
  ann.Send(TCM_REWARD_ONE_KEY{.fundID = kRankFund});
  EXPECT_EQ(ann.Await<TSM_FUND_UPDATE>().FundList->fundState, std::uint32_t(EFundState_Finish));
}

TEST_F(FundsTest, APurchaseThatRaisesTheVipLevelOpensTheNextFund) {
  Do([](Player& she) { she.SetLevel(9); });
  ASSERT_EQ(StateOf(kBattleFund), std::uint32_t(EFundState_Close));
  // Drops the list in which the fund was still closed; the one awaited below has to come from the
  // payment.
  ann.Forget();
  PayFund();
  const auto funds = ann.Await<TSM_FUND_LIST>().FundList;
  const auto next = std::ranges::find(funds, kBattleFund, &TFundInfo::fundID);
  ASSERT_NE(next, funds.end());
  EXPECT_EQ(next->fundState, std::uint32_t(EFundState_Open));
}

TEST_F(FundsTest, SomeCanBeBoughtAgainOnceAllIsClaimed) {
  // Changes the loaded table row in place, so the old value must be put back at the end or later
  // tests in this process would see it. The checks in between use EXPECT, because a failed ASSERT
  // would return before that.
  auto& row = const_cast<StdGrowthFund&>(*GetMetaData<StdGrowthFund>(kBattleFund));
  const std::int32_t once = std::exchange(row.Buythenumber, 2);
  Do([](Player& she) {
    she.SetLevel(30);
    she.Give({kGold, 50'000});
    GainVip(she, 1000);
  });
  for (int time = 0; time < 2; ++time) {
    const std::int64_t gold = Her().Count(kGold);
    ann.Send(TCM_FUND_BUY{.fundID = kBattleFund});
    ann.Settle();
    EXPECT_LT(Her().Count(kGold), gold);
    EXPECT_EQ(StateOf(kBattleFund), std::uint32_t(EFundState_Activate));
    // Completes the fund's tasks without any battles, so that the single claim after it can empty
    // the fund.
    Do([](Player& she) { she.lobby.Part<TaskCounts>().Finish(she, "fund"); });
    ann.Send(TCM_REWARD_ONE_KEY{.fundID = kBattleFund});
    ann.Settle();
    // After the first round the fund is finished but can be bought again; after the second both
    // permitted purchases are used, and the state says so.
    EXPECT_EQ(StateOf(kBattleFund), std::uint32_t(time ? EFundState_TimeEnd : EFundState_Finish));
  }
  EXPECT_EQ(Refusal(TCM_FUND_BUY{.fundID = kBattleFund}), eRoom_NotForSale);
  row.Buythenumber = once;
}

TEST_F(FundsTest, OthersCostGoldOrMaterialsAndCountFromThenOn) {
  const auto fight = [this](int battles) {
    Do([battles](Player& she) {
      Did(she, {PROTO_TASKCOND::ETaskCondType_FightCount, PROTO_TASKCOND::ETaskCondType_Win}, battles);
    });
  };
  Do([](Player& she) {
    she.SetLevel(9);
    she.Give({{kGold, 1000}, {kOptics, 5}});
  });
  // These battles come before the purchase and must not count: the claim right after buying is
  // refused, and only the 24 later ones earn the 140 gold.
  fight(50);
  EXPECT_EQ(Refusal(TCM_FUND_BUY{.fundID = kBattleFund}), eRoom_NotForSale) << "for VIP 2";
  Do([](Player& she) { GainVip(she, 1000); });
  const std::int64_t gold = Her().Count(kGold), silver = Her().Count(kSilver);
  ann.Send(TCM_FUND_BUY{.fundID = kBattleFund});
  ann.Send(TCM_FUND_BUY{.fundID = kSupplyFund});
  ann.Settle();
  // The battle fund takes 500 gold; the supply fund takes the five optics given above, which
  // leaves none.
  EXPECT_EQ(Her().Count(kGold), gold - 500);
  EXPECT_EQ(Her().Count(kOptics), 0);
  EXPECT_EQ(Refusal(TCM_FUND_BUY{.fundID = kSupplyFund}), eRoom_NotForSale);
  EXPECT_EQ(Refusal(TCM_REWARD_ONE_KEY{.fundID = kBattleFund}), eSign_NotNow);
  fight(24);
  ann.Send(TCM_REWARD_ONE_KEY{.fundID = kBattleFund});
  ann.Send(TCM_REWARD_ONE_KEY{.fundID = kSupplyFund});
  ann.Settle();
  EXPECT_EQ(Her().Count(kGold), gold - 500 + 140);
  EXPECT_EQ(Her().Count(kSilver), silver + 150000);
  EXPECT_EQ(StateOf(kSupplyFund), std::uint32_t(EFundState_Finish));
}

}  // namespace funds_test
