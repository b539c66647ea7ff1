/*
 * Keeps the player's bag as one list of stacks and answers questions about it: how many of an item
 * there are, which items a screen lists, and whether a price can be paid. Stacks are changed by
 * their ItemID, while counts add up stacks by the row's ID. Currencies mostly have balances
 * outside the bag, so the counting functions first decide where a number comes from and fall back
 * to the bag. CanPay rests on Has, and Has on HowMany.
 */
#include "state/garage/items/ItemManager.h"

#include "core/state/GlobalDatas.h"
#include "core/state/RunDatas.h"
#include "rules/economy/ItemKind.h"
#include "state/crew/command_room/CommandRoomManager.h"
#include "state/economy/vip/VipDatas.h"
#include "state/lobby/GuideDatas.h"
#include "tables/rows_shop.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <tuple>
#include <utility>

namespace ItemManager {
namespace {

using namespace PROTO_ITEMPACK;

// The lists made from the bag share its ItemData objects, so a later change to a stack's count
// also shows in a list that a screen still holds.
struct Bag : RunDatas<Bag> {
  Items items;
};
Items& InBag() { return Bag::Ins().items; }

// Gives end() for an unknown ID, which callers must check before they use the result.
Items::iterator FindStack(std::uint32_t id) { return std::ranges::find(InBag(), id, &ItemData::ItemID); }

// Tests a range of enum values, so a currency inserted between Gold and VipExp becomes common too.
// Each caller names the further currencies that it accepts.
bool IsCommonOr(std::int32_t currency, std::initializer_list<CurrencyType> others) {
  const bool common =
      (currency >= CurrencyType_Gold && currency <= CurrencyType_VipExp) || currency == CurrencyType_BluePrint;
  return common || std::ranges::count(others, currency);
}

// Filters the bag by row and sorts the matches; the bag itself keeps its order.
template <class Wanted> Items List(Wanted&& wanted) {
  Items list;
  std::ranges::copy_if(InBag(), std::back_inserter(list), [&](const auto& item) { return wanted(*item->mItemData); });
  // Negated keys put high values first: with equal sort, quality 3 comes before quality 2, as -3 <
  // -2. Widening before the negation keeps 32-bit values from overflowing. ItemID comes last, so
  // that several stacks of one item have a fixed order.
  std::ranges::sort(list, {}, [](const std::shared_ptr<ItemData>& item) {
    const StdItem& row = *item->mItemData;
    return std::tuple(-std::int64_t(row.sort), -std::int64_t(row.item_quality), row.id, item->ItemID());
  });
  return list;
}

}  // namespace

// ---- the bag

const Items& ItemInfoList() { return InBag(); }
void ClearItem() { InBag().clear(); }

// Appends to what is already there, so ClearItem must run before a new bag arrives. Records
// without an item row are left out.
void AddItem(std::span<const stItem> ItemList) {
  for (const stItem& record : ItemList)
    if (auto item = ItemData::CreatItemData(record)) InBag().push_back(std::move(item));
}
void AddItem(const stItem& Data) {
  // Matches the stack's ID and not the item's row, so a second stack of the same item stays
  // separate.
  if (const auto stack = FindStack(Data.ItemID); stack != InBag().end())
    (*stack)->mItem.Num += Data.Num;
  else
    AddItem({&Data, 1});
}
void DelItem(std::uint32_t ItemID) {
  if (const auto stack = FindStack(ItemID); stack != InBag().end()) InBag().erase(stack);
}
std::uint32_t UpdateItem(const stItem& Data) {
  const auto stack = FindStack(Data.ItemID);
  if (stack == InBag().end()) return 0;
  const std::uint32_t before = std::exchange((*stack)->mItem.Num, Data.Num);
  (*stack)->mItem.DueTime = Data.DueTime;
  // The minimum keeps the unsigned subtraction from wrapping. From 5 to 8 gives 8 - 5 = 3; from 8
  // to 5 gives 5 - 5 = 0.
  return Data.Num - std::min(before, Data.Num);
}

// ---- counts

std::uint32_t HowMany(std::uint32_t stdItemID) {
  const StdItem* row = GetMetaData<StdItem>(stdItemID);
  // A currency without a known balance isn't 0 at once, but falls through to the count below.
  if (TurnsInto(row, ItemType_Currency))
    if (const auto balance = BalanceOf(row->item_to_param2)) return *balance;
  return GetItemCount(stdItemID);
}
std::uint32_t GetItemCount(std::uint32_t stdItemID) {
  const StdItem* row = GetMetaData<StdItem>(stdItemID);
  // Command-room equipment is counted by the ID in item_to_param2, not by the item's own ID.
  if (row && row->CommandRoomType) return CommandRoomManager::Ins().GetHavaEquipCount(row->item_to_param2);
  if (TurnsInto(row, ItemType_Currency) &&
      IsCommonOr(row->item_to_param2, {CurrencyType_Paint, CurrencyType_CommandRoom, CurrencyType_BlackGold}))
    return BalanceOf(row->item_to_param2).value_or(0);
  return GetItemCountOnly(stdItemID);
}
std::uint32_t GetItemCountOnly(std::uint32_t stdItemID) {
  std::uint32_t count = 0;
  for (const auto& item : InBag())
    if (item->ItemStdID() == stdItemID) count += item->mItem.Num;
  return count;
}
std::uint32_t GetItemCountDisMoney(std::uint32_t stdItemID) {
  return IsMoneyType(stdItemID) ? GetItemCount(stdItemID) : GetItemCountOnly(stdItemID);
}

stItem GetItem(std::uint32_t stdItemID) {
  const auto same = [stdItemID](const auto& item) { return item->ItemStdID() == stdItemID; };
  stItem all;
  all.ItemStdID = stdItemID;
  for (auto item = std::ranges::find_if(InBag(), same); item != InBag().end() && same(*item); ++item)
    all.Num += (*item)->mItem.Num;
  return all;
}

bool IsMoneyType(std::uint32_t stdItemID) {
  return std::ranges::any_of(GetMetaDataMap<StdMoney>(),
                             [=](const StdMoney& row) { return std::uint32_t(row.itemid) == stdItemID; });
}
std::optional<std::uint32_t> BalanceOf(std::int32_t currency) {
  // VIP experience is kept by VipDatas, so it has to be answered before the general balances are
  // asked.
  if (currency == CurrencyType_VipExp) return VipDatas::Ins().GetVipExp();
  const std::uint32_t* balance = GlobalDatas::Datas().Balance(currency);
  return balance ? std::optional(*balance) : std::nullopt;
}
std::uint32_t GetMoneyCounnt(std::int32_t MoneType) {
  constexpr std::uint32_t kPlenty = 99999999;
  const bool known = IsCommonOr(
      MoneType, {CurrencyType_Gashapon, CurrencyType_BluePrint, CurrencyType_ArmyBattle, CurrencyType_CommandRoom});
  // A listed currency whose balance is missing counts as 0; only one outside the list gets
  // kPlenty.
  return known ? BalanceOf(MoneType).value_or(0) : kPlenty;
}

// ---- lists

Items GetItemList(ItemType Type, ItemStuffType State) {
  return List([=](const StdItem& row) {
    if (Type == ItemType::ItemType_Item) return row.item_type > Num(EStdItemType::Material);
    if (Type != ItemType::ItemType_Stuff) return true;
    // For a single group the material_type alone decides; the item's type is checked only for
    // StuffType_All.
    return State == ItemStuffType::StuffType_All ? IsOfType(&row, EStdItemType::Material)
                                                 : row.material_type == int(State);
  });
}
Items GetItemList(ItemType Type, int State, std::span<const std::int32_t> materialTypes) {
  return List([=](const StdItem& row) {
    if (Type == ItemType::ItemType_Item) return row.item_type > Num(EStdItemType::Material);
    if (Type != ItemType::ItemType_Stuff) return true;
    const bool listed = std::ranges::count(materialTypes, row.material_type) > 0;
    // With the types {1, 2}, kOtherStuff accepts a material of type 3 and rejects type 1; a State
    // other than the two constants does the reverse. kAllStuff ignores the types.
    return IsOfType(&row, EStdItemType::Material) && (State == kAllStuff || listed == (State != kOtherStuff));
  });
}

// ---- costs

ExPendItemData GetExPendsByExpendId(std::int64_t expendid, int expendmoneyration, int expendstuffration) {
  const auto price = PriceOf(expendid, expendmoneyration, expendstuffration);
  // A price is taken as proof that the row exists, so the row is read below without a check.
  if (!price) return {};
  const StdExpend* row = GetMetaData<StdExpend>(expendid);
  ExPendItemData cost{.CurrencyT = row->moneytype};
  const std::int64_t money = row->moneytype ? MoneyItem(std::uint32_t(row->moneytype)) : 0;
  for (const auto& [id, count] : *price) {
    if (id == money)
      cost.CurrencyNum = std::int32_t(count);
    else if (auto item = ItemData::CreatItemData(std::uint32_t(id), std::uint32_t(count)))
      cost.ExPendItemList.push_back(std::move(item));
  }
  // Stable, so items of equal quality stay in the order of the price.
  std::ranges::stable_sort(cost.ExPendItemList, std::greater(),
                           [](const auto& item) { return item->mItemData->item_quality; });
  return cost;
}

// The currencies in kUncounted pass whatever the count is, so true doesn't prove that the player
// has enough of them.
bool Has(const ItemCount& one) {
  constexpr CurrencyType kUncounted[] = {CurrencyType_ArmyHonour, CurrencyType_Electronic, CurrencyType_RuneFragment};
  return HowMany(std::uint32_t(one.id)) >= one.count ||
         std::ranges::any_of(kUncounted, [&one](CurrencyType money) { return MoneyItem(money) == one.id; });
}
// An empty price can be paid, as there is nothing to check; nullopt can't.
bool CanPay(const std::optional<::Items>& price) { return price && std::ranges::all_of(*price, &Has); }

::Items GetExPendsByExpendIdEx(std::int64_t expendid, int expendstuffration) {
  return PriceOf(expendid, 0, expendstuffration).value_or(::Items());
}

// No dot appears before the player has finished the guide, whatever the bag contains.
bool IsShowStorageRedPoint() {
  return GuideDatas::IsFinished() && std::ranges::any_of(InBag(), [](const auto& item) {
           return IsOfType(item->mItemData, EStdItemType::TreasureBox) && item->mItemData->redpoint_ctrl;
         });
}

}  // namespace ItemManager
