/*
 * Keeps the list of open factories with the selected one, and works out prices, rewards and what
 * waits for the player. TakeList replaces the list and makes sure that the selection is valid,
 * Update merges a single factory, and SelectFactory accepts listed ones only. Table rows link a
 * factory to its vehicle through the item it makes. The free searches are one number shared by all
 * factories, which affects both the price and the count of what waits.
 */
#include "state/garage/factory/VehicleFactoryManager.h"

#include "base/MergeBy.h"
#include "core/state/GlobalDatas.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>
#include <numeric>

void VehicleFactoryManager::TakeList(const PROTO_VEHICLE_FACTORY::TSM_VEHICLEFACTORY& list) {
  mFactoryInfoList = list.factory_list;
  // Unknown factories have to go before the sort, which dereferences each table row.
  std::erase_if(mFactoryInfoList, [](const Factory& one) {  // newer than this game
    return !GetMetaData<StdFactory>(one.factory_id);
  });
  std::ranges::stable_sort(mFactoryInfoList, {},
                           [](const Factory& one) { return GetMetaData<StdFactory>(one.factory_id)->rate; });
  mCurrentSalvage_count_free = list.salvage_count_free;
  // The selection survives a new list if its factory is still there. Otherwise the factory with
  // the lowest rate is selected; with an empty list the old ID stays and GetCurrentFactoryInfo
  // returns null.
  if (!GetCurrentFactoryInfo() && !mFactoryInfoList.empty()) mCurrentFactoryId = mFactoryInfoList.front().factory_id;
}

// A new rank may have opened the factory since the list came.
void VehicleFactoryManager::Update(const Factory& factory) {
  if (GetMetaData<StdFactory>(factory.factory_id)) MergeBy(mFactoryInfoList, factory, &Factory::factory_id);
}

const VehicleFactoryManager::Factory* VehicleFactoryManager::GetCurrentFactoryInfo() const {
  const auto found = std::ranges::find(mFactoryInfoList, mCurrentFactoryId, &Factory::factory_id);
  return found == mFactoryInfoList.end() ? nullptr : &*found;
}

// Depends on the tables alone, so there may be a row although the factory isn't in the list.
const StdFactory* VehicleFactoryManager::Row() const { return GetMetaData<StdFactory>(mCurrentFactoryId); }

const StdVehicle* VehicleFactoryManager::VehicleOf(const StdFactory* row) {
  // The factory names an item, and the item's item_to_param2 names the vehicle. The result is null
  // if any link is missing.
  const auto* item = row ? GetMetaData<StdItem>(row->itemid) : nullptr;
  return item ? GetMetaData<StdVehicle>(item->item_to_param2) : nullptr;
}

const StdFactory* VehicleFactoryManager::FactoryOf(std::int64_t vehicle) {
  for (const StdFactory& row : GetMetaDataMap<StdFactory>())
    if (const StdVehicle* made = VehicleOf(&row); made && made->id == vehicle) return &row;
  return nullptr;
}

const StdFactory* VehicleFactoryManager::FactoryOfPieces(std::int64_t item) {
  for (const StdFactory& row : GetMetaDataMap<StdFactory>())
    if (row.pieceid == item) return &row;
  return nullptr;
}

// The server lists the factories that are open.
bool VehicleFactoryManager::IsTooEarly(const StdVehicle& vehicle) {
  const StdFactory* row = FactoryOf(vehicle.id);
  // A listed factory is open whatever the player's rank. Vehicles that no factory makes are never
  // too early.
  return row && !std::ranges::count(Ins().mFactoryInfoList, std::uint32_t(row->id), &Factory::factory_id) &&
         std::int64_t(GlobalDatas::Datas().Militaryrank()) < vehicle.unlock_level;
}

void VehicleFactoryManager::SelectFactory(const StdFactory* row) {
  // A factory that isn't listed leaves the selection as it was.
  if (row && std::ranges::count(mFactoryInfoList, std::uint32_t(row->id), &Factory::factory_id))
    mCurrentFactoryId = std::uint32_t(row->id);
}

