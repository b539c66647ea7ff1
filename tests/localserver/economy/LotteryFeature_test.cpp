/*
 * Tests draws in two ways. The first tests play through a client: they check who may draw, what a
 * draw costs, which limits and guarantees hold, and that refused draws take nothing. The later
 * ones hardly draw at all: they take the odds from the lobby's own calculation, multiply them by a
 * table of item values in silver, and demand that the return stays within a band below the price.
 * A change to prizes, prices or odds can therefore fail here although the code is unchanged, and a
 * new prize needs a value in the table.
 */
#include "localserver/economy/Draws.h"
#include "localserver/economy/Vip.h"
#include "protocol/PROTO_SHOP.h"
#include "rules/economy/CapsuleRules.h"
#include "rules/economy/Wishes.h"
#include "rules/lobby/Errors.h"
#include "tables/row_names.h"
#include "tables/rows_crew.h"
#include "tables/rows_general.h"
#include "tables/rows_item.h"
#include "tables/rows_lottery.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/TestTables.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <tuple>

namespace lottery_feature_test {

using namespace localserver;
using namespace PROTO_SHOP;

// Offer 17 of shop 2003 is what Draw asks for unless told otherwise; a paid draw of it costs 15000
// silver.
constexpr std::uint32_t kSchool = 2003, kTanks = 17, kPrice = 15000, kBadge = 6101;

// Built inside each test instead of being a gtest fixture, so that a test can choose the rank, and
// can set up tables before the world exists.
struct School {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = world.lobby.Online().front();
  bool lucky = false;  // the last draw contained the best prize

