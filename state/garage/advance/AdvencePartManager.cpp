/*
 * Keeps the player's advance parts in one list, where each part names the slot that it is mounted
 * in, or 0 while it is in the storage. AddEquip and UpdateEquip let in only parts that have a
 * StdEquip row, which is why other methods read the row without a null check. Both also free a
 * slot before a part takes it, so no slot holds two. The functions at the end turn a part into the
 * attributes and prices that screens show.
 */
#include "state/garage/advance/AdvencePartManager.h"

#include "engine/log.h"
#include "rules/economy/MissingInGold.h"
#include "state/garage/items/ItemManager.h"
#include "tables/rows_equip.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <functional>
#include <tuple>
#include <utility>

using AdvanceParts::Work;

namespace {

// Sort key: better parts compare greater.
std::tuple<int, std::uint32_t> GradeOf(const AdvencePartManager::AdPart& part) {
  // Stars count before the rank: 5 stars at rank 0 beat 4 stars at rank 9.
  const auto* row = GetMetaData<StdEquip>(part.AdvencePartStdID);
  return {row ? row->equip_star : 0, part.Rank};
}

// Servers may list the attributes in any order.
void SortByPlace(std::vector<AdvanceParts::PartAttribute>& attributes) {
  std::ranges::stable_sort(attributes, {}, &AdvanceParts::PartAttribute::indexID);
}

// A part that comes into a slot replaces the one there.
void FreeSlotOf(std::vector<AdvencePartManager::AdPart>& all, const AdvencePartManager::AdPart& part) {
  // For a part in the storage, whose slot is 0, this changes nothing.
  for (AdvencePartManager::AdPart& one : all)
    if (one.AdvencePartSlotStdID == part.AdvencePartSlotStdID) one.AdvencePartSlotStdID = 0;
}

}  // namespace

const AdvencePartManager::AdPart* AdvencePartManager::GetAdPart(std::string_view id) const {
  // The pointer leads into the list's vector, so adding or removing parts can invalidate it.
  const auto found = std::ranges::find_if(mAdPartList, [id](const AdPart& part) { return part.AdvencePartID == id; });
  return found == mAdPartList.end() ? nullptr : &*found;
}

const AdvencePartManager::AdPart* AdvencePartManager::GetEquipDataByEquipSlotId(std::uint32_t slot) const {
  const auto found = std::ranges::find(mAdPartList, slot, &AdPart::AdvencePartSlotStdID);
  // Slot 0 has to be excluded, or the search would return some part from the storage as mounted.
  return slot == 0 || found == mAdPartList.end() ? nullptr : &*found;
}

std::vector<AdvencePartManager::AdPart> AdvencePartManager::GetAdPartList(const StdEquipSlot& slot) const {
  std::vector<AdPart> spare;
  // Compares the type only. The vehicle's rank plays no part here, while HasBetter passes it to
  // Fits.
  for (const AdPart& part : mAdPartList)
    if (!part.AdvencePartSlotStdID && GetMetaData<StdEquip>(part.AdvencePartStdID)->Type == slot.equip_weapontype)
      spare.push_back(part);
  // Equal ones are grouped by the class of vehicles that they are made for, if the tables have any.
  std::ranges::stable_sort(spare, std::greater(), [](const AdPart& part) {
    return std::pair(GradeOf(part), GetMetaData<StdEquip>(part.AdvencePartStdID)->VehicleType1);
  });
  return spare;
}

bool AdvencePartManager::CanRaise(const StdEquipSlot& slot, int) const {
  const AdPart* mounted = GetEquipDataByEquipSlotId(std::uint32_t(slot.id));
  return mounted && ItemManager::CanPay(AdvanceParts::PriceOfWork(*mounted, Work::RankUp));
}

bool AdvencePartManager::HasBetter(const StdEquipSlot& slot, int vehicleRank) const {
  const AdPart* mounted = GetEquipDataByEquipSlotId(std::uint32_t(slot.id));
  return std::ranges::any_of(mAdPartList, [&](const AdPart& part) {
    // Only a strictly higher grade counts. With 4 stars at rank 3 mounted, another such part isn't
    // better, but one at rank 4 is.
    return !part.AdvencePartSlotStdID && (!mounted || GradeOf(part) > GradeOf(*mounted)) &&
           AdvanceParts::Fits(*GetMetaData<StdEquip>(part.AdvencePartStdID), slot, vehicleRank);
  });
}

