/*
 * Gathers received items into one list to show, together with what some of them replaced. A batch
 * runs from Begin through Add to End, which closes it and tells whether a screen should open.
 * Equal items are merged on the way in, and sorting is a separate step for the caller.
 */
#include "widgets/obtain/ObtainItemData.h"

#include "protocol/PROTO_ITEMPACK.h"
#include "tables/rows_commander.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <tuple>

std::string ObtainItemProtSourceData::SourceName() const {
  const auto* vehicle =
      mSourceType == PROTO_ITEMPACK::SourceType_Vehicle ? GetMetaData<StdVehicle>(mSourceID) : nullptr;
  const auto* commander =
      mSourceType == PROTO_ITEMPACK::SourceType_Commander ? GetMetaData<StdCommander>(mSourceID) : nullptr;
  return vehicle ? L(vehicle->name) : commander ? L(commander->commander_name) : "";
}

// ---- what is shown

std::shared_ptr<ObtainItemData> ObtainItemData::CreatObtainItemData(std::span<const std::shared_ptr<ItemData>> items) {
  const auto data = std::make_shared<ObtainItemData>();
  for (const auto& item : items) data->Add(item);
  return data;
}

// The entry may belong to somebody else, such as the bag, so a larger one takes its place.
void ObtainItemData::Add(const std::shared_ptr<ItemData>& item) {
  if (!item) return;
  const auto same = std::ranges::find(ItemList, item->ItemStdID(), &ItemData::ItemStdID);
  // Only the incoming amount is compared with the limit. With a limit of 100, 30 more join an
  // entry of 50 and make 80, while 100 get an entry of their own. With a limit of 1, each single
  // piece stays separate.
  if (same == ItemList.end() || std::int64_t(item->mItem.Num) >= item->mItemData->stack_limit) return AddRepeat(item);
  *same = std::make_shared<ItemData>(**same);
  (*same)->mItem.Num += item->mItem.Num;
}
void ObtainItemData::AddRepeat(std::shared_ptr<ItemData> item) {
  if (item) ItemList.push_back(std::move(item));
}

void ObtainItemData::AddSource(const ObtainItemProtSourceData& source) {
  // The first source noted for an item stays; later ones for the same item are dropped.
  if (!GetSourDataByStdItemID(source.mTransStdItemID)) SourceItemList.push_back(source);
}
const ObtainItemProtSourceData* ObtainItemData::GetSourDataByStdItemID(std::uint32_t stdItemID) const {
  const auto source = std::ranges::find(SourceItemList, stdItemID, &ObtainItemProtSourceData::mTransStdItemID);
  // Points into the vector, so it is valid only until the next source is added.
  return source == SourceItemList.end() ? nullptr : &*source;
}

void ObtainItemData::Sort() {
  // Tuples compare rarity first: rarity 4 with quality 1 comes before rarity 3 with quality 5.
  // Equal ones keep their order of arrival.
  std::ranges::stable_sort(ItemList, std::greater(), [](const std::shared_ptr<ItemData>& item) {
    return std::tuple(item->mItemData->item_rarity, item->mItemData->item_quality);
  });
}
void ObtainItemData::RankSort() {
  std::ranges::stable_sort(ItemList, {},
                           [](const std::shared_ptr<ItemData>& item) { return item->mItemData->displayorder; });
}

// ---- what comes

void ObtainBatch::Begin() {
  IsObtainBegin = true;
  // A new object instead of a cleared one, since a screen may still hold the previous batch.
  Obtain = ObtainItemData::CreatObtainItemData();
}

void ObtainBatch::Add(const std::shared_ptr<ItemData>& item, std::uint32_t sourceType, std::uint32_t sourceID) {
  if (!IsObtainBegin || !Obtain || !item) return;
  Obtain->Add(item);
  // Type 0 means that the item replaces nothing.
  if (sourceType) Obtain->AddSource({sourceType, sourceID, item->ItemStdID()});
}

bool ObtainBatch::End(std::uint32_t showType) {
  IsObtainBegin = false;
  if (!Obtain || Obtain->ItemList.empty() || !IsShowObtainItem) return false;
  ShowType = showType;
  return true;
}
