/*
 * Follows orders from the client's request to the payment, against a small price sheet that the
 * tests rewrite while the server runs. An order gets an id first and is checked again when that id
 * is paid, so an error can come from either step. Play money arrives by the month and purchases
 * use it up. The first payment also raises the VIP level, on which packages, awards and guild
 * entry can depend.
 */
#include "localserver/economy/Charges.h"

#include "base/Files.h"
#include "localserver/economy/Vip.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_VIP.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Purchase.h"
#include "tests/rig/TempFolder.h"

#include <filesystem>
#include <set>

namespace charges_test {

using namespace localserver;
using namespace PROTO_CHARGE;
using namespace PROTO_CMD_TYPE;

class ChargesTest : public testing::Test {
protected:
  ChargesTest() {
    std::filesystem::copy("data/server", data, std::filesystem::copy_options::recursive);
    // Gold for 1000 fits three times into the 3000 of a new player, "dear" only once and before
    // other purchases. No seller takes the tag of "orphan". Rows may leave out their last columns.
    Sheet("charge.tsv",
          "ItemID\tPrice\tPriceType\tDiamond\tactivity_tag\tSwitchID\n"
          "gold\t1000\tUSD\t100\n"
          "cheap\t99\tUSD\t0\tpack.1\n"
          "dear\t2999\tUSD\t0\tpack.2\n"
          "sale\t500\tUSD\t0\tpack.2\t77\n"
          "orphan\t99\tUSD\t0\tnobody\n");
    world = std::make_unique<World>(std::make_shared<IoLoop>(), World::Options{.data = data});
    // An activity such as "Pack:1" yields the tag pack.1, and a row can be bought for it only if
    // it carries that tag. Each gift is written down, so a test sees what came and how often.
    world->lobby.Part<Charges>().AddSeller(
        {.tag = "pack.*",
         .word = "Pack:",
         .costs = [](const Sale& sale) { return Format("pack.{0}", sale.Id(0)); },
         .give = [this](Player&, const Sale& sale) { given += sale.activity + " "; }});
    ann = std::make_unique<LobbyClient>(*world, "Ann");
  }
  void Sheet(const char* name, std::string_view text) { GameUtil::SaveStringToFile(data / name, std::string(text)); }

  // The error of the order, or of its payment; 0 if it was paid.
  std::int64_t Buy(const std::string& item, const std::string& activity = {}) { return BuyAs(*ann, item, activity); }
  std::int64_t Pay(const std::string& order) { return PayOrder(*ann, order); }
  Player Her() { return world->lobby.Online().at(0); }
  std::int64_t Left() { return world->lobby.Part<Charges>().MoneyOf(Her())->Left; }

