/*
 * Gathers received items into lists for a screen to show, joining equal items into one entry. What
 * the server sends goes through ObtainBatch: Begin starts a new list, Add fills it, and End closes
 * it and tells the caller whether there is something to show. Items that come outside this bracket
 * are ignored. Lists that come too early wait in ObtainedEarlier, oldest first.
 */
#include "state/garage/items/ObtainItemData.h"

#include "core/stage/Practice.h"
#include "core/stage/StageSubsystem.h"
#include "state/lobby/LobbyState.h"

#include <algorithm>
#include <tuple>

// ---- ObtainItemData: the items on one screen

std::shared_ptr<ObtainItemData> ObtainItemData::CreatObtainItemData(std::span<const std::shared_ptr<ItemData>> items) {
  const auto data = std::make_shared<ObtainItemData>();
  for (const auto& item : items) data->Add(item);
  return data;
}

// Other objects, such as the storage, may share the existing entry, so a copy with the larger count replaces it.
void ObtainItemData::Add(const std::shared_ptr<ItemData>& item) {
  if (!item) return;
  // Items are equal only if their table row, source type and source ID all match, so the same item
  // from two sources gives two entries.
  const auto kind = [](const ItemData& one) { return std::tuple(one.ItemStdID(), one.mSourceType, one.mSourceID); };
  const auto same = std::ranges::find_if(ItemList, [&](const auto& one) { return kind(*one) == kind(*item); });
  if (same == ItemList.end() || std::int64_t(item->mItem.Num) >= item->mItemData->stack_limit) return AddRepeat(item);
  *same = std::make_shared<ItemData>(**same);
  (*same)->mItem.Num += item->mItem.Num;
}
void ObtainItemData::AddRepeat(std::shared_ptr<ItemData> item) {
  if (item) ItemList.push_back(std::move(item));
}

void ObtainItemData::Sort() {
  // Rarity decides and quality breaks ties: (3, 1) comes before (2, 9). Items that are equal in
  // both keep the order in which they were added.
  std::ranges::stable_sort(ItemList, std::greater(), [](const std::shared_ptr<ItemData>& item) {
    return std::tuple(item->mItemData->item_rarity, item->mItemData->item_quality);
  });
}
void ObtainItemData::RankSort() {
  std::ranges::stable_sort(ItemList, {},
                           [](const std::shared_ptr<ItemData>& item) { return item->mItemData->displayorder; });
}

// ---- ObtainBatch: items that the server is sending

void ObtainBatch::Begin() {
  IsObtainBegin = true;
  Obtain = ObtainItemData::CreatObtainItemData();
}

void ObtainBatch::Add(const std::shared_ptr<ItemData>& item) {
  if (IsObtainBegin && Obtain) Obtain->Add(item);
}

bool ObtainBatch::End(std::uint32_t showType) {
  IsObtainBegin = false;
  // In these cases ShowType keeps the value of the batch before.
  if (!Obtain || Obtain->ItemList.empty() || !IsShowObtainItem) return false;
  ShowType = showType;
  return true;
}

// ---- ObtainedEarlier: items that are shown later

bool ObtainedEarlier::IsTooEarly() {
  return DepotStageEvent::State::Ins().mIsFirstLoginFlag || StageSubsystem::CurStateType() == StageType_Arena ||
         IsPractising();
}

bool ObtainedEarlier::ShowNext() {
  if (mItems.empty()) return false;
  ObtainEvents::Ins().show(std::move(mItems.front()));
  mItems.pop_front();
  return true;
}
