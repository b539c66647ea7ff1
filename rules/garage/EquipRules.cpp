/*
 * Works out a weapon's upgrades, refund, effects and fit from the static tables and a stEquip
 * record, without changing either. NextStep alone decides what comes next, and Reach repeats it on
 * a copy until the items run out. A weapon whose StdEquip row is missing has no next step, version
 * or improvements and can't be transferred.
 */
#include "rules/garage/EquipRules.h"

#include "rules/economy/ItemKind.h"
#include "rules/economy/ItemSums.h"
#include "rules/garage/AdvanceParts.h"
#include "tables/enums.h"
#include "tables/helpers.h"
#include "tables/ids.h"
#include "tables/row_names.h"
#include "tables/rows_equip.h"
#include "tables/rows_general.h"
#include "tables/rows_item.h"
#include "tables/rows_ranking.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <array>
#include <string>

using PROTO_VEHICLE::stEquip;

int EquipQuality(int rank) {
  const auto* row = GetMetaData<StdOther>(OtherRow::EquipQualities);
  const std::vector<std::int32_t> ranks = row ? ReadIds(row->type_string, "|") : std::vector<std::int32_t>();
  // Ranks beyond the list are clamped to its ends: with five entries, rank 0 takes the first and
  // rank 9 the fifth. Without a list the rank itself is the quality.
  return ranks.empty() ? rank : ranks[std::size_t(std::clamp(rank, 1, int(ranks.size())) - 1)];
}

bool IsPlate(int equipType) {
  using enum EVehicleEquipmentType;
  // Relies on the enum keeping the armour types in one unbroken run.
  return equipType >= int(Equipment_ArmorFront) && equipType <= int(Equipment_ArmorBack);
}

int TopLevel(const StdEquip& equip, int rank) { return equip.GetIntProperty("max_level" + std::to_string(rank)); }

std::optional<EquipStep> NextStep(const stEquip& equip) {
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  if (!row) return std::nullopt;
  const int rank = int(equip.Rank);
  const auto price = [row](std::int64_t expend) {
    return PriceOf(expend, int(row->expend_money_ratio), int(row->expend_stuff_ratio));
  };
  // Levels come before ranks: if rank 2 has 10 levels, level 9 leads to level 10, and level 10
  // leads to level 1 of rank 3. Either cost is looked up by the rank that the weapon has now.
  if (int(equip.Level) < TopLevel(*row, rank))
    return EquipStep{.rank = equip.Rank, .level = equip.Level + 1, .price = price(EquipLevelUpCost(*row, rank))};
  if (rank < row->rank_max)
    return EquipStep{.rank = equip.Rank + 1, .level = 1, .price = price(EquipRankUpCost(*row, rank))};
  return std::nullopt;
}

std::optional<EquipStep> Reach(const stEquip& equip, const std::function<std::int64_t(std::uint32_t item)>& has) {
  std::optional<EquipStep> reached;
  stEquip at = equip;
  Items spent;
  while (const auto next = NextStep(at)) {
    if (!next->price) break;
    // The sum is built on the side, so a step that can't be paid leaves the total as it was. The
    // whole sum is compared with the stock because all steps draw on it: with 25 of an item and
    // steps of 10 each, two are taken, as the third would need 30.
    Items sum = spent;
    AddTo(sum, next->price);
    if (std::ranges::any_of(sum, [&](const ItemCount& one) { return has(std::uint32_t(one.id)) < one.count; })) break;
    spent = std::move(sum);
    at.Rank = next->rank;
    at.Level = next->level;
    // The price is the total of all steps so far, not that of the last one.
    reached =
        EquipStep{.rank = next->rank, .level = next->level, .price = spent, .steps = reached ? reached->steps + 1 : 1};
  }
  return reached;
}

std::optional<EquipVersion> NextVersion(const stEquip& equip) {
  const auto* now = GetMetaData<StdEquip>(equip.EquipStdID);
  const auto* row = GetMetaData<StdEquipSkill>(equip.EquipStdID);
  // The chain ends where Liftequip doesn't lead to a row of StdEquip.
  if (!now || !row || !GetMetaData<StdEquip>(row->Liftequip)) return std::nullopt;
  // The ratios come from the present version, not from the one that is made.
  return EquipVersion{.kind = std::uint32_t(row->Liftequip),
                      .price = PriceOf(row->Remouldformula, int(now->expend_money_ratio), int(now->expend_stuff_ratio)),
                      .button = row->buttonname.empty() ? "ID_EquipRemould" : std::string(row->buttonname)};
}

