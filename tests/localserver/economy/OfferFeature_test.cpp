/*
 * Sells limited-time offers to a test client on a lobby server and checks what is granted, refused
 * or mailed. Most tests start an event whose parameter is an offer group, read the offers sent to
 * the client, try purchases, and move a stepped clock past the end of the run to see what follows.
 * Starting an event through the fixture also clears the client's messages, so offers must be
 * requested again or arrive anew before they are read. The last test buys nothing and compares the
 * tables with each other.
 */
#include "localserver/activities/Activities.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_SHOP.h"
#include "rules/economy/OfferRules.h"
#include "tables/rows_item.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

#include <set>

namespace offer_feature_test {

using namespace localserver;
using namespace PROTO_SHOP;

struct Offered : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  Offered() {
    // Buy judges a purchase by gold alone, so the player needs enough of it for a refusal to mean
    // something.
    Do([&] {
      player.SetLevel(12);
      player.Give({kGold, 10'000});
    });
  }
  // Forgets what the client received, including messages that the work itself caused. A test that
  // wants to read those must call world.lobby.Do directly.
  void Do(const std::function<void()>& work) {
    world.lobby.Do("a test", work);
    ann.Settle();
    ann.Forget();
  }
  void Hold(const char* event, int group, std::int64_t seconds = 3600) {
    clock.Advance(2);  // two runs can't begin in the same second
    // Read after the clock has moved, so the run is open at once. With the default of 3600
    // seconds, a test that advances by 3700 or 4000 is past its end.
    const std::int64_t now = Clock::UnixTime();
    Do([&] {
      world.lobby.Part<Activities>().Put(
          event, {.shown = now, .begin = now, .end = now + seconds, .showEnd = now + seconds, .param = group});
    });
  }
  // Requests the offers of a shop.
  std::vector<TShopRecommendInfo> Ask(std::uint32_t shop) {
    ann.Forget();
    // The vehicle shop has its own request type. Other shops share the first one, and Received
    // picks the wanted shop out of the answers by shop_id.
    ann.Send(TCM_SHOP_REQUEST{.type = shop == OfferRules::kVehicleShop ? eShop_Recommend2 : eShop_Recommend1});
    ann.Settle();
    return Received(shop);
  }
  // The offers of a shop in the last message to the player.
  std::vector<TShopRecommendInfo> Received(std::uint32_t shop) const {
    std::vector<TShopRecommendInfo> groups;
    // A later match overwrites an earlier one. The result is empty both when no message for the
    // shop came and when its list was empty.
    for (const MessageObject& message : ann.received) {
      if (const auto received = message.Rec<TSM_SHOP_RECOMMEND1>(); received && received->shop_id == shop)
        groups = received->shop_items_list;
      if (const auto received = message.Rec<TSM_SHOP_RECOMMEND2>(); received && received->shop_id == shop)
        groups = received->shop_items_list;
    }
    return groups;
  }
  // Tries to buy, and returns whether gold was spent.
  bool Buy(std::uint32_t shop, std::uint32_t group, std::uint32_t item, std::uint32_t count = 1) {
    // A purchase that takes no gold would count as refused here.
    const std::int64_t gold = player.Count(kGold);
    ann.Send(TCM_SHOP_RECOMMEND_BUY{.shop_id = shop, .group_id = group, .item_id = item, .count = count});
    ann.Settle();
    return player.Count(kGold) < gold;
  }
  // The order of these members matters: the clock exists before the world, the client joins that
  // world, and then the player is taken from those online, where front() needs somebody to be
  // there.
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = world.lobby.Online().front();
};

TEST_F(Offered, LaddersAreBoughtStepByStep) {
  Hold("weekoffer", 5103);
  const auto groups = Ask(OfferRules::kWeekShop);
  ASSERT_EQ(groups.size(), 1u);
  EXPECT_EQ(groups[0].shop_group, 5103u);
  EXPECT_GT(groups[0].off_time, Clock::UnixTime());
  EXPECT_FALSE(Buy(5001, 5103, 51032)) << "the second step before the first";
  const std::int64_t steel = player.Count(kSteel);
  EXPECT_TRUE(Buy(5001, 5103, 51031));
  EXPECT_EQ(player.Count(kSteel), steel + 10);
  EXPECT_FALSE(Buy(5001, 5103, 51031)) << "sold out";
  EXPECT_TRUE(Buy(5001, 5103, 51032));
  // Group 5104 takes over although the hour of 5103 isn't up, so the third step is refused even
  // though the two before it were bought.
  Hold("weekoffer", 5104);
  EXPECT_FALSE(Buy(5001, 5103, 51033)) << "last week's";
}

TEST_F(Offered, SellsOnlyWhatIsOnSaleToThisPlayer) {
  Hold("weekoffer", 5106);
  // After the first row, three rows alter the valid purchase {5001, 5106, 51061, 1}: the count,
  // the shop, then the group. The last two are a vehicle offer that isn't running and plain zeros.
  const std::array<std::uint32_t, 4> kWrong[] = {
      {5001, 5106, 51063, 1},  // for play money
      {5001, 5106, 51061, 2}, {5002, 5106, 51061, 1}, {5001, 5101, 51061, 1}, {5003, 5301, 53011, 1}, {0, 0, 0, 0}};
  for (const auto& [shop, group, item, count] : kWrong) EXPECT_FALSE(Buy(shop, group, item, count)) << item;
  // The unaltered purchase succeeds, so the refusals above weren't caused by a missing event or
  // too little gold.
  EXPECT_TRUE(Buy(5001, 5106, 51061));
}

TEST_F(Offered, BuyingSeveralGivesRewardsOnceAndTheRestComesByMail) {
  Hold("weekoffer", 5108);
  // Tells a granted claim by a change in the number of items 1000 or 1003.
  const auto claim = [&](std::uint32_t condition) {
    const auto before = std::pair(player.Count(1000), player.Count(1003));
    ann.Send(TCM_SHOP_RECOMMEND_REWARD{.shop_id = 5001, .group_id = 5108, .item_id = 51081, .reward_id = condition});
    ann.Settle();
    return before != std::pair(player.Count(1000), player.Count(1003));
  };
  EXPECT_FALSE(claim(1));
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(Buy(5001, 5108, 51081));
  EXPECT_TRUE(claim(1));
  EXPECT_FALSE(claim(1));
  EXPECT_FALSE(claim(5));
  const auto mails = [&] {
    return world.db.First<int>("SELECT COUNT(*) FROM mail WHERE role = ?", player.role).value_or(0);
  };
  // Counted after the claims, so reward 1, already taken, isn't expected again. The reward for
  // three was earned by the three purchases but left unclaimed.
  const int before = mails();
  // 3700 seconds lead past the run's 3600, and the extra minute lets the server look at the
  // calendar again.
  clock.Advance(3700);
  ann.Settle();
  clock.Advance(60);
  ann.Settle();
  EXPECT_EQ(mails(), before + 1) << "the reward for three";
}

TEST_F(Offered, BagsOfTheDayAreThereAgainTomorrow) {
  ASSERT_GE(Ask(OfferRules::kBagShop).size(), 8u);
  EXPECT_TRUE(Buy(5002, 5202, 52021));
  EXPECT_FALSE(Buy(5002, 5202, 52021));
  clock.Advance(24 * 3600);
  ann.Settle();
  EXPECT_TRUE(Buy(5002, 5202, 52021));
}

TEST_F(Offered, AVehicleIsOnSaleForAWhileAndOwnersSeeTheNext) {
  Hold("fortnight", 5304);
  ASSERT_EQ(Ask(OfferRules::kVehicleShop).size(), 1u);
  EXPECT_TRUE(Buy(5003, 5304, 53041));
  const auto mine = Ask(OfferRules::kVehicleShop);
  ASSERT_EQ(mine.size(), 1u);
  EXPECT_EQ(mine[0].shop_group, 5304u) << "it stays, sold out";
  EXPECT_EQ(mine[0].buy_count, 1u);
  EXPECT_FALSE(Buy(5003, 5305, 53051)) << "one at a time";
  clock.Advance(4000);
  ann.Settle();
  EXPECT_TRUE(Ask(OfferRules::kVehicleShop).empty());
  EXPECT_FALSE(Buy(5003, 5304, 53041));
  // The event names 5304 again, but the player owns that vehicle by now, so 5305 is offered in its
  // place.
  Hold("fortnight", 5304);
  EXPECT_EQ(Ask(OfferRules::kVehicleShop).at(0).shop_group, 5305u);
}

TEST_F(Offered, WhatIsOverIsSoldOutInOtherGames) {
  Hold("weekoffer", 5101);
  ASSERT_EQ(Ask(OfferRules::kWeekShop).size(), 1u);
  ann.Forget();
  clock.Advance(4000);
  ann.Settle();
  int bags = 0;
  // An offer that is over is reported as bags whose bought count equals their limit, even though
  // this player bought none.
  for (const MessageObject& message : ann.received)
    if (const auto update = message.Rec<TSM_SHOP_RECOMMEND_UPDATE>())
      for (const TShopItemInfo& bag : update->shop_items_list.at(0).items_list) {
        EXPECT_EQ(bag.buy_count, bag.sum_count) << bag.id;
        EXPECT_GT(bag.sum_count, 0u) << bag.id;
        ++bags;
      }
  // Without this the test would pass if no update came at all.
  EXPECT_GT(bags, 0);
}

TEST_F(Offered, AVehicleThatThePlayerGotElsewhereIsSoldOutInOtherGames) {
  Hold("fortnight", 5304);
  ASSERT_EQ(Ask(OfferRules::kVehicleShop).at(0).shop_group, 5304u);
  ann.Forget();
  // Not the fixture's Do, which would forget the update that this gift causes.
  world.lobby.Do("a test", [&] { player.Give({4045, 1}); });
  ann.Settle();
  const auto over = ann.Await<TSM_SHOP_RECOMMEND_UPDATE>().shop_items_list.at(0);
  EXPECT_EQ(over.shop_group, 5304u);
  EXPECT_EQ(over.items_list.at(0).buy_count, over.items_list.at(0).sum_count);
  EXPECT_EQ(Received(OfferRules::kVehicleShop).at(0).shop_group, 5305u);
}

TEST_F(Offered, SomeCostPlayMoney) {
  Hold("weekoffer", 5106);
  ann.Send(PROTO_CHARGE::TCM_CREATE_ORDER{.ItemID = "offerweek"});
  const auto order = ann.Await<PROTO_CHARGE::TSM_CHARGE_ORDER>();
  const std::int64_t gold = player.Count(kGold);
  HttpRequest payment{};
  payment.method = "POST";
  // The payment is reported at the path that the order gave. The same report is answered twice,
  // and the 120 gold may be added just once.
  payment.path = order.UrlParams;
  world.lobby.Answer(payment);
  EXPECT_EQ(player.Count(kGold), gold + 120);
  world.lobby.Answer(payment);
  EXPECT_EQ(player.Count(kGold), gold + 120) << "paid once";
  ann.Forget();
  ann.Send(PROTO_CHARGE::TCM_CREATE_ORDER{.ItemID = "offerweek"});
  ann.Settle();
  for (const MessageObject& message : ann.received)
    EXPECT_FALSE(message.Rec<PROTO_CHARGE::TSM_CHARGE_ORDER>()) << "sold out";
}

// With only the calendar, a new group begins each Monday, after the last one has ended.
TEST_F(Offered, EachOfEightWeeksHasAnotherOffer) {
  std::vector<std::uint32_t> groups;
  for (int week = 0; week < 8; ++week) {
    clock.Advance(7 * 86400);
    ann.Settle();
    clock.Advance(60);  // the server checks the calendar
    ann.Settle();
    // Nothing is requested here. Received takes the latest message, so a week without a new offer
    // would repeat the previous group and leave fewer than eight different ones.
    const auto now = Received(OfferRules::kWeekShop);
    ASSERT_EQ(now.size(), 1u) << week;
    groups.push_back(now[0].shop_group);
  }
  EXPECT_EQ(std::set(groups.begin(), groups.end()).size(), 8u);
}

// Checks the tables for mistakes.
TEST_F(Offered, TablesAreValid) {
  std::set<std::string> paid, tags;
  std::set<std::int64_t> numbers;
  for (const DataRow& row : ServerRows(world.lobby, "charge.tsv")) {
    paid.insert(row.Text("activity_tag"));
    EXPECT_TRUE(numbers.insert(row.Number("InsideID")).second)
        << "goods are found by this number: " << row.Text("ItemID");
  }
  for (const StdShopRecommendItem& bag : GetMetaDataMap<StdShopRecommendItem>()) {
    SCOPED_TRACE(bag.id);
    const auto* group = GetMetaData<StdShopRecommendGroup>(bag.CommodityId);
    // Ends the test if the group is missing, since it is dereferenced next.
    ASSERT_TRUE(group);
    EXPECT_TRUE(GetMetaData<StdShopRecommend>(group->shopID));
    const Items contents = OfferRules::ContentsOf(bag);
    EXPECT_FALSE(contents.empty());
    for (const ItemCount& one : contents) EXPECT_TRUE(GetMetaData<StdItem>(one.id)) << one.id;
    EXPECT_GT(bag.sumCount, 0);
    // A bag with a currency needs a price. One without is bought through a charge, so its tag must
    // appear in charge.tsv and belong to no other bag.
    if (bag.currencyType > 0) {
      EXPECT_GT(bag.Price, 0);
    } else {
      EXPECT_TRUE(tags.insert(bag.Recharge).second) << "a tag sells one thing";
      EXPECT_TRUE(paid.contains(bag.Recharge)) << bag.Recharge;
    }
  }
  // Rewards of one group must differ in their bit, while separate groups may use the same one.
  std::set<std::pair<int, std::uint32_t>> bits;
  for (const StdShopRecommendReward& reward : GetMetaDataMap<StdShopRecommendReward>())
    EXPECT_TRUE(bits.emplace(reward.RewardIdGroup, OfferRules::BitOf(reward)).second) << reward.RewardId;
}

}  // namespace offer_feature_test
