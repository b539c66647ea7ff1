// Everything that can be owned only once, offered to a player who has it all: whoever sells it refuses, or says before
// the purchase what the player gets instead.
#include "localserver/activities/Activities.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Shops.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_CARD.h"
#include "protocol/PROTO_FLASHSALEGIFT.h"
#include "protocol/PROTO_GM.h"
#include "protocol/PROTO_TASKVEHICLE.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/economy/Cards.h"
#include "rules/economy/OfferRules.h"
#include "tables/rows_activity.h"
#include "tables/rows_commander.h"
#include "tables/rows_item.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Purchase.h"
#include "tests/rig/Tables.h"

#include <algorithm>
#include <set>

namespace owned_test {

using namespace localserver;
using namespace PROTO_SHOP;

// Builds a player who has been given vehicles, paints, titles and commanders along with plenty of
// money, so that a refusal can be put down to ownership and not to an empty purse. The tests walk
// through the tables, try to buy what can be had only once, and compare the player's wealth before
// and after.
struct Owned : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  Owned() {
    world.lobby.Do("a rank", [&] { player.SetLevel(20); });
    for (const char* line : {"@vehicle", "@paint", "@title"}) Cheat(line);
    for (const StdCommander& one : GetMetaDataMap<StdCommander>()) Cheat(Format("@commander {0}", one.commanderid));
    world.lobby.Do("money", [&] {
      // Ids in this range without an item row are passed over. Wealth adds up the same range, so
      // the two loops must be changed together.
      for (std::uint32_t money = 2001; money < 2040; ++money)
        if (GetMetaData<StdItem>(money)) player.Give({money, 1'000'000}, {.show = PROTO_ITEMPACK::emItemShowType_None});
      world.lobby.Part<Charges>().AddMoney(player, 1'000'000);
    });
    ann.Settle();
  }
  void Cheat(const std::string& line) {
    ann.Send(PROTO_GM::TCM_GM{.TextContent = line});
    ann.Settle();
  }
  // An id without a row counts as not limited to one.
  static bool IsOnce(std::int64_t item) {
    const auto* row = GetMetaData<StdItem>(item);
    return row && IsHadOnce(*row);
  }
  // One such item is enough to mark a whole bundle; an empty bundle gives false.
  static bool AnyOnce(const Items& items) {
    return std::ranges::any_of(items, [](const ItemCount& one) { return IsOnce(one.id); });
  }
  // One total over charged money and item currencies spares the tests from knowing what the goods
  // cost.
  std::int64_t Wealth() const {  // in all currencies
    std::int64_t all = world.lobby.Part<Charges>().MoneyOf(player)->Left;
    for (std::uint32_t money = 2001; money < 2040; ++money)
      if (GetMetaData<StdItem>(money)) all += player.Count(money);
    return all;
  }
  // Refused: nothing was paid.
  template <class F> void ExpectRefused(F buy, const std::string& what) {
    // Settling lets the request take effect before the second look at the wealth. Equality also
    // fails if money was gained. The counter lets a test make sure that its loops found something
    // to try.
    const std::int64_t before = Wealth();
    buy();
    ann.Settle();
    EXPECT_EQ(Wealth(), before) << what;
    ++tried;
  }
  // Keeps the messages received so far, so a test that awaits one caused by the event has to call
  // Forget first.
  void Hold(const std::string& event, int param) {
    clock.Advance(2);  // two runs can't begin in the same second
    const std::int64_t now = Clock::UnixTime();
    world.lobby.Do("an event", [&] {
      world.lobby.Part<Activities>().Put(
          event, {.shown = now, .begin = now, .end = now + 3600, .showEnd = now + 3600, .param = param});
    });
    ann.Settle();
  }

  Clock::Stepped clock;
  // Mutable because Wealth is const but works through the lobby of this world.
  mutable World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = world.lobby.Online().front();
  int tried = 0;
};