  Clock::Stepped clock;
  // Built in this order and destroyed backwards: the client goes before the world it refers to,
  // and the world before the folder with its data.
  const TempFolder folder{"charges"};
  const std::filesystem::path data = folder / "data";
  std::unique_ptr<World> world;
  std::unique_ptr<LobbyClient> ann;
  std::string given;
};

TEST_F(ChargesTest, MoneyComesEachMonthAndNoMoreCanBeSpent) {
  EXPECT_EQ(Left(), 3000);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(Buy("gold"), 0);
  EXPECT_EQ(Left(), 0);
  const std::int64_t gold = Her().Count(kGold);
  EXPECT_EQ(Buy("gold"), eCharge_MoneySpent);
  clock.Advance(29 * 86400);
  ann->Turn();
  EXPECT_EQ(Buy("gold"), eCharge_MoneySpent);
  EXPECT_EQ(Her().Count(kGold), gold);
  clock.Advance(86400);
  ann->Forget();
  ann->Settle();
  const auto message = ann->Await<TSM_CHARGE_ITEM>();  // sent at midnight without a request
  ASSERT_TRUE(message.PlayMoney);
  EXPECT_EQ(message.PlayMoney->Left, 3000u);
  EXPECT_EQ(Buy("gold"), 0);
  EXPECT_EQ(Her().Count(kGold), gold + 100);
  // About ten months at 3000 would pile up 30000 on the 2000 that are left, but two months' worth
  // is the most.
  clock.Advance(300 * 86400.0);
  EXPECT_EQ(Left(), 6000) << "no more is kept";

  Sheet("play_money.tsv", "");
  // MoneyOf has no value when there is no limit, so callers have to test it before they read Left.
  EXPECT_FALSE(world->lobby.Part<Charges>().MoneyOf(Her())) << "without a limit";
}

// Other games read it from the bonus for later purchases.
TEST_F(ChargesTest, TheGoldOfACardIsNamedTwiceAndGivenOnce) {
  Sheet("charge.tsv", "ItemID\tPrice\tPriceType\tDiamond\tactivity_tag\ncard\t100\tUSD\t50\tpack.3\n");
  const std::int64_t gold = Her().Count(kGold);
  // Two purchases bring 100, not 200: the 50 stands in the sheet's Diamond and again in the
  // message's RewardDiamond, but counts once.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Buy("card", "Pack:3"), 0);
  EXPECT_EQ(Her().Count(kGold), gold + 100);
  EXPECT_EQ(ann->Await<TSM_CHARGE_ITEM>().Items.at(0).RewardDiamond, 50u);
}

TEST_F(ChargesTest, OpenOrdersAreCheckedAgainWhenPaid) {
  std::vector<std::string> orders;
  // Four orders of 1000 may be open with 3000 to spend, as an order reserves nothing; the payment
  // decides.
  for (int i = 0; i < 4; ++i) {
    ann->Send(TCM_CREATE_ORDER{.ItemID = "gold"});
    orders.push_back(ann->Await<TSM_CHARGE_ORDER>().OrderID);
  }
  for (int i = 0; i < 3; ++i) EXPECT_EQ(Pay(orders[std::size_t(i)]), 0);
  EXPECT_EQ(Pay(orders[0]), eRoom_NotForSale) << "it is paid already";
  EXPECT_EQ(Pay(orders[3]), eCharge_MoneySpent);
  // With enough money again, the refusal can come only from the price, which went from 1000 to
  // 2000. A refused payment takes nothing.
  world->lobby.Do("test", [&] { world->lobby.Part<Charges>().AddMoney(Her(), 3000); });
  Sheet("charge.tsv", "ItemID\tPrice\tPriceType\tDiamond\ngold\t2000\tUSD\t100\n");
  EXPECT_EQ(Pay(orders[3]), eCharge_Changed);
  EXPECT_EQ(Left(), 3000);
}

TEST_F(ChargesTest, OrdersBringWhatWasOffered) {
  std::vector<std::string> orders;
  for (int i = 0; i < 2; ++i) {
    ann->Send(TCM_CREATE_ORDER{.ItemID = "gold"});
    orders.push_back(ann->Await<TSM_CHARGE_ORDER>().OrderID);
  }
  Sheet("charge.tsv", "ItemID\tPrice\tPriceType\tDiamond\ngold\t1000\tUSD\t90\n");
  EXPECT_EQ(Pay(orders[0]), eCharge_Changed) << "ten gold less";
  EXPECT_EQ(Left(), 3000);
  world->db.Run("UPDATE charge_order SET offered = '' WHERE id = ?", orders[1]);
  EXPECT_EQ(Pay(orders[1]), 0) << "an older server didn't store what it offered";
}

TEST_F(ChargesTest, APaymentWhileThePlayerIsAwayIsToldAtTheNextLogin) {
  ann->Send(TCM_CREATE_ORDER{.ItemID = "gold"});
  const std::string order = ann->Await<TSM_CHARGE_ORDER>().OrderID;
  ann->Leave();
  ann->Turn();
  EXPECT_EQ(Pay(order), 0);
  // The news is kept until one login has received it; the second login must not hear it again.
  for (const bool received : {true, false}) {
    ann->Forget();
    ann->Login();
    ann->Enter();
    ann->Settle();
    EXPECT_EQ(ann->Received(CMD_TYPE_CHARGE, SM_CHARGE_OK), received);
    ann->Leave();
    ann->Turn();
  }
}

// Rewards of the ended day depend on the VIP level, which a payment increases.
TEST_F(ChargesTest, APaymentAfterMidnightLeavesYesterdayAsItWas) {
  const Player her = Her();
  std::optional<std::uint32_t> yesterday;
  // The clock passes midnight while Ann is away and without a turn, so the payment itself has to
  // close the old day first. The optional stays empty if this handler never ran, which the check
  // on yesterday would show.
  world->lobby.OnDayEnded([&](Player& player) { yesterday = VipLevel(player); });
  ann->Send(TCM_CREATE_ORDER{.ItemID = "gold"});
  const std::string order = ann->Await<TSM_CHARGE_ORDER>().OrderID;
  ann->Leave();
  ann->Turn();
  clock.Advance(24 * 60 * 60);
  EXPECT_EQ(Pay(order), 0);
  EXPECT_EQ(yesterday, 0u);
  EXPECT_GT(VipLevel(her), 0u);
}

TEST_F(ChargesTest, NegativeAmountsOfPlayMoneyCountAsNone) {
  Sheet("play_money.tsv", "month\tmost\n-1\t9000\n");
  // Forty days include a new month, where an amount of -1 would otherwise lower the 3000.
  clock.Advance(40 * 24 * 60 * 60.0);
  EXPECT_EQ(Left(), 3000);
}

TEST_F(ChargesTest, ExpensiveGoodsCantBeBoughtForALowPrice) {
  const auto items = world->lobby.Part<Charges>().ItemsFor(Her());
  EXPECT_EQ(std::ranges::count(items, "orphan", [](const TChargeItem& one) { return std::string(one.ItemID); }), 0);
  // The rows share one account and run in order: "cheap" is paid once and leaves 2901, so "dear"
  // at 2999 is refused for money, not for its pack.
  const struct {
    const char *item, *activity;
    std::int64_t error;
  } kOrders[] = {
      {"cheap", "Pack:2", eRoom_NotForSale},  // the price of pack 1 for pack 2
      {"gold", "Pack:2", eRoom_NotForSale},   // gold isn't a pack
      {"cheap", "Pack:", eRoom_NotForSale},   // without a pack number
      {"cheap", "Pack:x", eRoom_NotForSale},  {"cheap", "", eRoom_NotForSale},
      {"sale", "Pack:2", eRoom_NotForSale},  // the discount isn't active
      {"orphan", "", eRoom_NotForSale},       {"cheap", "Pack:1", 0},
      {"dear", "Pack:2", eCharge_MoneySpent},
  };
  for (const auto& one : kOrders) EXPECT_EQ(Buy(one.item, one.activity), one.error) << one.item << " " << one.activity;
  EXPECT_EQ(given, "Pack:1 ");
  EXPECT_EQ(Left(), 3000 - 99);
  // The row of "sale" names switch 77 and can be bought only while that is on.
  world->lobby.Part<Charges>().SetSwitches([](std::uint32_t id) { return id == 77; });
  EXPECT_EQ(Buy("sale", "Pack:2"), 0);
}

TEST_F(ChargesTest, TheFirstPaymentMakesAVip) {
  using namespace PROTO_VIP;
  world->lobby.Do("test", [&] { Her().SetLevel(8); });
  const std::int64_t steel = Her().Count(1001);
  ann->Forget();
  ann->Send(TCM_GET_PACKAGE{.level = 1});
  EXPECT_EQ(ann->Await<TSM_VIP_ERROR>().error, eRoom_NotForSale);
  EXPECT_EQ(Buy("cheap", "Pack:1"), 0);
  EXPECT_EQ(VipLevel(Her()), 1u);
  EXPECT_EQ(ann->Await<TSM_VIP_UPDATE_LV>().level, 1u);
  ann->Send(TCM_GET_PACKAGE{.level = 1});
  EXPECT_EQ(ann->Await<TSM_VIP_UPDATE_PACKAGE>().status, std::uint32_t(ePackage_Free));
  EXPECT_GT(Her().Count(1001), steel);
  ann->Send(TCM_GET_PACKAGE{.level = 1});
  EXPECT_EQ(ann->Await<TSM_VIP_ERROR>().error, eRoom_NotForSale) << "once";
  ann->Send(TCM_BUY_PACKAGE{.level = 1});
  // The status is a set of bits: taking the free package sets one, buying adds the other.
  EXPECT_EQ(ann->Await<TSM_VIP_UPDATE_PACKAGE>().status, std::uint32_t(ePackage_Free | ePackage_Buy));
  // Both limits are per day, so after the clock's step the same award and the same item are to be
  // had once more.
  for (int day = 0; day < 2; ++day, clock.Advance(86400), ann->Settle()) {
    ann->Forget();
    ann->Send(CMD_TYPE_VIP, CM_GET_DAY_AWARD);
    EXPECT_TRUE(ann->Await<TSM_VIP_DAY_AWARD_STATUS>().Getted);
    ann->Send(CMD_TYPE_VIP, CM_GET_DAY_AWARD);
    EXPECT_EQ(ann->Await<TSM_VIP_ERROR>().error, eSign_NotNow);
    ann->Send(TCM_BUY_ITEM{.ID = 1});
    EXPECT_EQ(ann->Await<TSM_VIP_UPDATE_ITEM>().BuyCount, 1u);
    ann->Send(TCM_BUY_ITEM{.ID = 1});
    EXPECT_EQ(ann->Await<TSM_VIP_ERROR>().error, eRoom_TooMuch);
  }
}

TEST_F(ChargesTest, GuildsCanRequireAVipLevel) {
  using namespace PROTO_ARMY_FRAME;
  LobbyClient bob(*world, "Bob");
  world->lobby.Do("test", [&] {
    for (Player& one : world->lobby.Online()) {
      one.SetLevel(8);
      one.Give({kGold, 1000});
    }
  });
  bob.Send(TCM_ARMY_CREATE{.Name = "Copper Foxes", .JoinLevel = 1, .JoinVip = 1, .JoinSet = eJoinSet_Immediate});
  // The guild must exist before its id is read below. Bob came second, so he is at(1) and Ann is
  // at(0).
  bob.Settle();
  const Guilds& guilds = world->lobby.Part<Guilds>();
  const TCM_ARMY_APPLYFOR request{.ArmyID = std::to_string(guilds.Of(world->lobby.Online().at(1).role)->id)};
  for (const bool vip : {false, true}) {
    if (vip) {
      EXPECT_EQ(Buy("cheap", "Pack:1"), 0);
    }
    ann->Send(request);
    ann->Settle();
    EXPECT_EQ(guilds.Of(Her().role).has_value(), vip);
  }
}

// The game finds some goods by these numbers.
TEST(ChargeSheet, EachItemHasItsOwnNumber) {
  World world{std::make_shared<IoLoop>(), {}};
  const LobbyClient ann{world, "Ann"};
  std::set<std::uint32_t> numbers;
  // insert reports false for a number that is already in the set, and the message names the item
  // that repeats it.
  for (const TChargeItem& item : world.lobby.Part<Charges>().ItemsFor(world.lobby.Online().front()))
    EXPECT_TRUE(numbers.insert(item.InsideID).second) << item.ItemID;
}

}  // namespace charges_test