std::optional<Items> BreakReturns(const StdEquip& row, int rank, int level, int plan) {
  const std::int64_t first = EquipBreak(row, rank);
  auto returns =
      ReturnsOf(GetMetaData<StdBreak>(first), plan, int(row.breakreturn_money), int(row.breakreturn_material));
  // The first row pays for the rank, and the row after it pays for each level above 1. At level 4
  // its ratios are tripled, and at level 1 it isn't used. A part gets it once, whatever level is
  // passed.
  const int more = AdvanceParts::IsPart(row) ? 1 : level - 1;  // parts have no levels
  if (!returns || more < 1) return returns;
  AddTo(*returns, ReturnsOf(GetMetaData<StdBreak>(first + 1), plan, int(row.breakreturn_money) * more,
                            int(row.breakreturn_material) * more));
  return returns;
}

bool ServesAllWeapons(int equipType) {
  using enum EVehicleEquipmentType;
  return equipType == int(Equipment_Bullet) || equipType == int(Equipment_FireControlSystem) ||
         equipType == int(Equipment_TrackTransducer);
}
bool ServesAllWeapons(const StdEquip& equip) { return ServesAllWeapons(equip.Type); }

std::vector<FightShare> ImprovementsOf(const stEquip& equip) {
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  // Other weapons give an empty list here, since EquipGrowth enters their values under their own
  // slot instead.
  if (!row || !ServesAllWeapons(*row)) return {};
  return ExactRow(EquipProps(*row, int(equip.Rank), int(equip.Level)), row->fightconvertid);
}

std::vector<RankBonus> RankBonuses(const StdEquip& equip) {
  std::vector<RankBonus> bonuses;
  // One row can give several bonuses, all with the same rank. Ranks without a row are skipped.
  for (int rank = 1; rank <= equip.rank_max; ++rank)
    if (const auto* row = GetMetaData<StdUnlockFightprop>(EquipRankBonus(equip, rank)))
      for (const FightShare& share : ExactRow(std::array{row->propid1, row->param11, row->param12, row->param13},
                                              equip.rank_unlockfightconvertid1))
        bonuses.push_back({rank, share});
  return bonuses;
}

stEquip EquipIn(const StdItem& item) {
  // The fourth parameter is the rank and the third the level. Both are raised to at least 1,
  // because ranks and levels begin there and the columns may hold 0.
  return {.EquipStdID = TurnsInto(&item, PROTO_ITEMPACK::ItemType_Equip) ? std::uint32_t(item.item_to_param2) : 0,
          .Rank = std::uint32_t(std::max(item.item_to_param4, 1)),
          .Level = std::uint32_t(std::max(item.item_to_param3, 1))};
}

bool CanTransfer(const stEquip& from, const stEquip& to) {
  const auto *source = GetMetaData<StdEquip>(from.EquipStdID), *target = GetMetaData<StdEquip>(to.EquipStdID);
  // Only the source must be out of its slot; the target may be mounted. A weapon can't be its own
  // target.
  return source && target && !from.EquipSlotStdID && from.EquipID != to.EquipID && source->Type == target->Type &&
         source->VehicleType1 == target->VehicleType1;
}

bool EquipFits(const StdEquip& equip, const StdEquipSlot& slot, int rank) {
  const auto* vehicle = GetMetaData<StdVehicle>(slot.vehicle_id);
  // This comes before the exception for the first weapon, so even that one needs an unlocked slot
  // of its type.
  if (!vehicle || slot.unlock_rank > rank || equip.Type != slot.equip_weapontype) return false;
  if (equip.equip_id == slot.init_weapon_id) return true;
  const auto* first = GetMetaData<StdEquip>(slot.init_weapon_id);
  const std::array own{equip.extra_vehicleid_1, equip.extra_vehicleid_2, equip.extra_vehicleid_3,
                       equip.extra_vehicleid_4, equip.extra_vehicleid_5};
  const bool only = std::ranges::any_of(own, [](std::int32_t one) { return one != 0; });
  // The most specific rule decides alone: a list of vehicles goes before the class, and the class
  // before the family. A weapon with none of them fits, and a family must be that of the slot's
  // first weapon.
  const bool made = only                 ? std::ranges::count(own, slot.vehicle_id) > 0
                    : equip.VehicleType1 ? equip.VehicleType1 == vehicle->type
                                         : !equip.family || (first && first->family == equip.family);
  // Rank 0 is treated as 1, so a weapon that asks for rank 1 still fits.
  return made && equip.vehicle_rank <= std::max(rank, 1);
}
