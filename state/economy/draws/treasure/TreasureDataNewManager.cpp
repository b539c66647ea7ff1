/*
 * Keeps the treasure hunts from the server and joins each with the table rows of its ActivityID to
 * get prizes, offers, goods and reward boxes. Shown selects hunts by their display time, and
 * GetTreasureData picks one of these. Both return pointers into TreasureDataList, which must not
 * be kept when that list is replaced. Update and BuyUpdate change hunts in place.
 */
#include "state/economy/draws/treasure/TreasureDataNewManager.h"

#include "rules/economy/Prices.h"
#include "state/economy/RewardBox.h"
#include "tables/helpers.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using Hunt = TreasureDataNewManager::Hunt;

namespace {

std::int64_t Now() { return GlobalDatas::Datas().CurServerTime(); }

// Goes through the whole table on each call. Sorting by id makes the result independent of the
// table's own order.
template <class Row> std::vector<const Row*> RowsOf(const Hunt& hunt) {
  std::vector<const Row*> rows;
  for (const Row& row : GetMetaDataMap<Row>())
    if (std::uint32_t(row.ActivityID) == hunt.activityID) rows.push_back(&row);
  std::ranges::sort(rows, {}, &Row::id);
  return rows;
}

}  // namespace

std::vector<const Hunt*> TreasureDataNewManager::Shown() const {
  std::vector<const Hunt*> shown;
  for (const Hunt& one : TreasureDataList)
    if (one.show_begin_time <= Now() && Now() <= one.show_end_time) shown.push_back(&one);
  return shown;
}
const Hunt* TreasureDataNewManager::GetTreasureData() const {
  const auto shown = Shown();
  const auto hunt = std::ranges::find(shown, chosen, &Hunt::activityID);
  // `chosen` counts only while its hunt is shown. Otherwise the first shown hunt takes its place;
  // null means that none is shown.
  return hunt != shown.end() ? *hunt : shown.empty() ? nullptr : shown.front();
}

// Replaces the hunt as a whole; one that isn't in the list is not added.
void TreasureDataNewManager::Update(const Hunt& now) {
  for (Hunt& hunt : TreasureDataList)
    if (hunt.activityID == now.activityID) hunt = now;
}

void TreasureDataNewManager::BuyUpdate(const PROTO_SNATCH_TREASURE::TSM_SNATCH_TREASUR_BUY_UPDATE& bought) {
  if (!bought.buy_data) return;
  for (Hunt& hunt : TreasureDataList) {
    if (hunt.activityID != bought.activityID) continue;
    hunt.money = bought.money;
    // The message has the total bought of this good, so it replaces the old entry instead of being
    // added to it. LeftOf subtracts that total from the limit.
    const auto same = std::ranges::find(hunt.buy_list, bought.buy_data->stdID, &PROTO_SNATCH_TREASURE::TBuyData::stdID);
    if (same == hunt.buy_list.end())
      hunt.buy_list.push_back(*bought.buy_data);
    else
      *same = *bought.buy_data;
  }
}

// Checks all shown hunts, not just the chosen one.
bool TreasureDataNewManager::IsShowRed() {
  return std::ranges::any_of(Ins().Shown(), [](const Hunt* hunt) { return HasReward(*hunt); });
}
std::int64_t TreasureDataNewManager::ShowEndTime() {
  const Hunt* hunt = Ins().GetTreasureData();
  if (!hunt) return 0;
  // Gives the next moment at which the hunt changes. With a start at 100, an end at 200 and a
  // display end at 300, it returns 100 at 99, 200 at 199 and 300 from 200 on.
  return Now() < hunt->begin_time ? hunt->begin_time : IsOpen(*hunt) ? hunt->end_time : hunt->show_end_time;
}