static bool IsMissing(const VehicleFactoryManager::Factory& factory) {
  const auto* vehicle = VehicleFactoryManager::VehicleOf(GetMetaData<StdFactory>(factory.factory_id));
  // If the tables lead to no vehicle, nothing counts as missing.
  return vehicle && !VehicleDatas::Ins().IsOwnVehicleById(int(vehicle->id));
}

int VehicleFactoryManager::GetOrderCount() const {
  return std::accumulate(mFactoryInfoList.begin(), mFactoryInfoList.end(), 0,
                         [](int sum, const Factory& one) { return sum + int(one.order_count); });
}

// Whether a search there leads to a vehicle that the player doesn't own.
static bool IsSearched(const VehicleFactoryManager::Factory& factory) {
  return IsMissing(factory) && (factory.order_count > 0 || VehicleFactoryManager::IsWorking(factory));
}

int VehicleFactoryManager::GetFreeCount() const {
  // The free searches are shared, so they count once in full if at least one factory can use them,
  // not once per factory.
  return std::ranges::any_of(mFactoryInfoList, &IsSearched) ? int(mCurrentSalvage_count_free) : 0;
}

bool VehicleFactoryManager::HasAllPieces(const StdFactory& row) {
  // A factory with needpiece 0 has no pieces to collect, so it can't be complete by them.
  return row.needpiece > 0 && ItemManager::CanPay(Items{{row.pieceid, row.needpiece}});
}

// The reward of a complete order waits if the player has left before the claw had mounted the last part.
static bool IsComplete(const VehicleFactoryManager::Factory& factory) {
  // All parts count only while the factory is working. Otherwise enough pieces in the player's
  // possession make it complete, too.
  if (VehicleFactoryManager::IsWorking(factory) && factory.collocted_parts.size() >= VehicleFactoryManager::kParts)
    return true;
  const auto* row = GetMetaData<StdFactory>(factory.factory_id);
  return row && VehicleFactoryManager::HasAllPieces(*row);
}

bool VehicleFactoryManager::Waits(const Factory& factory) const {
  return IsComplete(factory) || (mCurrentSalvage_count_free > 0 && IsSearched(factory));
}
int VehicleFactoryManager::CountWaiting() const {
  // With three free searches, a factory that can use them and two complete ones, this gives 5.
  return GetFreeCount() + int(std::ranges::count_if(mFactoryInfoList, &IsComplete));
}

const StdFactoryParts* VehicleFactoryManager::GetPartsInfo(std::uint32_t place) const {
  const StdFactory* factory = Row();
  const StdFactoryParts* last = nullptr;  // later rows replace earlier ones
  for (const StdFactoryParts& row : GetMetaDataMap<StdFactoryParts>())
    if (factory && row.index == factory->Vehicletype && std::uint32_t(row.pos) == place) last = &row;
  return last;
}

Items VehicleFactoryManager::GetReward(std::size_t parts) const {
  Items all;
  // The number of parts must match exactly; if several rows do, their items are all added.
  for (const StdFactoryOverReward& row : GetMetaDataMap<StdFactoryOverReward>())
    if (std::uint32_t(row.index) == mCurrentFactoryId && std::size_t(row.num) == parts)
      std::ranges::copy(ReadPairs(row, "itemid{}", "count{}", PairRule::SkipEmptyPairs), std::back_inserter(all));
  return all;
}

Items VehicleFactoryManager::GetConsume() const {
  const Factory* factory = GetCurrentFactoryInfo();
  // An empty price stands for a free search as well as for no selected factory.
  if (!factory || mCurrentSalvage_count_free > 0) return {};
  const StdFactoryConsume* price = nullptr;  // after the last row the price stays the same
  for (const StdFactoryConsume& row : GetMetaDataMap<StdFactoryConsume>())
    if (row.id <= std::max(int(factory->salvage_count), 1) && (!price || row.id > price->id)) price = &row;
  return price ? Items{{MoneyItem(std::uint32_t(price->Currencytype)), price->money}} : Items();
}
