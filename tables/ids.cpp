/*
 * Builds row keys by placing numbers side by side as decimal digits: a formula from one row, then
 * a rank, level, slot or part. It is plain arithmetic without shared state, and nothing checks
 * that a number fits its digits or that the row exists. The functions differ in digit widths and
 * in whether they use the present step, the next or the one before, so the pattern of one can't be
 * assumed for another.
 */
#include "tables/ids.h"

#include "tables/rows_commander.h"
#include "tables/rows_crew.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"

namespace {

constexpr int kWholeVehicle = 99;  // used instead of a part's type

// Most keys hold a kind and a step in two digits each.
std::int64_t Key(std::int64_t formula, int kind, int step) { return formula * 10000 + kind * 100 + step; }

}  // namespace

// Vehicle 1203 and slot 7 give 120307.
std::int64_t VehicleSlot(std::int64_t vehicle, int slot) { return vehicle * 100 + slot; }
std::int64_t VehiclePart(std::int64_t vehicle, int part) { return vehicle * 10 + part; }

std::int64_t VehicleRankUpCost(const StdVehicle& vehicle, int rank) {
  // Two int arguments select the Key above. Two int64_t arguments would select the one in ids.h,
  // which takes the second as a multiplier. Formula 12 at rank 3 gives 129903; a part of type 2
  // with that formula gives 120203.
  return Key(vehicle.warVehicle_expend_logic_id, kWholeVehicle, rank);
}
std::int64_t PartRankUpCost(const StdFightparts& part, int rank) {
  return Key(part.base_part_expend_logic_id, part.type, rank);
}
// The rank is the kind here, and the last digits keep level-ups apart from rank-ups even if both
// formulas are equal: 120301 and 120300 for formula 12, rank 3.
std::int64_t EquipLevelUpCost(const StdEquip& equip, int rank) { return Key(equip.levelup_expend_logic_id, rank, 1); }
std::int64_t EquipRankUpCost(const StdEquip& equip, int rank) { return Key(equip.rankup_expend_logic_id, rank, 0); }
std::int64_t AdvancePartRefineCost(const StdEquip& equip, int lockedAttributes) {
  return equip.Refinedmaterialformula * std::int64_t{10} + lockedAttributes;
}
std::int64_t AdvancePartRemouldCost(const StdEquip& equip, int lockedAttributes) {
  return equip.Modifiedmaterialformula * std::int64_t{10} + lockedAttributes;
}
std::int64_t AdvancePartProtectCost(const StdEquip& equip, int lockedAttributes) {
  return equip.ProtectModifiedmaterialformula * std::int64_t{10} + lockedAttributes;
}
std::int64_t SkillLevelUpCost(std::int64_t formula, int level) { return formula * 1000 + level; }
std::int64_t StudyNodeUpgradeCost(const StdVehicleStudyNode& node, int level) {
  // Names the level to be reached: 31 at level 2 gives 313. One digit is left for it, so the
  // present level can be 8 at most.
  return node.SkillUpgrade * std::int64_t{10} + level + 1;
}
std::int64_t CommandRoomLevelUpCost(const StdCommandRoom& equip, int level) {
  // At the highest level the key stays on that level's row: with LvMax 20, levels 19 and 20 both
  // end in 020.
  return equip.UpRecipe * std::int64_t{1000} + (level < equip.LvMax ? level + 1 : level);
}
std::int64_t CommandRoomQualityUpCost(const StdCommandRoom& equip, int quality) {
  return equip.UnlockRecipe * std::int64_t{10000} + (quality < equip.TrenchNumber ? quality + 1 : quality);
}

std::int64_t VehicleProps(const StdVehicle& vehicle, int rank) {
  return Key(vehicle.fight_prop_id, kWholeVehicle, rank);
}
std::int64_t PartProps(const StdFightparts& part, int rank) { return Key(part.std_fight_prop_id, part.type, rank); }
// The level has two digits: rank 3 with level 100 would give the key of rank 4, level 0.
std::int64_t EquipProps(const StdEquip& equip, int rank, int level) { return Key(equip.fightpropid, rank, level); }
// With kind 0, a level above 99 can run on into the kind's digits: formula 7, level 120 gives
// 70120.
std::int64_t MemberLevelProps(const StdMember& member, int level) { return Key(member.member_fightpropid, 0, level); }
std::int64_t MemberStageProps(const StdMember& member, int stage) {
  return Key(member.member_rank_attributeformulaid, stage, 0);
}
std::int64_t CommandRoomProps(const StdCommandRoom& equip, int level) { return Key(equip.fightpropid, 0, level); }

std::int64_t EquipRankBonus(const StdEquip& equip, int rank) { return Key(equip.rank_unlockfightpropid1, rank, 0); }
std::int64_t MemberStageBonus(const StdMember& member, int stage) {
  return Key(member.member_rank_unlockfightpropid1, stage, 0);
}

std::int64_t VehicleRecycle(const StdVehicle& vehicle, int rank) {
  // Counts the rank-ups made, so rank 4 ends in 03 and rank 1 in 00. Rank 0 would borrow from the
  // kind.
  return Key(vehicle.recycle_vehicle_recipe, kWholeVehicle, rank - 1);
}
std::int64_t PartRecycle(const StdFightparts& part, int rank) {
  return Key(part.base_part_recycle_logic_id, part.type, rank - 1);
}

std::int64_t VehicleBreak(const StdVehicle& vehicle, int rank) {
  return Key(vehicle.break_vehicle_recipe, kWholeVehicle, rank - 1);
}
std::int64_t PartBreak(const StdFightparts& part, int rank) {
  return Key(part.base_part_break_logic_id, part.type, rank - 1);
}
std::int64_t EquipBreak(const StdEquip& equip, int rank) { return Key(equip.break_equip_recipe, rank, 0); }
std::int64_t MemberLevelBreak(const StdMember& member, int level) {
  return Key(std::int64_t(member.returnExp), 0, level);
}
std::int64_t MemberStageBreak(const StdMember& member, int stage) {
  return Key(std::int64_t(member.returnExp), stage, 0);
}
std::int64_t StudyNodeBreak(const StdVehicleStudyNode& node, int level) {
  return node.SkillResolve * std::int64_t{10} + level;
}
std::int64_t CommandRoomBreak(const StdCommandRoom& equip, int quality, int level) {
  // One digit for the quality and three for the level: recipe 6, quality 2, level 15 gives 62015.
  return equip.break_equip_recipe * std::int64_t{10000} + quality * 1000 + level;
}