std::string AdvencePartManager::Refined() const {
  const AdPart* part = GetAdPart(mRefined.AdvencePartID);
  // The refinings belong to the part as it was when they were rolled. Once its attributes differ
  // from that copy, none of them can be chosen any more, although mRefined still holds them.
  if (!part || !mRefined.from || !AdvanceParts::SameAttributes(*mRefined.from, *part)) return {};
  return L(GetMetaData<StdEquip>(part->AdvencePartStdID)->name);
}

void AdvencePartManager::AddEquip(const AdPart& part) {
  if (GetAdPart(part.AdvencePartID)) return;
  if (!GetMetaData<StdEquip>(part.AdvencePartStdID))
    return engine::LogWarning("advance part {0} is newer than this game", part.AdvencePartStdID);
  // Must come before the part is added, otherwise it would be taken out of its own slot.
  FreeSlotOf(mAdPartList, part);
  SortByPlace(mAdPartList.emplace_back(part).BaseAttribute);
}

void AdvencePartManager::UpdateEquip(const AdPart& part) {
  const auto known = std::ranges::find(mAdPartList, part.AdvencePartID, &AdPart::AdvencePartID);
  if (known == mAdPartList.end() || !GetMetaData<StdEquip>(part.AdvencePartStdID)) return;
  // If the part stays in its slot, this clears that slot in the known entry too, and the
  // assignment below sets it again. In the opposite order, the update would unmount the part.
  FreeSlotOf(mAdPartList, part);
  *known = part;
  SortByPlace(known->BaseAttribute);
}

// Not every server says what the part was like. It can't have changed since then.
void AdvencePartManager::ReceiveRefined(const PROTO_VEHICLE::TSM_ADVENCEPART_REFINE_LIST& rolled) {
  mRefined = rolled;
  for (PROTO_VEHICLE::stAdvencePartRefine& one : mRefined.AdvencePartRefine) SortByPlace(one.RefineAttribute);
  const AdPart* part = GetAdPart(rolled.AdvencePartID);
  // Copied rather than pointed to: UpdateEquip later changes the part in the list, and Refined
  // notices that by comparing it with this copy.
  if (!rolled.from && part) mRefined.from.Make() = *part;
}

void AdvencePartManager::DelEquip(std::string_view id) {
  std::erase_if(mAdPartList, [id](const AdPart& part) { return part.AdvencePartID == id; });
}

std::vector<AttributeData> AttributesOf(const AdvanceParts::Part& part, std::optional<Work> locks, bool rises) {
  std::vector<AttributeData> all;
  const auto* row = GetMetaData<StdEquip>(part.AdvencePartStdID);
  // At rank 3 of 5, the next values are shown. At rank 5, `next` stays 0, which means unchanged.
  const bool hasNext = rises && row && int(part.Rank) < row->rank_max;  // some servers send a value then, too
  for (const AdvanceParts::PartAttribute& one : part.BaseAttribute)
    all.push_back({.kind = AdvanceParts::KindAt(part, int(one.AttributeNum)),
                   .value = one.AttributeValue,
                   .colour = int(one.Color),
                   .next = hasNext ? one.AttributeNextValue : 0,
                   .locked = locks ? std::optional(AdvanceParts::IsLocked(one, *locks)) : std::nullopt});
  // Continues after the attributes that the part has, up to the places of the highest rank. With 2
  // attributes and 4 such places, places 2 and 3 are added. Without a row, nothing is.
  for (int place = int(all.size()); row && place < AdvanceParts::PlacesAt(*row, row->rank_max); ++place) {
    const int opensAt = AdvanceParts::OpensAt(*row, place);
    // A place whose rank is reached but that has no attribute yet is still to be rolled. At rank
    // 3, one that opens at 2 is random, and one that opens at 5 is locked.
    all.push_back({.opensAt = opensAt, .random = opensAt <= int(part.Rank)});
  }
  return all;
}

Items WorkPrice(const AdvanceParts::Part& part, Work work, int times) {
  const Items price = AdvanceParts::PriceOfWork(part, work, times).value_or(Items());
  // The price of a higher rank stays in materials, the same that CanRaise checks.
  if (work == Work::RankUp) return price;
  return MissingInGold(price, [](std::uint32_t item) { return std::int64_t(ItemManager::GetItemCount(item)); });
}