bool TreasureDataNewManager::HasReward(const Hunt& hunt) { return RewardBox::Waits(BoxesOf(hunt), hunt.reward_score); }
bool TreasureDataNewManager::IsOpen(const Hunt& hunt) { return hunt.begin_time <= Now() && Now() < hunt.end_time; }
// Exchange goes on after the hunt itself has ended, up to and including show_end_time, whereas
// IsOpen already fails at end_time.
bool TreasureDataNewManager::CanExchange(const Hunt& hunt) {
  return hunt.begin_time <= Now() && Now() <= hunt.show_end_time;
}

std::uint32_t TreasureDataNewManager::MoneyOf(const Hunt& hunt) {
  constexpr std::uint32_t kVoucher = 2300;
  const auto* row = GetMetaData<StdSnatchTreasureActivity>(hunt.activityID);
  // A missing row and a currency of 0 both lead to the default item.
  return row && row->CurrencyItemId ? std::uint32_t(row->CurrencyItemId) : kVoucher;
}
std::uint32_t TreasureDataNewManager::LeftOf(const Hunt& hunt, const StdSnatchTreasureConvert& good) {
  // No restriction in the table means no limit per player, so only the largest order applies.
  if (!good.Buyingrestrictions) return kLargestOrder;
  const auto bought = std::ranges::find(hunt.buy_list, std::uint32_t(good.id), &PROTO_SNATCH_TREASURE::TBuyData::stdID);
  const auto limit = std::uint32_t(good.Buyingrestrictions);
  // The minimum keeps the unsigned subtraction from wrapping: with a limit of 5, 2 bought leave 3,
  // and 7 bought leave 0.
  return limit - std::min(limit, bought == hunt.buy_list.end() ? 0 : bought->buyCount);
}

std::vector<const StdSnatchTreasure*> TreasureDataNewManager::PrizesOf(const Hunt& hunt) {
  return RowsOf<StdSnatchTreasure>(hunt);
}
std::vector<const StdSnatchTreasurecurrency*> TreasureDataNewManager::OffersOf(const Hunt& hunt) {
  return RowsOf<StdSnatchTreasurecurrency>(hunt);
}
std::vector<const StdSnatchTreasureConvert*> TreasureDataNewManager::GoodsOf(const Hunt& hunt) {
  return RowsOf<StdSnatchTreasureConvert>(hunt);
}

std::vector<RewardBox> TreasureDataNewManager::BoxesOf(const Hunt& hunt) {
  std::vector<RewardBox> boxes;
  for (const auto* row : RowsOf<StdSnatchTreasureRewards>(hunt)) {
    RewardBox& box = boxes.emplace_back();
    box.id = std::uint32_t(row->id);
    box.needs = row->BuyCount;
    box.rewards = ReadPairs(*row, "item{}", "number{}", PairRule::SkipEmptyPairs);
    // Claimed rewards are listed by row id here, not by the progress they need as in
    // LotteryServerData.
    box.claimed = std::ranges::count(hunt.rewards_list, box.id) > 0;
    box.name = row->BoxName.empty() ? "" : L(row->BoxName);
    // Empty columns leave the default sprites of RewardBox in place.
    if (!row->BoxIcon.empty()) box.icon = row->BoxIcon;
    if (!row->BoxBg.empty()) box.ground = row->BoxBg;
    if (!row->BoxBgReceive.empty()) box.openGround = row->BoxBgReceive;
  }
  // Boxes with equal needs stay in the order of their ids, which RowsOf has set up.
  std::ranges::stable_sort(boxes, {}, &RewardBox::needs);
  return boxes;
}

// One entry for each prize, in the order of the animation.
std::shared_ptr<ObtainItemData> TreasureDataNewManager::Obtained(
    const PROTO_SNATCH_TREASURE::TSM_SNATCH_TREASUR_RESULT& result) {
  const auto come = ObtainItemData::CreatObtainItemData();
  for (const auto& one : result.item_list) {
    // An empty `got` means that the prize itself is shown; otherwise the entries of `got` stand in
    // for it.
    if (one.got.empty()) come->AddRepeat(ItemData::CreatItemData(one.stdID, one.count));
    for (const auto& got : one.got) come->AddRepeat(ItemData::Received(got, got.stdID, got.count));
  }
  return come;
}