TEST_F(Owned, ShopsRefuse) {
  for (const StdShopCommonItem& row : GetMetaDataMap<StdShopCommonItem>())
    if (IsOnce(row.itemID))
      ExpectRefused(
          [&] {
            ann.Send(TCM_SHOP_COMMON_BUY{
                .shop_id = std::uint32_t(row.shopID), .item_id = std::uint32_t(row.id), .count = 1});
          },
          Format("goods {0}", row.id));
  // Checked before the event lines are tried, so it speaks for the shop goods alone.
  EXPECT_GT(tried, 5);
  for (const DataRow& row : ServerRows(world.lobby, "activity_lines.tsv")) {
    // Lines that are tied to a task are left out, as are those that give nothing limited to one.
    if (!AnyOnce(ReadItems(row.Text("gives"))) || !row.Text("task").empty()) continue;
    // The line can be refused for the right reason only while its event runs, so the event is
    // started with the set that the line belongs to.
    Hold(row.Text("activity"), int(row.Number("set")));
    const auto id = std::uint32_t(row.Number("id"));
    ExpectRefused([&] { ann.Send(PROTO_ACTIVITY::TCM_ACTIVITY_BUY{.buy_id = id, .buy_count = 1}); },
                  Format("line {0} of an event", id));
  }
}

// Whoever has leased a paint can buy it for good.
TEST_F(Owned, LeasedPaintsAreSold) {
  for (const StdShopCommonItem& row : GetMetaDataMap<StdShopCommonItem>()) {
    const auto* item = GetMetaData<StdItem>(row.itemID);
    // Goods with a condition are skipped, because they could be refused for reasons other than
    // ownership.
    if (!TurnsInto(item, PROTO_ITEMPACK::ItemType_Painting) || row.condition1) continue;
    // Turns the paint that the fixture gave into a lease that ends tomorrow. This changes an
    // existing row and adds none, so it relies on the player having the paint already.
    player.db.Run("UPDATE paint SET until = ? WHERE role = ? AND paint = ?", Clock::UnixTime() + 86400, player.role,
                  item->item_to_param2);
    const std::int64_t before = Wealth();
    ann.Send(TCM_SHOP_COMMON_BUY{.shop_id = std::uint32_t(row.shopID), .item_id = std::uint32_t(row.id), .count = 1});
    ann.Settle();
    // Here the purchase must go through: money is spent, and the end of the lease becomes 0, which
    // marks a paint that is kept for good.
    EXPECT_LT(Wealth(), before) << "goods " << row.id;
    EXPECT_EQ(player.db.First<std::int64_t>("SELECT until FROM paint WHERE role = ? AND paint = ?", player.role,
                                            item->item_to_param2),
              0);
    ++tried;
  }
  EXPECT_GT(tried, 5);
}

TEST_F(Owned, OffersOfVehiclesAreNotMade) {
  for (const StdShopRecommendGroup& group : GetMetaDataMap<StdShopRecommendGroup>()) {
    if (std::uint32_t(group.shopID) != OfferRules::kVehicleShop) continue;
    // The event is held with each vehicle group in turn, so a refusal isn't just the answer to an
    // offer that isn't running.
    Hold("fortnight", int(group.CommodityId));
    for (const StdShopRecommendItem& bag : GetMetaDataMap<StdShopRecommendItem>())
      if (bag.CommodityId == group.CommodityId)
        ExpectRefused(
            [&] {
              ann.Send(TCM_SHOP_RECOMMEND_BUY{.shop_id = std::uint32_t(group.shopID),
                                              .group_id = std::uint32_t(group.CommodityId),
                                              .item_id = std::uint32_t(bag.id),
                                              .count = 1});
            },
            Format("offer {0}", bag.id));
  }
  for (const StdVehicleActive& week : GetMetaDataMap<StdVehicleActive>()) {
    // Drops the message about the previous week's vehicle, so that the one awaited below belongs
    // to this event.
    ann.Forget();
    Hold("vehicle", int(week.ID));
    for (const StdVehicleActiveGiftList& gift : GetMetaDataMap<StdVehicleActiveGiftList>()) {
      if (gift.GiftGroup != week.ID) continue;
      const auto message = ann.Await<PROTO_TASKVEHICLE::TSM_TASKVEHICLE_ACTIVITY>().group_list.at(0).gift;
      EXPECT_EQ(message->buy_num, message->max_num) << "pack " << gift.ID << " must look sold out";
      ExpectRefused([&] { ann.Send(PROTO_TASKVEHICLE::TCM_TASKVEHICLE_GIFT_BUY{.gift_id = std::uint32_t(gift.ID)}); },
                    Format("pack {0}", gift.ID));
      // Packs with a product can also be bought for money, which is a separate way in and needs
      // its own refusal. For a pack with ID 3, the order would name "vehicle3" and "5|3".
      if (!gift.Product.empty())
        ExpectRefused([&] { BuyAs(ann, Format("vehicle{0}", gift.ID), Format("5|{0}", gift.ID)); },
                      Format("pack {0} for money", gift.ID));
    }
  }
  EXPECT_GT(tried, 10);
}

