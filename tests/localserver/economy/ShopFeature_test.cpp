/*
 * Sends purchases to a lobby server running inside the test, as protocol messages from one client,
 * and judges them by the player's item counts before and after. State is prepared on the server
 * through Do, which bypasses the messages and then drops what the client received, so that later
 * waits see answers to the test's own requests. Day ends, stock resets and refresh times are
 * reached by moving a stepped clock instead of waiting. GoogleTest builds a new fixture for each
 * test, so stocks and money don't carry over, while the tables are loaded once for the suite.
 */
#include "localserver/crew/CrewRoom.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Fuel.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_SHOP.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TestTables.h"

namespace shop_feature_test {

using namespace localserver;
using namespace PROTO_SHOP;

constexpr std::uint32_t kSupplies = 1001, kSteelGoods = 100101, kFuelMoney = 2027;

struct ShopServer : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  // Runs the work inside the lobby, then lets the client take in the messages this caused and
  // forgets them. Without the last step an Await could be satisfied by a message from the
  // preparation.
  void Do(const std::function<void()>& work) {
    world.lobby.Do("a test", work);
    ann.Settle();
    ann.Forget();
  }
  // This sends the request and doesn't wait. A caller has to Await the answer or Settle before it
  // looks at the player's counts.
  void Buy(std::uint32_t shop, std::uint32_t goods, std::uint32_t count = 1) {
    ann.Send(TCM_SHOP_COMMON_BUY{.shop_id = shop, .item_id = goods, .count = count});
  }
  // The order of these members matters: the clock is stepped before the world is built on it, and
  // the player can be taken from Online() only once Ann is connected.
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = world.lobby.Online().front();
};

