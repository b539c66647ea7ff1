// The treasure hunt, an event: draws for gold, boxes that open after a number of draws, and vouchers, with which
// players buy goods until two days after the last draw.
#include "base/Format.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Draws.h"
#include "localserver/economy/Shops.h"
#include "localserver/economy/Winnings.h"
#include "protocol/PROTO_SNATCH_TREASURE.h"
#include "rules/economy/Prices.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/rows_lottery.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_SNATCH_TREASURE;

namespace {

// Names the event and the log of winnings, and begins the names of the draws.
constexpr char kTreasure[] = "treasure";

// A run whose param is 3 draws from "treasure.3".
std::string DrawOf(const Run& run) { return Format("{0}.{1}", kTreasure, run.param); }

// ---- counters of a player in a run

Counter Score(const Player& player, const Run& run) { return player.Tally("treasure.score", run.begin); }
// Has one bit for each box.
Counter Claimed(const Player& player, const Run& run) { return player.Tally("treasure.claimed", run.begin); }
// Kept under the beginning of the run, so a later run of the same hunt counts from 0 again.
Counter Bought(const Player& player, const Run& run, const StdSnatchTreasureConvert& row) {
  return player.Tally(Format("treasure.bought.{0}", row.id), run.begin);
}

// Sorting by id fixes each row's position, which has meaning elsewhere: it picks a box's bit in
// Claimed and tells the single draw from the ten. A row added with a lower id during a run would
// shift both.
template <class Row> std::vector<const Row*> RowsOf(const Run& run) {
  std::vector<const Row*> rows;
  for (const Row& row : GetMetaDataMap<Row>())
    if (row.ActivityID == run.param) rows.push_back(&row);
  std::ranges::sort(rows, {}, &Row::id);
  return rows;
}

// If Claimed is 5, boxes 0 and 2 are claimed and box 1 isn't.
bool IsClaimed(const Player& player, const Run& run, std::size_t box) {
  return (Claimed(player, run) >> std::int64_t(box) & 1) != 0;
}

std::uint32_t VoucherOf(const Run& run) {
  const auto* row = GetMetaData<StdSnatchTreasureActivity>(run.param);
  return row ? std::uint32_t(row->CurrencyItemId) : 0;
}

// Lists only the boxes already claimed and the goods bought at least once.
TSnatchTreasure Describe(const Player& player, const Run& run) {
  TSnatchTreasure message{.activityID = std::uint32_t(run.param),
                          .money = std::uint32_t(player.Count(VoucherOf(run))),
                          .begin_time = std::uint32_t(run.begin),
                          .end_time = std::uint32_t(run.end),
                          .show_begin_time = std::uint32_t(run.shown),
                          .show_end_time = std::uint32_t(run.showEnd),
                          .reward_score = std::uint32_t(Score(player, run))};
  const auto boxes = RowsOf<StdSnatchTreasureRewards>(run);
  for (std::size_t i = 0; i < boxes.size(); ++i)
    if (IsClaimed(player, run, i)) message.rewards_list.push_back(std::uint32_t(boxes[i]->id));
  for (const auto* good : RowsOf<StdSnatchTreasureConvert>(run))
    if (const std::int64_t count = Bought(player, run, *good))
      message.buy_list.push_back({.stdID = std::uint32_t(good->id), .buyCount = std::uint32_t(count)});
  return message;
}

// Sends the message even without a run, with its data left empty.
void SendHunt(const Player& player) {
  TSM_SNATCH_TREASUR message;
  if (const auto run = player.lobby.Part<Activities>().Now(player, kTreasure))
    message.data.push_back(Describe(player, *run));
  player.Send(std::move(message));
}
void SendChange(const Player& player, const Run& run) {
  TSM_SNATCH_TREASUR_UPDATE message;
  message.data.Make() = Describe(player, run);
  player.Send(std::move(message));
}

// The current run. Refuses requests that name any other one.
Run Need(const Player& player, std::int64_t hunt, std::int64_t begin) {
  // The beginning must match too, so a request from an earlier run of the same hunt is refused, as
  // is one for a run that is shown but hasn't begun. The end isn't tested here: buying and
  // claiming go on for as long as Now returns the run, and DrawTreasure checks IsOn itself.
  const auto run = player.lobby.Part<Activities>().Now(player, kTreasure);
  if (!run || run->param != hunt || run->begin != begin || run->begin > Clock::UnixTime())
    throw Refused(eRoom_NotForSale);
  return *run;
}

// ---- requests

// Of the hunt's offers the first is for a single draw, the second for ten.
int DrawsFor(const Run& run, const StdSnatchTreasurecurrency& offer) {
  const auto offers = RowsOf<StdSnatchTreasurecurrency>(run);
  // Compares addresses, so the offer must be the table's own row and not a copy.
  const auto place = std::ranges::find(offers, &offer) - offers.begin();
  // Any further offer gives 0, which DrawTreasure refuses.
  return place == 0 ? 1 : place == 1 ? 10 : 0;
}

// What comes with the prizes: vouchers, with which players buy goods.
ItemCount GiftOf(const StdSnatchTreasurecurrency& offer) { return {offer.Purchaseprops, offer.Purchasequantity}; }

// Adds the gift to the odds of a hunt's draw and leaves other draws alone. It takes the offer with
// the lowest id, the same one that DrawsFor treats as the single draw. This only describes the
// gift; DrawTreasure hands it out.
void AddGift(const Player&, std::string_view draw, std::vector<Chance>& odds) {
  const StdSnatchTreasurecurrency* single = nullptr;
  for (const StdSnatchTreasurecurrency& row : GetMetaDataMap<StdSnatchTreasurecurrency>())
    if (draw == DrawOf({.param = row.ActivityID}) && (!single || row.id < single->id)) single = &row;
  if (single && single->Purchaseprops)
    odds.push_back({.item = GiftOf(*single), .part = "always", .share = 1, .average = 1});
}

void DrawTreasure(Player& player, const TCM_SNATCH_TREASURE_LOTTERY& request) {
  const Run run = Need(player, request.activityID, request.begin_time);
  // Despite its name, the count in the request is the id of an offer. The offer must belong to
  // this run, or another hunt's price could be used.
  const auto* offer = GetMetaData<StdSnatchTreasurecurrency>(request.count);
  const int draws = offer && offer->ActivityID == run.param ? DrawsFor(run, *offer) : 0;
  if (!run.IsOn() || !draws) throw Refused(eRoom_NotForSale);
  player.Pay({MoneyItem(std::uint32_t(offer->type)), offer->number});
  const std::vector<Won> won = player.lobby.Part<Draws>().Take(player, DrawOf(run), draws, run.begin);
  TSM_SNATCH_TREASUR_RESULT result;
  GotItems all;
  for (const Won& one : won) {
    const GotItems got = player.Give(one.item, {.show = PROTO_ITEMPACK::emItemShowType_None});
    all.insert(all.end(), got.begin(), got.end());
    // Certain prizes are given and shown among all items, but they stay out of the winnings and of
    // the list of drawn prizes.
    if (one.Certain()) continue;
    player.lobby.Part<Winnings>().Note(player, kTreasure, got, {.run = run.begin});
    // The light on the screen stops at the drawn prize, even if the player gets a replacement for it.
    result.item_list.push_back({.stdID = std::uint32_t(one.item.id),
                                .count = std::uint32_t(one.item.count),
                                .got = AnyReplaced(got) ? ListOf<TGotItem>(got) : std::vector<TGotItem>()});
  }
  // Comes once for each purchase, in the quantity of the chosen offer, and not once for each draw.
  const GotItems gift = player.Give(GiftOf(*offer), {.show = PROTO_ITEMPACK::emItemShowType_None});
  all.insert(all.end(), gift.begin(), gift.end());
  // Ten draws count as 10 towards the boxes. This precedes SendChange, which sends the new score.
  Score(player, run) += draws;
  SendChange(player, run);
  if (request.show)
    player.Show(all);
  else
    player.Answer(std::move(result));
}

void BuyGood(Player& player, const TCM_SNATCH_TREASURE_BUY& request) {
  const Run run = Need(player, request.activityID, request.begin_time);
  const auto* good = GetMetaData<StdSnatchTreasureConvert>(request.stdID);
  if (!good || good->ActivityID != run.param) throw Refused(eRoom_NotForSale);
  Counter bought = Bought(player, run, *good);
  // A limit of 0 means none. With a limit of 5 and 3 bought, an order of 3 would make 6 and is
  // refused. The size of the order is tested first, which also keeps the products below small.
  if (request.count < 1 || request.count > kLargestOrder ||
      (good->Buyingrestrictions && bought + request.count > good->Buyingrestrictions))
    throw Refused(eRoom_TooMuch);
  Shops::NeedNew(player, {{good->item, good->number}}, request.count);
  // Widened before multiplying, so that a large order can't overflow the type of the column.
  player.Pay({VoucherOf(run), std::int64_t(good->tokennumber) * request.count});
  player.Give({good->item, std::int64_t(good->number) * request.count});
  bought += request.count;
  // Reads the vouchers after Pay, so the game gets the balance that is left.
  TSM_SNATCH_TREASUR_BUY_UPDATE message{.money = std::uint32_t(player.Count(VoucherOf(run))),
                                        .activityID = std::uint32_t(run.param)};
  message.buy_data.Make() = {.stdID = std::uint32_t(good->id), .buyCount = std::uint32_t(bought)};
  player.Send(std::move(message));
}

// Reads the numbered pairs of columns for item and quantity, and skips the pairs left empty.
Items ContentsOf(const StdSnatchTreasureRewards& box) {
  return ReadPairs(box, "item{}", "number{}", PairRule::SkipEmptyPairs);
}

void ClaimBox(Player& player, const TCM_SNATCH_TREASURE_REWARD& request) {
  const Run run = Need(player, request.activityID, request.begin_time);
  const auto boxes = RowsOf<StdSnatchTreasureRewards>(run);
  const auto box = std::ranges::find(boxes, request.reward_id, [](const auto* one) { return std::uint32_t(one->id); });
  const auto place = std::size_t(box - boxes.begin());
  // The order matters: the test for the end comes first, so a reward that isn't found is never
  // dereferenced.
  if (box == boxes.end() || Score(player, run) < (*box)->BuyCount || IsClaimed(player, run, place))
    throw Refused(eRoom_NotForSale);
  player.Give(ContentsOf(**box));
  // Adding sets the bit only because IsClaimed has just shown it clear: box 3 adds 8. Adding it a
  // second time would carry into the next box's bit.
  Claimed(player, run) += std::int64_t{1} << std::int64_t(place);
  SendChange(player, run);
}

// Collects the contents of boxes that the score has reached but the player hasn't claimed, by the
// same conditions as ClaimBox. It marks nothing as claimed, and an item found in two boxes appears
// twice.
Items Unclaimed(const Player& player, const Run& run) {
  Items items;
  const auto boxes = RowsOf<StdSnatchTreasureRewards>(run);
  for (std::size_t i = 0; i < boxes.size(); ++i)
    if (Score(player, run) >= boxes[i]->BuyCount && !IsClaimed(player, run, i))
      for (const ItemCount& one : ContentsOf(*boxes[i])) items.push_back(one);
  return items;
}

// A row that the table doesn't have gives an empty list.
Items TreasureAt(std::int64_t row) {
  const auto* treasure = GetMetaData<StdSnatchTreasure>(row);
  return treasure ? Items{{treasure->item, treasure->number}} : Items();
}

}  // namespace

void TreasureFeature(Lobby& lobby) {
  // The count towards the sure prize once ended with the hunt.
  lobby.Tables("treasure hunt", {"UPDATE tally SET period = 0 WHERE name GLOB 'draw.treasure.*.cell'"});
  Activities& events = lobby.Part<Activities>();
  events.On(kTreasure, {.unclaimed = Unclaimed});
  events.OnSend(SendHunt);
  lobby.Part<Draws>().SetRowItems("cell", &TreasureAt);
  lobby.Part<Draws>().AddOdds(&AddGift);
  lobby.On(DrawTreasure);
  lobby.On(BuyGood);
  lobby.On(ClaimBox);
}
