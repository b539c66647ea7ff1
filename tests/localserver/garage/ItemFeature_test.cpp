/*
 * Requests about the items in a player's bag are sent by a simulated client: selling, buying,
 * using crates and compounding. The tests check the answers, the amounts that the server holds
 * and, in the random test, that the client can follow its bag from the messages alone. Other tests
 * change which kinds of items the lobby handles, or let items expire. ItemTest holds the world,
 * the client and the player that they share. Clients name a stack by its own id, not by its item,
 * so StackOf has to translate before a request.
 */
#include "localserver/economy/Drops.h"
#include "localserver/garage/Bag.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/NeedRow.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"

#include <map>

namespace {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_ITEMPACK;

// The order of the members matters: the client connects to the world, and the player can be looked
// up only once the client is online.
struct ItemTest : testing::Test {
  static constexpr std::uint32_t kChoice = 3102, kLocked = 3103, kKey = 3104, kKestrelItem = 4001, kTitleItem = 9001;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = world.lobby.Online().front();
  void Give(const Items& items) {
    // ASSERT_TRUE leaves only this function and not the test that called it. It also needs a
    // function that returns void.
    ASSERT_TRUE(world.lobby.Do("a gift", [&] { player.Give(items); }));
  }
  // Returns the id of the first stack of that item, or 0 if the bag has none. The id has to be
  // looked up again after a stack is used up.
  std::uint32_t StackOf(std::uint32_t item) {
    for (const Bag::Stack& stack : Bag::All(player))
      if (stack.item == item) return stack.id;
    return 0;
  }
  // The error number; 0 if the request was granted.
  template <class T> std::uint32_t Ask(T request) {
    // Earlier messages are awaited and then dropped, so that an error found afterwards belongs to
    // this request. Only errors of the item pack count here; compounding reports its errors in
    // another message.
    ann.Settle();
    ann.Forget();
    ann.Send(std::move(request));
    ann.Settle();
    return ann.Received(CMD_TYPE_ITEM, SM_ITEMPACK_ERROR) ? ann.Await<TSM_ITEMPACK_ERROR>().error : 0;
  }
};

TEST_F(ItemTest, SellsAndBuysForWhatTheTableSays) {
  Give({{kScrap, 5}});
  // One more than there are, and none at all: both must be refused and leave the five scrap for
  // the sale below.
  EXPECT_NE(Ask(TCM_ITEM_SELL{.ItemID = StackOf(kScrap), .Num = 6}), 0u);
  EXPECT_NE(Ask(TCM_ITEM_SELL{.ItemID = StackOf(kScrap), .Num = 0}), 0u);
  // The balances are taken after the refused sales and before the granted one, so that each later
  // comparison shows the effect of granted requests only.
  const std::int64_t silver = player.Count(kSilver), gold = player.Count(kGold), parts = player.Count(kVehicleParts);
  const std::int64_t forScrap = 5 * NeedRow<StdItem>(kScrap).price;
  EXPECT_EQ(Ask(TCM_ITEM_SELL{.ItemID = StackOf(kScrap), .Num = 5}), 0u);
  EXPECT_EQ(ann.Await<TSM_ITEMPACK_SELL_ADD>().currency_num, forScrap);
  EXPECT_EQ(player.Count(kSilver), silver + forScrap);
  EXPECT_EQ(Ask(TCM_ITEM_QUICKBUY{.ItemStdID = kVehicleParts, .Num = 2}), 0u);
  EXPECT_EQ(player.Count(kGold), gold - 2 * NeedRow<StdItem>(kVehicleParts).quick_buy_price);
  EXPECT_EQ(player.Count(kVehicleParts) - parts, 2);
  EXPECT_EQ(Ask(TCM_ITEM_QUICKBUY{.ItemStdID = kVehicleParts, .Num = 9'999}), eRoom_GoldNotEnough);
  EXPECT_EQ(Ask(TCM_ITEM_QUICKBUY{.ItemStdID = kGold, .Num = 1}), eRoom_NotForSale);
}

TEST_F(ItemTest, CratesGiveWhatIsInThem) {
  Give({{kCrate, 500}, {kChoice, 2}, {kLocked, 5}, {kKey, 3}});
  EXPECT_EQ(Ask(TCM_ITEM_USE{.ItemID = StackOf(kCrate), .Num = 500}), 0u);
  // Opening 500 crates must not bring a message for each one.
  EXPECT_LT(ann.received.size(), 20u) << "one list of all that was in them";
  EXPECT_EQ(player.Count(kCrate), 0);
  // Each crate holds at least 4 steel, so 500 of them give 2000 or more.
  EXPECT_GE(player.Count(kSteel), 500 * 4);
  // The player chooses as many items as the box allows, from its own list.
  const std::int64_t steel = player.Count(kSteel);
  // No choice, two choices where the box allows one, and a place that its list doesn't have. The
  // places count from 0, so the granted request below takes the first entry.
  for (const std::vector<std::uint32_t>& places : {std::vector<std::uint32_t>{}, {0, 1}, {4}})
    EXPECT_NE(Ask(TCM_ITEM_USE{.ItemID = StackOf(kChoice), .Num = 1, .chooseidx = places}), 0u);
  EXPECT_EQ(Ask(TCM_ITEM_USE{.ItemID = StackOf(kChoice), .Num = 2, .chooseidx = {0}}), 0u);
  // The choice holds for every box of the request: two boxes with 20 steel each give 40.
  EXPECT_EQ(player.Count(kSteel), steel + 40);
  // Only as many crates open as there are keys.
  EXPECT_EQ(Ask(TCM_ITEM_USE{.ItemID = StackOf(kLocked), .Num = 5}), 0u);
  // Five are asked for, but three keys open three. The answer names the number that was really
  // used, and two crates remain.
  EXPECT_EQ(ann.Await<TSM_ITEMPACK_USE>().Num, 3u);
  EXPECT_EQ(player.Count(kLocked), 2);
  // Without a key the request is refused outright instead of opening zero crates, and no crate is
  // lost.
  EXPECT_NE(Ask(TCM_ITEM_USE{.ItemID = StackOf(kLocked), .Num = 1}), 0u);
  EXPECT_EQ(player.Count(kLocked), 2);
}

TEST_F(ItemTest, CompoundsByTheRecipe) {
  using namespace PROTO_EXCHANGE;
  constexpr std::uint32_t kScrapToParts = 3402;
  // Does what Ask does, but looks for the error of the exchange messages, with which compounding
  // is refused.
  const auto ask = [&](std::uint32_t recipe, std::uint32_t times) {
    ann.Settle();
    ann.Forget();
    ann.Send(TCM_SYNTHESIS{.synthesis_id = recipe, .synthesis_num = times});
    ann.Settle();
    return !ann.Received(CMD_TYPE_EXCHANGE, SM_SEND_ERROR);
  };
  const std::int64_t parts = player.Count(kVehicleParts);
  Give({{kScrap, 50}});
  struct Case {
    std::uint32_t recipe, times;
    bool granted;
  };
  // One run takes 20 scrap for one part. Of 50 scrap, three runs would need 60 and are refused,
  // two take 40, and the 10 that are left don't suffice for another. The largest count must not
  // wrap around to a small or negative price. The order matters, because only the granted case
  // changes the bag.
  for (const Case& one : {Case{0, 1, false},
                          {kScrapToParts, 0, false},
                          {kScrapToParts, 3, false},
                          {kScrapToParts, 0xffffffff, false},
                          {kScrapToParts, 2, true},
                          {kScrapToParts, 1, false}})
    EXPECT_EQ(ask(one.recipe, one.times), one.granted) << one.recipe << " × " << one.times;
  EXPECT_EQ(player.Count(kScrap), 10);
  EXPECT_EQ(player.Count(kVehicleParts), parts + 2);
}

TEST_F(ItemTest, ASecondVehicleComesAsSilver) {
  const auto* row = GetMetaData<StdItem>(kKestrelItem);
  const std::int64_t silver = player.Count(kSilver);
  Give({{kKestrelItem, 1}});
  // The player already owns the Kestrel, so silver comes instead. The message names the vehicle as
  // its source, with the id from the item's row, so that the client can tell where the silver
  // comes from.
  const auto instead = ann.Await<TSM_ITEMPACK_AUTO_ADD>();
  EXPECT_EQ(instead.ItemStdID, kSilver);
  EXPECT_EQ(instead.SourceType, std::uint32_t(SourceType_Vehicle));
  EXPECT_EQ(instead.SourceID, std::uint32_t(row->item_to_param2));
  EXPECT_GT(instead.Num, 0u);
  EXPECT_EQ(player.Count(kSilver), silver + instead.Num);
}

TEST_F(ItemTest, PricesMustBeItemsThatCanBeTaken) {
  // Titles can be given and counted here, but nothing is set up for taking them. The count of 1
  // shows that the payment isn't refused for lack of a title.
  world.lobby.Goods(ItemType_Title, {.give = [](Player&, const StdItem&, std::int64_t) -> Lobby::Instead { return {}; },
                                     .count = [](const Player&, const StdItem&) { return std::int64_t{1}; }});
  EXPECT_EQ(player.Count(kTitleItem), 1);
  EXPECT_FALSE(world.lobby.Do("a title as a price", [&] { player.Pay({kTitleItem, 1}); }));
  EXPECT_FALSE(world.lobby.Do("a price without row", [&] { player.Pay(PriceOf(1)); }));
}

// Items of a kind that the server didn't know yet are converted at the next login once it does.
TEST_F(ItemTest, ItemsOfNewlyKnownKindsAreConverted) {
  Give({{kScrap, 1}});
  // Bag::Add puts the title into the bag as it is, without the handling that player.Give has for
  // each kind of item.
  ASSERT_TRUE(world.lobby.Do("an old bag", [&] { Bag::Add(player, {kTitleItem, 1}); }));
  int given = 0;
  world.lobby.Goods(ItemType_Title, {.give = [&](Player&, const StdItem&, std::int64_t count) -> Lobby::Instead {
                      given += int(count);
                      return {};
                    }});
  // The first login converts the title and takes it out of the bag. The second must find nothing
  // left to convert, so the sum stays at 1 and the bag has the same three stacks.
  for (int i = 0; i < 2; ++i) {
    ann.Connect();
    ann.Enter();
    EXPECT_EQ(given, 1);
    EXPECT_EQ(ann.Await<TSM_ITEMPACK_INIT>().Item.size(), 3u)
        << "scrap, and the parts and the card that everybody begins with";
  }
}

TEST(ItemExpiry, ExpiredItemsAreRemoved) {
  constexpr std::uint32_t kSalvage = 1000;
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().front();
  // Three items with an end are written directly to the table, and two without one are given
  // afterwards. They must not merge, or the removal would take all five or none.
  world.db.Run("INSERT INTO item (role, item, count, due) VALUES (?, ?, 3, ?)", player.role, kSalvage,
               Clock::UnixTime() + 60);
  world.lobby.Do("for good", [&] { player.Give({kSalvage, 2}); });
  EXPECT_EQ(player.Count(kSalvage), 5);
  // Two seconds past the end. The client sends nothing, so the message about the removal has to
  // come from the server by itself.
  clock.Advance(62);
  ann.Await<TSM_ITEMPACK_DEL>();
  EXPECT_EQ(player.Count(kSalvage), 2);
}

// Random requests in random order: amounts never become negative, prices are paid completely or not at all, and the
// client knows the player's items.
TEST_F(ItemTest, TenThousandRandomRequests) {
  Give({{kGold, 20'000}, {kScrap, 900}, {kCrate, 300}, {kChoice, 100}, {kLocked, 100}, {kKey, 40}});
  // The seed is fixed, so that a failure can be repeated with the same requests.
  std::mt19937 random(7);
  // Picks one value of the list. A value that is listed several times comes more often: with 1
  // three times among eleven counts, three in eleven requests use it.
  const auto any = [&](std::initializer_list<std::uint32_t> of) { return of.begin()[random() % of.size()]; };
  // Adds up all that the player has, by item: money comes from its own table, the rest from the
  // bag, where several stacks of one item are summed.
  const auto wealth = [&] {
    std::map<std::uint32_t, std::int64_t> all;
    for (const auto& [currency, amount] :
         world.db.Rows<std::uint32_t, std::int64_t>("SELECT currency, amount FROM money WHERE role = ?", player.role))
      all[MoneyItem(currency)] = amount;
    for (const Bag::Stack& stack : Bag::All(player)) all[stack.item] += stack.count;
    return all;
  };
  // The items as the client knows them, and the number of refused requests.
  std::map<std::uint32_t, std::int64_t> bag;
  int refused = 0;
  // Applies the messages in the order of their arrival, as a client would. A new stack adds its
  // amount, while an update replaces it. An update of an unknown stack throws in at(), and a
  // removal must find exactly one stack, so a message that is missing or comes twice shows up
  // here.
  const auto hear = [&] {
    ann.Settle();
    for (const MessageObject& message : ann.received) {
      if (const auto all = message.Rec<TSM_ITEMPACK_INIT>())
        for (const stItem& stack : all->Item) bag[stack.ItemID] = stack.Num;
      if (const auto added = message.Rec<TSM_ITEMPACK_ADD>()) bag[added->Item->ItemID] += added->Item->Num;
      if (const auto changed = message.Rec<TSM_ITEMPACK_UPDATE>()) bag.at(changed->Item->ItemID) = changed->Item->Num;
      if (const auto gone = message.Rec<TSM_ITEMPACK_DEL>()) {
        EXPECT_EQ(bag.erase(gone->ItemID), 1u);
      }
      refused +=
          message.Is(CMD_TYPE_ITEM, SM_ITEMPACK_ERROR) || message.Is(CMD_TYPE_EXCHANGE, PROTO_EXCHANGE::SM_SEND_ERROR);
    }
    ann.Forget();
  };
  hear();
  constexpr int kRequests = 10'000, kAtOnce = 100;
  for (int i = 0; i < kRequests; ++i) {
    const std::uint32_t count = any({0, 1, 1, 1, 2, 3, 7, 50, 9'999, 10'000, 0xffffffff});
    // One request in eight, and each one while the bag is empty, uses an id from a list of odd
    // ones; the others take a random stack that the client knows.
    const std::uint32_t stack = bag.empty() || random() % 8 == 0
                                    ? any({0, 1, 0xffffffff})
                                    : std::next(bag.begin(), std::ptrdiff_t(random() % bag.size()))->first;
    switch (random() % 5) {
      case 0: ann.Send(TCM_ITEM_SELL{.ItemID = stack, .Num = count}); break;
      case 1: ann.Send(TCM_ITEM_USE{.ItemID = stack, .Num = count}); break;
      case 2:
        ann.Send(TCM_ITEM_USE{.ItemID = stack, .Num = count, .chooseidx = {any({0, 1, 3, 4, 0xffffffff})}});
        break;
      case 3: ann.Send(PROTO_EXCHANGE::TCM_SYNTHESIS{any({0, 3401, 3402, 3403, 3404, 3405}), count}); break;
      default:
        ann.Send(TCM_ITEM_QUICKBUY{
            .ItemStdID = any({0, kGold, kScrap, kSteel, kVehicleParts, 1003, 1004, kCrate, 99'999}), .Num = count});
    }
    // Messages are read only at every hundredth request. In between, the client names stacks from
    // its last look, which may have shrunk or gone by then, as with a slow connection.
    if (i % kAtOnce) continue;
    hear();
    std::map<std::uint32_t, std::int64_t> has;
    for (const Bag::Stack& one : Bag::All(player)) has[one.id] = one.count;
    // The client's picture, built from messages alone, must match the server's stacks by id and
    // amount.
    ASSERT_EQ(bag, has) << "after " << i;
    for (const auto& [item, amount] : wealth()) ASSERT_GE(amount, 0) << item;
    // New goods every thousand requests keep enough of them from failing merely because the player
    // has run out. The next hear reads the messages about them.
    if (i % 1000 == 0) Give({{kGold, 500}, {kScrap, 50}, {kCrate, 20}, {kChoice, 20}, {kLocked, 20}, {kKey, 9}});
  }
  // Both bounds guard the test itself: refused and granted requests must both have occurred.
  EXPECT_GT(refused, kRequests / 10);
  EXPECT_LT(refused, kRequests);

  // Prices of several items are paid completely or not at all.
  int paid = 0;
  for (int i = 0; i < 1000; ++i) {
    Items price;
    // One to four entries, in which the same item can occur twice, a count can be 0, and some
    // items can't be paid with or don't exist. Two entries of 5 scrap must take 10 together.
    for (std::uint32_t parts = 1 + random() % 4; parts > 0; --parts)
      price.push_back({any({kGold, kSilver, kScrap, kSteel, kVehicleParts, kKey, kKestrelItem, 99'999}),
                       any({0, 1, 2, 5, 100, 0x7fffffff})});
    auto before = wealth();
    // Only a granted payment lowers the expected amounts. After a refused one they stay as they
    // were, so the comparison below also finds a price that was taken in part.
    if (world.lobby.Do("price", [&] { player.Pay(price); })) {
      ++paid;
      for (const ItemCount& one : price) before[std::uint32_t(one.id)] -= one.count;
    }
    auto after = wealth();
    // An item that is used up has no stack any more, while the expected amounts keep it with 0.
    // Without these entries, both sides can be compared.
    std::erase_if(before, [](const auto& one) { return one.second == 0; });
    std::erase_if(after, [](const auto& one) { return one.second == 0; });
    ASSERT_EQ(before, after);
  }
  EXPECT_GT(paid, 50);
}

}  // namespace