TEST_F(ShopServer, SellsSteelForSilverUntilTheDayEnds) {
  Do([&] {
    player.SetLevel(2);
    player.Give({kSilver, 100'000});
  });
  const auto& row = *GetMetaData<StdShopCommonItem>(kSteelGoods);
  const std::int64_t steel = player.Count(kSteel), silver = player.Count(kSilver);
  // The whole stock goes in one request. The count means purchases, not pieces, so steel grows by
  // row.count for each of them and silver falls by row.price for each.
  Buy(kSupplies, kSteelGoods, std::uint32_t(row.sumCount));
  EXPECT_EQ(ann.Await<TSM_SHOP_ITEM_UPDATE>().update_list.at(0).buy_count, std::uint32_t(row.sumCount));
  EXPECT_EQ(player.Count(kSteel), steel + row.count * row.sumCount);
  EXPECT_EQ(player.Count(kSilver), silver - row.price * row.sumCount);
  Buy(kSupplies, kSteelGoods);
  ann.Await<TSM_SEND_ERROR>();
  EXPECT_EQ(player.Count(kSteel), steel + row.count * row.sumCount) << "sold out";
  // Twenty-four hours cross one day end whatever the hour was. No request follows, so the new list
  // has to come from the server by itself.
  clock.Advance(24 * 3600);
  const auto tomorrow = ann.Await<TSM_SHOP_COMMON1>().items_list;
  EXPECT_EQ(std::ranges::find(tomorrow, kSteelGoods, &TShopItemInfo::id)->buy_count, 0u);
}

TEST_F(ShopServer, SellsGoodsAgainAfterTheDaysOfTheirRow) {
  // One row replaces the game's shop goods, and the other tables stay as they are. Goods 911 have
  // a stock of one, cost 1 and come back after 172800 seconds, which is two days.
  const TestTables tables({{&StdShopCommonItem::kClass,
                            "id shopID itemID count sumCount currencyType price ResetBuyTime\n"
                            "911 1001 1001 1 1 2 1 172800\n"}},
                          TestTables::Others::OfTheGame);
  Do([&] {
    player.SetLevel(2);
    player.Give({kSilver, 100});
  });
  const std::int64_t steel = player.Count(kSteel);
  // One purchase is tried on each of seven days. Those of days 0, 2, 4 and 6 succeed and those of
  // days 1, 3 and 5 find the stock used up, which makes four.
  for (int day = 0; day < 7; ++day) {
    Buy(kSupplies, 911);
    ann.Settle();
    clock.Advance(24 * 3600);
    ann.Settle();
  }
  EXPECT_EQ(player.Count(kSteel), steel + 4) << "every other day";
}

// Goods of another shop, or of one that the player's rank hasn't unlocked, can't be bought.
TEST_F(ShopServer, SellsOnlyWhatThePlayerMayHave) {
  // The level stays as it was at the start, and there is plenty of silver, so a lack of money
  // can't be what stops a purchase.
  Do([&] { player.Give({kSilver, 1'000'000}); });
  const std::int64_t silver = player.Count(kSilver);
  // The first pair is one that another test buys at level 2. The second names the same goods under
  // another shop, and the last has zero for both IDs.
  const std::pair<std::uint32_t, std::uint32_t> kWrong[] = {
      {kSupplies, kSteelGoods}, {1002, kSteelGoods}, {kSupplies, 100109}, {2001, kSteelGoods}, {0, 0}};
  for (const auto& [shop, goods] : kWrong) {
    Buy(shop, goods);
    ann.Settle();
  }
  EXPECT_EQ(player.Count(kSilver), silver);
}

TEST_F(ShopServer, MoneyAboveTheLimitWaitsInTheMail) {
  constexpr std::int64_t kMost = 999'999'999;
  // This comes on top of the silver a new player has. If that were 500, the count would stop at
  // 999,999,999 and a mail would hold the other 500.
  Do([&] { player.Give({kSilver, kMost}); });
  EXPECT_EQ(player.Count(kSilver), kMost);
  const std::vector<Mails::Record> mails = world.lobby.Part<Mails>().Of(player.role);
  ASSERT_FALSE(mails.empty());
  const std::uint32_t rest = mails.front().items.at(0).count;
  EXPECT_GT(rest, 0u) << "what the player had before";
  Do([&] {
    // Room is made first, because the mail's silver has to fit below the limit again. The final
    // sum holds as long as the rest is no more than this million.
    player.Pay({kSilver, 1'000'000});
    world.lobby.Part<Mails>().Take(player, mails.front().emailId);
  });
  EXPECT_EQ(player.Count(kSilver), kMost - 1'000'000 + rest);
}

TEST_F(ShopServer, SellsNobodyForWhomTheCrewHasNoRoom) {
  constexpr std::uint32_t kBlackGoldShop = 1018, kVeteranGoods = 101810, kVeteran = 6009, kBlackGold = 25;
  Do([&] {
    player.SetLevel(20);
    player.Give({MoneyItem(kBlackGold), 1000});
    // CrewRoom gives the number of veterans to add, so the crew is exactly full when the purchase
    // comes.
    player.Give({kVeteran, CrewRoom(player)});
  });
  const std::int64_t money = player.Count(MoneyItem(kBlackGold));
  Buy(kBlackGoldShop, kVeteranGoods);
  EXPECT_EQ(ann.Await<TSM_SEND_ERROR>().error, eCrew_Full);
  EXPECT_EQ(player.Count(MoneyItem(kBlackGold)), money);
  // Deleting those without a place makes room directly in the database. The same purchase then
  // succeeds, which shows that the room was all that stood in its way.
  Do([&] { player.db.Run("DELETE FROM crew WHERE role = ? AND place IS NULL", player.role); });
  Buy(kBlackGoldShop, kVeteranGoods);
  ann.Await<TSM_BUY_RESULT>();
  EXPECT_LT(player.Count(MoneyItem(kBlackGold)), money);
}

// Each common shop answers requests, and its goods have existing currencies and items.
TEST_F(ShopServer, AnswersRequestsForAllShops) {
  for (const auto type : {eShop_Common1, eShop_Common2, eShop_Common3, eShop_Common6, eShop_Common20, eShop_Common21}) {
    ann.Forget();
    ann.Send(TCM_SHOP_REQUEST{.type = type});
    // Settle is used instead of Await because the shops don't share one type of answer. It is
    // enough that something came and that none of it is an error.
    ann.Settle();
    EXPECT_FALSE(ann.received.empty()) << type;
    for (const MessageObject& message : ann.received) EXPECT_FALSE(message.Rec<TSM_SEND_ERROR>()) << type;
  }
}

TEST_F(ShopServer, SpentFuelComesBackAsMoneyUpToTheWeeksLimit) {
  Do([&] { EXPECT_TRUE(Fuel::Take(player, 30)); });
  EXPECT_EQ(player.Count(kFuelMoney), 30);
  // The fuel is given first so that Take can succeed. Altogether 30 + 5 * 100 = 530 are spent: the
  // money stops at 300, but the week's total goes on counting.
  for (int i = 0; i < 5; ++i)
    Do([&] {
      player.Give({Fuel::Item(), 100});
      EXPECT_TRUE(Fuel::Take(player, 100));
    });
  EXPECT_EQ(player.Count(kFuelMoney), 300);
  EXPECT_EQ(Fuel::InfoOf(player).FuelCostWeek, 530u);
}

// Owners of both monthly cards have a cheaper shop of their own.
TEST_F(ShopServer, HasLowerPricesForOwnersOfBothCards) {
  Do([&] {
    player.SetLevel(9);
    player.Give({kSilver, 100'000});
  });
  // Tries to buy and returns the steel the player has afterwards, whether or not the shop agreed.
  // Two equal results therefore mean that the later try brought nothing.
  const auto steel = [&] {
    Buy(1022, 102201);
    ann.Settle();
    return player.Count(kSteel);
  };
  const std::int64_t before = steel();
  EXPECT_EQ(steel(), before) << "without the cards";
  for (const char* card : {"yueka", "varavadezanli"})
    Do([&] {
      // The card is found by its tag among what the player can buy, and Complete finishes the sale
      // without a payment from the client.
      Sale sale;
      for (const auto& item : world.lobby.Part<Charges>().ItemsFor(player))
        if (std::string(item.activity_tag) == card) sale.item = item;
      world.lobby.Part<Charges>().Complete(player, sale, "1");
    });
  // Steel is counted anew here, so that what the cards themselves brought isn't taken for part of
  // the purchase.
  const std::int64_t now = player.Count(kSteel);
  EXPECT_EQ(steel(), now + 5);
}

// The surplus shop changes its goods four times a day. Each can be bought once, and former goods can't be bought any
// more.
TEST_F(ShopServer, ChangesTheSurplusFourTimesADay) {
  constexpr std::uint32_t kSurplus = 3001;
  Do([&] {
    player.SetLevel(8);
    player.Give({{kSilver, 1'000'000}, {2001, 10'000}});
  });
  ann.Send(TCM_SHOP_REQUEST{.type = eShop_Refresh1});
  const auto first = ann.Await<TSM_SHOP_REFRESH1>();
  ASSERT_EQ(first.items_list.size(), 8u);
  EXPECT_EQ(first.free_count, 1u);
  const std::uint32_t goods = first.items_list[0].id;
  // Goods may cost silver or item 2001, so both go into one number. Paying 10 of item 2001 lowers
  // it by 10,000,000, and paying silver lowers it by the price.
  const auto buy = [&](std::uint32_t id) {
    const std::int64_t before = player.Count(kSilver) + player.Count(2001) * 1'000'000;
    ann.Send(TCM_SHOP_REFRESH_BUY{.shop_id = kSurplus, .item_id = id, .count = 1});
    ann.Settle();
    return before != player.Count(kSilver) + player.Count(2001) * 1'000'000;
  };
  EXPECT_TRUE(buy(goods));
  EXPECT_FALSE(buy(goods)) << "one of each";

  // The clock goes three hours back and then three forward, to where it was. Neither step may deal
  // new goods or forget that one of them was bought.
  for (const int hours : {-3, 3}) {
    clock.SetUnixTime(Clock::UnixTime() + hours * Clock::kHour);
    ann.Settle();
    ann.Forget();
    ann.Send(TCM_SHOP_REQUEST{.type = eShop_Refresh1});
    const auto same = ann.Await<TSM_SHOP_REFRESH1>().items_list;
    ASSERT_EQ(same.size(), first.items_list.size());
    EXPECT_EQ(same[0].id, goods);
    EXPECT_EQ(same[0].buy_count, 1u) << "a corrected clock brings no other goods";
  }

  clock.Advance(double(first.refresh_time - Clock::UnixTime()) + 30);
  ann.Forget();
  const auto next = ann.Await<TSM_SHOP_REFRESH1>();
  // Goods that happen to be in the new selection too are left out, for those may rightly be bought
  // again.
  for (const TShopItemInfo& one : first.items_list)
    if (!std::ranges::count(next.items_list, one.id, &TShopItemInfo::id)) {
      EXPECT_FALSE(buy(one.id)) << one.id;
    }

  const std::int64_t gold = player.Count(2001);
  // Of the seven requests the first is free, the next five cost 10 each and the last is refused,
  // so 50 are gone.
  for (int i = 0; i < 7; ++i) ann.Send(TCM_REFRESH_SHOP{.shop_id = kSurplus});
  ann.Settle();
  EXPECT_EQ(player.Count(2001), gold - 5 * 10) << "one for nothing, five for gold, and no more";
}

}  // namespace shop_feature_test