TEST_F(Owned, AVehicleThatWasBrokenUpIsOfferedAgain) {
  constexpr std::uint32_t kOffer = 5301, kVehicle = 110036;
  ann.Forget();
  Hold("fortnight", kOffer);
  // The event runs, yet the list is empty because the player owns the vehicle of this offer.
  EXPECT_TRUE(ann.Await<TSM_SHOP_RECOMMEND2>().shop_items_list.empty());
  // The empty list must be gone before the vehicle is broken up, or Await could return it again.
  // No request for offers follows: the server is expected to send the new list by itself.
  ann.Forget();
  ann.Send(PROTO_VEHICLE::TCM_VEHICLE_BREAK{.VehicleStdID = kVehicle});
  const auto offers = ann.Await<TSM_SHOP_RECOMMEND2>().shop_items_list;
  ASSERT_EQ(offers.size(), 1u);
  EXPECT_EQ(offers[0].shop_group, kOffer);
}

TEST_F(Owned, BagsWithThemAreNotOffered) {
  std::set<std::uint32_t> with;
  for (const DataRow& row : ServerRows(world.lobby, "gift_bags.tsv"))
    if (AnyOnce(ReadItems(row.Text("items")))) with.insert(std::uint32_t(row.Number("id")));
  // An empty set would make the checks below pass without testing anything.
  EXPECT_FALSE(with.empty());
  // Looks at four runs of the event, a week apart. The hour of one run is long over when the next
  // begins.
  for (int week = 0; week < 4; ++week, clock.Advance(7 * 86400)) {
    ann.Settle();
    ann.Forget();
    Hold("weekendbag", 0);
    for (const auto& bag : ann.Await<PROTO_FLASHSALEGIFT::TSM_GIFT_LIST>().list)
      EXPECT_FALSE(with.contains(bag.ID)) << bag.ID;
    // Being absent from the list isn't enough: a client could still ask for a bag by its id, so
    // that is tried as well.
    for (const std::uint32_t id : with)
      ExpectRefused([&] { ann.Send(PROTO_FLASHSALEGIFT::TCM_GET{.ID = id}); }, Format("bag {0}", id));
  }
}

TEST_F(Owned, CardsSayWhatTheyBringInstead) {
  using namespace PROTO_CARD;
  // Logs in again so that the card list is sent after the fixture has handed everything out.
  ann.Login();
  ann.Enter();
  const auto cards = ann.Await<TSM_CARD_LIST>().List;
  int replaced = 0;
  for (const TCARD& card : cards) {
    for (const TItem& one : card.itemimmediately) EXPECT_FALSE(IsOnce(one.ItemID)) << card.cardname;
    // A card with a non-empty "had" names something the player owns already, and it must then list
    // other items to be given in its place.
    if (card.had.empty()) continue;
    EXPECT_FALSE(card.itemimmediately.empty()) << card.cardname;
    ++replaced;
  }
  // Exactly one card is affected, so the loop can't pass by finding none.
  EXPECT_EQ(replaced, 1);
  ann.Send(PROTO_FLASHSALEGIFT::TCM_TASK_REWARD{.ID = Cards::kVehicle,
                                                .reward_type = PROTO_FLASHSALEGIFT::emTaskRewardType_Gift2});
  ann.Await<PROTO_FLASHSALEGIFT::TSM_ERROR>();  // nor is the vehicle lent
}

}  // namespace owned_test