  explicit School(std::uint32_t rank = 5) {
    Do([&] { player.SetLevel(rank); });
  }
  // Ends by forgetting messages, so that a later Await gets answers to what the test sends next.
  // To examine what the work itself caused to be sent, call the lobby directly, as the VIP test
  // does.
  void Do(const std::function<void()>& work) {
    world.lobby.Do("a test", work);
    ann.Settle();
    ann.Forget();
  }
  void Draw(std::uint32_t offer = kTanks, std::uint32_t shop = kSchool) {
    ann.Send(TCM_LOTTERY_REQUEST{.shop_id = shop, .item_id = offer});
  }
  // Also sets lucky from the same message, so call this before reading lucky. An offer that the
  // update doesn't contain gives an empty info.
  TLotteryInfo Updated(std::uint32_t offer = kTanks) {
    const auto update = ann.Await<TSM_LOTTERY_UPDATE>();
    lucky = update.is_lucky;
    for (const TLotteryInfo& one : update.update_list)
      if (one.id == offer) return one;
    return {};
  }
};

// Follows a crew card to its member row by the second parameter. Items that aren't crew cards
// count as 0 stars, so they never win a comparison for the best prize.
int StarsOf(std::uint32_t item) {
  const auto* card = GetMetaData<StdItem>(item);
  const auto* row = card && card->item_to_param1 == PROTO_ITEMPACK::ItemType_Member
                        ? GetMetaData<StdMember>(card->item_to_param2)
                        : nullptr;
  return row ? row->memberstar : 0;
}

TEST(LotteryFeature, MoneyNeverReplacesTheTicketsThatThePlayerAgreedToPay) {
  School school;
  school.Do([&] { school.player.Give({kSilver, kPrice}); });
  // The silver given above would cover the draw, but the request names items as the payment. It
  // has to be refused, not charged in silver.
  school.ann.Send(TCM_LOTTERY_REQUEST{.shop_id = kSchool, .item_id = kTanks, .lottery_type = eLotteryType_Item});
  EXPECT_EQ(school.ann.Await<TSM_SEND_ERROR>().error, std::uint32_t(eRoom_NotForSale));
}

TEST(LotteryFeature, AWholeShopCanHaveConditions) {
  // Replaces two tables and keeps the game's own for the rest. It is declared before the school so
  // that the conditions are in place when the world is built, and still there when it is
  // destroyed.
  const TestTables tables({{&StdShopLottery::kClass, "id condition1 param1\n2003 2 3\n"},
                           {&StdShopRefresh::kClass, "id condition1 param1\n3001 2 3\n"}},
                          TestTables::Others::OfTheGame);
  School school(12);
  constexpr std::uint32_t kLocked = 4423, kSurplus = 3001;
  const auto refused = [&] { return school.ann.Await<TSM_SEND_ERROR>().error; };
  school.Draw();
  EXPECT_EQ(refused(), kLocked) << "the rank is high enough, the VIP level isn't";
  school.ann.Send(TCM_REFRESH_SHOP{.shop_id = kSurplus});
  EXPECT_EQ(refused(), kLocked);
  school.ann.Send(TCM_SHOP_REFRESH_BUY{.shop_id = kSurplus, .item_id = 300101, .count = 1});
  EXPECT_EQ(refused(), kLocked);
  // Now the VIP condition is met, and requests that were refused above are answered with results.
  school.Do([&] { GainVip(school.player, 100000); });
  school.Draw();
  school.ann.Await<TSM_LOTTERY_RESULT>();
  school.ann.Send(TCM_REFRESH_SHOP{.shop_id = kSurplus});
  school.ann.Await<TSM_SHOP_REFRESH1>();
}

TEST(LotteryFeature, TheFirstDrawOfADayIsFreeAndFailedPaymentsCostNothing) {
  School school;
  school.ann.Send(TCM_SHOP_REQUEST{.type = eShop_Lottery3});
  const auto shop = school.ann.Await<TSM_SHOP_LOTTERY3>();
  ASSERT_EQ(shop.lottery_list.size(), 4u);
  EXPECT_EQ(shop.lottery_list[0].free_count, 1u);
  EXPECT_EQ(shop.lottery_list[0].price, kPrice);
  // Pays away everything but the price of one draw. The free draw must leave that sum alone, the
  // second must take it all, and the third must fail for lack of money.
  school.Do([&] { school.player.Pay({kSilver, school.player.Count(kSilver) - kPrice}); });

  school.Draw();
  const TLotteryInfo after = school.Updated();
  EXPECT_EQ(after.free_count, 0u);
  EXPECT_GT(std::int64_t(after.recovry_time), Clock::UnixTime());
  const auto result = school.ann.Await<TSM_LOTTERY_RESULT>();
  ASSERT_EQ(result.item_list.size(), 5u);
  // Among the five items of a draw, one is marked as the guaranteed one.
  EXPECT_EQ(std::ranges::count(result.item_list, 1u, &TlotteryItemInfo::must_drop), 1);
  EXPECT_EQ(school.player.Count(kSilver), kPrice);
  school.Draw();
  school.ann.Await<TSM_LOTTERY_RESULT>();
  EXPECT_EQ(school.player.Count(kSilver), 0);

  const auto bag = school.player.Count(kBadge);
  school.Draw();
  EXPECT_EQ(school.ann.Await<TSM_SEND_ERROR>().error, 1082u);
  // An existing offer asked for in a wrong shop, an unknown offer in the right shop, and a wrong
  // shop again: each is refused with the same error.
  for (const auto& [offer, where] : {std::pair{kTanks, 2005u}, {99u, kSchool}, {kTanks, 1u}}) {
    school.Draw(offer, where);
    EXPECT_EQ(school.ann.Await<TSM_SEND_ERROR>().error, 1083u);
  }
  EXPECT_EQ(school.player.Count(kBadge), bag);
}

TEST(LotteryFeature, DrawsNeedTheirRank) {
  School school(4);
  school.Draw();
  EXPECT_GT(school.ann.Await<TSM_SEND_ERROR>().error, 0u);
}

TEST(LotteryFeature, GivesWhatItsDescriptionPromises) {
  constexpr int kDraws = 100;  // the daily limit
  School school;
  std::map<int, int> stars;
  int waited = 0;
  for (const std::uint32_t offer : {17u, 18u, 19u, 20u}) {
    school.Do([&] { school.player.Give({kSilver, kPrice * kDraws}, {.show = PROTO_ITEMPACK::emItemShowType_None}); });
    // Each offer has its own countdown, so it starts at 30 again for the next one.
    std::uint32_t sure = 30;
    for (int i = 0; i < kDraws; ++i) {
      school.Draw(offer);
      // The update must be read first, because lucky, compared below, comes from it.
      const TLotteryInfo left = school.Updated(offer);
      int best = 0;
      for (const auto& one : school.ann.Await<TSM_LOTTERY_RESULT>().item_list)
        best = std::max(best, StarsOf(one.std_id));
      ++stars[best];
      EXPECT_EQ(school.lucky, best == 5);
      ASSERT_EQ(left.must_get_info.size(), 1u);
      // The countdown falls by one with each draw and returns to 30 after a five-star member. From
      // 30, a draw without one leaves 29.
      EXPECT_EQ(left.must_get_info[0].left_count, best == 5 ? 30 : sure - 1);
      sure = left.must_get_info[0].left_count;
      // The longest run of draws without a five-star member. It must stay below 30, so the
      // countdown never gets to 0.
      waited = std::max(waited, 30 - int(sure));
    }
    // The draw after the hundredth is refused because of the daily limit.
    school.Draw(offer);
    EXPECT_EQ(school.ann.Await<TSM_SEND_ERROR>().error, 1006u) << "enough for today";
    // Makes room in the crew, which would be full by now.
    school.Do([&] { school.player.db.Run("DELETE FROM crew WHERE role = ? AND place IS NULL", school.player.role); });
  }
  EXPECT_EQ(stars.size(), 3u) << "each draw gives a member";
  // 400 draws should give about 80 with three stars as the best, so 50 to 110 pass. The band is
  // wide because the draws are random.
  EXPECT_NEAR(stars[3], 4 * kDraws * 20 / 100, 30);
  // In 100 draws the guarantee strikes at least three times, so four offers give at least 12: 400
  // / 30 is 13 in whole numbers, less 1.
  EXPECT_GE(stars[5], 4 * kDraws / 30 - 1);
  EXPECT_LE(stars[5], 35);
  EXPECT_LT(waited, 30);
}

TEST(LotteryFeature, DrawsNoPiecesForAFullCommandRoom) {
  constexpr std::uint32_t kTenPieces = 42;
  School school(60);
  school.Do([&] {
    // Fills the storage directly in the database. The draw must then be refused before any gold is
    // taken, as there would be no room for its pieces.
    for (int i = 0; i < 1000; ++i)
      school.player.db.Run(
          "INSERT INTO command_piece (role, kind, level, step, vehicles, place, attributes) VALUES (?, "
          "40501, 1, 1, 0, 0, '')",
          school.player.role);
    school.player.Give({kGold, 1000});
  });
  const std::int64_t gold = school.player.Count(kGold);
  school.Draw(kTenPieces, DrawShopId::CommandRoom);
  EXPECT_EQ(school.ann.Await<TSM_SEND_ERROR>().error, eRoom_StorageFull);
  EXPECT_EQ(school.player.Count(kGold), gold);
}

// Settings that other shops use: tickets are spent before money, and ten draws come at once.
TEST(LotteryFeature, TicketsPayFirstAndTenComeAtOnce) {
  School school;
  // Works on the loaded table row, which other tests share, so the copy taken here is written back
  // at the end.
  auto& row = const_cast<StdShopLotteryDrop&>(*GetMetaData<StdShopLotteryDrop>(kTanks));
  const StdShopLotteryDrop before = row;
  row.lotteryType = 10;
  row.freeCount = 0;
  row.ItemId = kBadge;
  row.ItemQuantity = 200;
  row.discount = 9000;
  const auto silver = school.player.Count(kSilver);
  school.Do([&] { school.player.Give({kBadge, 200}); });
  school.Draw();
  // One request makes ten draws of five items each.
  EXPECT_EQ(school.ann.Await<TSM_LOTTERY_RESULT>().item_list.size(), 50u);
  EXPECT_LT(school.player.Count(kBadge), 200);
  EXPECT_EQ(school.player.Count(kSilver), silver);
  school.Draw();
  EXPECT_EQ(school.ann.Await<TSM_LOTTERY_RESULT>().item_list.size(), 50u);
  // The tickets left don't cover a second purchase, so silver pays. The discount counts in
  // ten-thousandths: 9000 makes 15000 into 13500.
  EXPECT_EQ(school.player.Count(kSilver), silver - kPrice * 9 / 10);
  row = before;
}

// ---- supplies and materials

constexpr std::uint32_t kMaterials = 2002, kWeapons = 6, kAutocannon = 5504;

TEST(LotteryFeature, AWishComesWithEveryThirtiethDrawAndIsNamedInTheOdds) {
  School school(20);
  // Gold for 60 draws: five before the wish and 55 after it.
  school.Do([&] { school.player.Give({kGold, 25 * 60}, {.show = PROTO_ITEMPACK::emItemShowType_None}); });
  for (int i = 0; i < 5; ++i) school.Draw(kWeapons, kMaterials);  // these draws count for the guarantee, too
  school.ann.Settle();
  // Just some of the drops can be wished for: 21 is refused, while 12 is accepted below.
  school.ann.Send(TCM_DESIRE_UPDATE{.item_id = kWeapons, .unDropID = 21, .shop_id = kMaterials});
  EXPECT_GT(school.ann.Await<TSM_SEND_ERROR>().error, 0u) << "a plate";
  school.ann.Send(TCM_DESIRE_UPDATE{.item_id = kWeapons, .unDropID = 12, .shop_id = kMaterials});
  const auto offers = school.ann.Await<TSM_LOTTERY_UPDATE>().update_list;
  EXPECT_EQ(std::ranges::find(offers, std::uint32_t(kWeapons), &TLotteryInfo::id)->drop_circle, 0u)
      << "the wish has its own";
  // The five draws made before the wish are credited to it.
  EXPECT_EQ(school.ann.Await<TSM_DESIRE_UPDATE>().stDesire->unCurValue, 5u);
  school.ann.Send(TCM_DRAW_ODDS{.draw = "6"});
  const auto odds = school.ann.Await<TSM_DRAW_ODDS>();
  EXPECT_EQ(odds.list.back().item, kAutocannon);
  // The wished item stands last in the odds, and it comes after 25 more draws at the latest: 30
  // less the five already made.
  EXPECT_EQ(odds.list.back().latest, 25u);
  school.ann.Forget();
  for (int i = 0; i < 55; ++i) {
    school.Draw(kWeapons, kMaterials);
    const auto result = school.ann.Await<TSM_LOTTERY_RESULT>();
    ASSERT_EQ(result.item_list.size(), 1u);
    // Counted from 0, draw 24 is the 25th after the wish and the 30th in all, and draw 54 is 30
    // later. The item must not come in between, so this also fails if it can be won by chance.
    EXPECT_EQ(result.item_list[0].std_id == kAutocannon, i == 24 || i == 54) << i;
  }
}

TEST(LotteryFeature, VipsHaveSomeTensADayForATenthLess) {
  School school(20);
  school.Do([&] { school.player.Give({kGold, 5000}, {.show = PROTO_ITEMPACK::emItemShowType_None}); });
  // Calls the lobby directly, because the helper would forget the shop list that this change sends
  // and that is awaited below.
  school.world.lobby.Do("a payment", [&] { GainVip(school.player, 1000); });  // VIP level 2: two per day
  constexpr std::uint32_t kTenForGold = 4, kTenCommanders = 42;
  std::vector<TLotteryInfo> commanders = school.ann.Await<TSM_SHOP_LOTTERY5>().lottery_list;
  EXPECT_TRUE(std::ranges::any_of(commanders, [](const TLotteryInfo& one) {
    return one.id == kTenCommanders && one.price == 405;
  })) << "an open shop shows the new price";
  // 270 less a tenth is 243. The VIP level allows two such draws a day, so the third costs the
  // full price.
  for (const int price : {243, 243, 270}) {
    const auto gold = school.player.Count(kGold);
    school.Draw(kTenForGold, 2001);
    // A new list of the other shop comes when a reduced draw is used up. The third round has none
    // to wait for and compares the list from the second, which already shows the full 450.
    if (price == 243) commanders = school.ann.Await<TSM_SHOP_LOTTERY5>().lottery_list;
    const auto left = school.Updated(kTenForGold);
    EXPECT_EQ(school.ann.Await<TSM_LOTTERY_RESULT>().item_list.size(), 10u);
    EXPECT_EQ(gold - school.player.Count(kGold), price);
    EXPECT_EQ(left.price, left.vip_count ? 243u : 270u);
    const auto ten = std::ranges::find(commanders, kTenCommanders, &TLotteryInfo::id);
    ASSERT_NE(ten, commanders.end());
    EXPECT_EQ(ten->price, left.vip_count ? 405u : 450u) << "other shops show what they take, too";
  }
}

// Values in silver, from the prices in the shop.
const std::map<std::int64_t, double> kWorth = {
    {1000, 160},    {1001, 800},    {1002, 3000},   {1003, 9500},    {1004, 64000}, {16002, 2500}, {16003, 6900},
    {6101, 4000},   {3102, 25000},  {2019, 900},    {5303, 16000},   {5304, 16000}, {5305, 16000}, {5309, 16000},
    {5310, 16000},  {5503, 48000},  {5504, 48000},  {5505, 48000},   {5509, 48000}, {5510, 48000}, {5613, 16000},
    {5623, 16000},  {5633, 16000},  {5643, 16000},  {5615, 48000},   {5635, 48000}, {5645, 48000}, {4050, 576000},
    {4051, 480000}, {4052, 800000}, {4053, 960000}, {705178, 10500}, {2001, 320},   {2002, 1}};

// Draws return a little less than the shop sells for the same money, and their previews show exactly what can come.
TEST(LotteryFeature, DrawsPayBackLessThanTheyCostAndTheirPreviewsAreTrue) {
  School school(20);
  for (const StdShopLotteryDrop& row : GetMetaDataMap<StdShopLotteryDrop>()) {
    // The bounds below hold for the offers of these three shops; the rest of the table is left
    // out.
    if (row.shopID != 2001 && row.shopID != 2002 && row.shopID != 2004) continue;
    const StdShopLotteryWish* wish = GetMetaData<StdShopLotteryWish>(row.wish_id);
    double worth = 0;
    std::set<std::int64_t> come, shown;
    for (const Chance& one : school.world.lobby.Part<Draws>().OddsOf(school.player, std::to_string(row.id))) {
      // The value of one draw: for each possible item, its average number of wins times its count
      // and its price in silver. An item missing from the table makes at() throw, so it can't go
      // unnoticed.
      worth += one.average * double(one.item.count) * kWorth.at(one.item.id);
      come.insert(one.item.id);
    }
    if (wish) {
      const auto drops = WishesOf(*wish);
      ASSERT_FALSE(drops.empty());
      // A wish comes true once in upper_limit draws, so its value is spread over them: with a
      // limit of 30, an item worth 48000 adds 1600 to each draw.
      worth += kWorth.at(drops.front().items.front()) / wish->upper_limit;
      // The player may choose any of these, so the preview has to show them all, though the value
      // above counts just the first.
      for (const WishDrop& drop : drops) come.insert(drop.items.begin(), drop.items.end());
    }
    // The price in silver. A discount of 0 means none; otherwise it counts in ten-thousandths, so
    // 450 gold at 9000 is taken as 405 gold. Offers without a price are paid with items, which are
    // valued like prizes.
    const double price = row.price > 0 ? double(row.price) * (row.discount > 0 ? row.discount : 10000) / 10000 *
                                             kWorth.at(row.currencyType == 1 ? kGold : kSilver)
                                       : row.ItemQuantity * kWorth.at(row.ItemId);
    // A purchase makes lotteryType draws, so the value of one is multiplied before it is divided
    // by the price.
    const double back = worth * row.lotteryType / price;
    EXPECT_GT(back, 0.75) << row.id;
    EXPECT_LT(back, 0.95) << row.id;
    const auto* preview = GetMetaData<StdPreview>(row.preview);
    ASSERT_TRUE(preview) << row.id;
    for (const StdPreviewItem& item : GetMetaDataMap<StdPreviewItem>())
      if (item.previewID == preview->itemgroup1 || item.previewID == preview->itemgroup2) shown.insert(item.itemID);
    // Equal sets mean that the preview neither hides a possible item nor shows one that can't
    // come.
    EXPECT_EQ(shown, come) << row.id;
  }
}

// The same for draws outside of the shop, which also give boxes and vouchers.
TEST(LotteryFeature, EventDrawsPayBackLessThanTheyCost) {
  School school(20);
  constexpr double kVoucher = 95, kTheme = 96000;  // silver
  // A copy, so that the values added for this test don't reach the others through the shared
  // table.
  auto worths = kWorth;
  for (const auto& [item, worth] : {std::pair(2300, kVoucher),
                                    {7061, kTheme},
                                    {7062, kTheme},
                                    {2021, 3200.},
                                    {3101, 12800.},
                                    {8101, 19000.},
                                    {8102, 4500.}})
    worths[item] = worth;
  const auto worthOf = [&](const std::string& draw) {
    double worth = 0;
    for (const Chance& one : school.world.lobby.Part<Draws>().OddsOf(school.player, draw))
      worth += one.average * double(one.item.count) * worths.at(one.item.id);
    return worth;
  };
  for (const char* hunt : {"treasure.1", "treasure.2"}) {
    // A single draw costs 18 gold at 320 silver, or 5760, when bought as ten. It must return
    // between 4032 and 5472.
    EXPECT_GT(worthOf(hunt), 0.7 * 18 * 320) << hunt;  // returns of a single draw; ten cost 180 gold
    EXPECT_LT(worthOf(hunt), 0.95 * 18 * 320) << hunt;
  }
  for (const char* board : {"medalboard.1", "medalboard.2", "medalboard.3"}) {
    // Eight draws are set against 108000 silver, so together they must return between 81000 and
    // 102600.
    EXPECT_GT(worthOf(board) * 8, 0.75 * 108'000) << board;
    EXPECT_LT(worthOf(board) * 8, 0.95 * 108'000) << board;
  }
}

// A pool ends with its main prize, so that comes after half of the boxes on average. The luck points of the boxes are
// worth some percent more.
TEST(LotteryFeature, SupplyBoxesPayBackLessThanTheyCost) {
  School school(20);
  auto worths = kWorth;
  for (const auto& [item, worth] :
       {std::pair(7061, 96000.), {7017, 12000.}, {7018, 12000.}, {7024, 12000.}, {2021, 3200.}, {3105, 87000.}})
    worths[item] = worth;
  for (const StdGlobalShop& row : GetMetaDataMap<StdGlobalShop>()) {
    const std::string pool = Format("boxes{0}", row.GetProtoID());
    // The main prize ends a pool of n boxes after (n + 1) / 2 of them on average, so its share of
    // the opened boxes is 2 / (n + 1). With 99 boxes that is one in 50, or 0.02.
    const double boxes = double(school.world.lobby.Part<Draws>().PoolSize(pool)), great = 2 / (boxes + 1);
    double worth = 0;
    for (const Chance& one : school.world.lobby.Part<Draws>().OddsOf(school.player, pool)) {
      // Other prizes share what the main prize leaves. Their share of the whole pool is first
      // converted to a share of the boxes without the main prize. In a pool of 99, a prize with
      // one box has 1/98 of those, times 0.98, which is 0.01.
      const double share = one.item.id == row.vehicle_id ? great : one.share * boxes / (boxes - 1) * (1 - great);
      worth += share * double(one.item.count) * worths.at(one.item.id);
    }
    // The price is given for lottery_times3 boxes in gold, so the value of one box is scaled up to
    // match.
    const double back = worth * row.lottery_times3 / (row.lottery_money_count3 * kWorth.at(kGold));
    EXPECT_GT(back, 0.8) << pool;
    EXPECT_LT(back, 0.92) << pool;
  }
}

// The best strategy at the capsule machine: the value of a round's prizes, minus that of its tickets.
TEST(LotteryFeature, TheBestPlayAtTheCapsuleMachineDoesNotPay) {
  School school(20);
  auto worths = kWorth;
  for (const auto& [item, worth] :
       {std::pair(2018, 115.), {7061, 96000.}, {7062, 96000.}, {7131, 12000.}, {3105, 87000.}})
    worths[item] = worth;
  constexpr double kTicket = 12 * 320;  // silver
  // Works backwards from the top level. Each entry of best holds the value of a round from that
  // level on under the best decisions, so lower levels can be computed from the higher ones. The
  // result is the value at level 0, with the tickets already paid for.
  const auto gain = [&](int machine, double ticket) {
    std::array<double, CapsuleRules::kTopLevel + 1> best{};
    const auto award = [&](int level) {
      const auto* row = CapsuleRules::AwardAt(machine, level);
      double all = 0, dearest = 0;
      // The player gets every bonus but just one of the choices, so the best play takes the
      // dearest.
      for (const ItemCount& one : CapsuleRules::BonusesOf(*row)) all += worths.at(one.id) * double(one.count);
      for (const ItemCount& one : CapsuleRules::ChoicesOf(*row))
        dearest = std::max(dearest, worths.at(one.id) * double(one.count));
      return all + dearest;
    };
    // Nothing comes after the top level, so its value is its award. It must be set before the
    // loop, which reads it.
    best.back() = award(CapsuleRules::kTopLevel);
    for (int level = CapsuleRules::kTopLevel - 1; level >= 0; --level) {
      const auto* price = CapsuleRules::PriceAt(machine, level);
      double goesOn = 0, other = 0;
      for (const Chance& one : school.world.lobby.Part<Draws>().OddsOf(school.player, Format("capsules{0}", level)))
        if (one.row < 4)
          goesOn += one.share * best[std::min<std::size_t>(level + one.row, CapsuleRules::kTopLevel)];
        else
          other = one.share;
      // Playing on without protection: a failure ends the round with the award of level 1, or with
      // nothing at level 0.
      best[level] = goesOn - price->CurrencyNum * ticket + (level ? other * award(1) : 0);
      if (level)
        best[level] =
            std::max({best[level], award(level), goesOn - price->ProtectCurrencyNum * ticket + other * award(level)});
    }
    return best.front();
  };
  for (const int machine : {1, 2}) {
    // A ticket is worth 3840 silver. Valued at 97% of that, the best play must lose, and at 80% it
    // must gain, which keeps the machine's break-even point between the two.
    EXPECT_LT(gain(machine, 0.97 * kTicket), 0) << machine;
    EXPECT_GT(gain(machine, 0.8 * kTicket), 0) << machine;
  }
}

// The blueprint panel shows the guaranteed items from other tables than the draw uses.
TEST(LotteryFeature, TheBlueprintPanelShowsTheRealGuarantees) {
  School school(20);
  for (const auto& [other, offer, times] : {std::tuple(87, "53", 1), {88, "54", 10}}) {
    // Another table holds the id of the drop that the panel shows; the odds below come from the
    // draw itself, so a change to either one alone fails here.
    const auto& drop = *GetMetaData<StdDrop>(GetMetaData<StdOther>(other)->type_int);
    std::int64_t certain = 0;
    // Sums what comes for certain in a draw. Offer 54 is ten draws, so its guaranteed items count
    // ten times.
    for (const Chance& one : school.world.lobby.Part<Draws>().OddsOf(school.player, offer))
      if (one.part == "always") certain += one.item.count * times;
    EXPECT_EQ(drop.count1, certain);
  }
}

}  // namespace lottery_feature_test
