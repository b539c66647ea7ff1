#pragma once

#include <cstdint>

struct StdCommandRoom;
struct StdEquip;
struct StdFightparts;
struct StdMember;
struct StdVehicle;
struct StdVehicleStudyNode;

// Rows whose key is made of a number in another row and a rank or level. Each function gives the key of the row that it
// is named after: `GetMetaData<StdExpend>(VehicleRankUpCost(vehicle, rank))`. Ranks and levels are the present ones.

// Keys have no room for more. Tables of other publishers can name a huge number as the highest, for "no limit".
constexpr std::int32_t kMostRanks = 99, kMostLevels = 999;

std::int64_t VehicleSlot(std::int64_t vehicle, int slot);  // StdEquipSlot, slots 1 to 19
std::int64_t VehiclePart(std::int64_t vehicle, int part);  // StdFightparts, parts 1 to 4

// StdExpend: what it costs. Columns that aren't named here hold the key itself.
std::int64_t VehicleRankUpCost(const StdVehicle& vehicle, int rank);
std::int64_t PartRankUpCost(const StdFightparts& part, int rank);
std::int64_t EquipLevelUpCost(const StdEquip& equip, int rank);
std::int64_t EquipRankUpCost(const StdEquip& equip, int rank);
std::int64_t AdvancePartRefineCost(const StdEquip& equip, int lockedAttributes);
std::int64_t AdvancePartRemouldCost(const StdEquip& equip, int lockedAttributes);
std::int64_t AdvancePartProtectCost(const StdEquip& equip, int lockedAttributes);
// The formula is a cell: Skilllv1 and on of StdEquipSkill, SkillLv1 and on of StdVehicleSkill.
std::int64_t SkillLevelUpCost(std::int64_t formula, int level);
std::int64_t StudyNodeUpgradeCost(const StdVehicleStudyNode& node, int level);
std::int64_t CommandRoomLevelUpCost(const StdCommandRoom& equip, int level);
std::int64_t CommandRoomQualityUpCost(const StdCommandRoom& equip, int quality);

// StdFightProp: the properties that it adds.
std::int64_t VehicleProps(const StdVehicle& vehicle, int rank);
std::int64_t PartProps(const StdFightparts& part, int rank);
std::int64_t EquipProps(const StdEquip& equip, int rank, int level);
std::int64_t MemberLevelProps(const StdMember& member, int level);
std::int64_t MemberStageProps(const StdMember& member, int stage);
std::int64_t CommandRoomProps(const StdCommandRoom& equip, int level);

// StdUnlockFightprop: the property that one rank or stage adds.
std::int64_t EquipRankBonus(const StdEquip& equip, int rank);
std::int64_t MemberStageBonus(const StdMember& member, int stage);

// StdRecycle: what resetting it to its first rank gives back.
std::int64_t VehicleRecycle(const StdVehicle& vehicle, int rank);
std::int64_t PartRecycle(const StdFightparts& part, int rank);

// StdBreak: what breaking it up gives back.
std::int64_t VehicleBreak(const StdVehicle& vehicle, int rank);
std::int64_t PartBreak(const StdFightparts& part, int rank);
std::int64_t EquipBreak(const StdEquip& equip, int rank);  // the row behind it: more, by a weapon's level
std::int64_t MemberLevelBreak(const StdMember& member, int level);
std::int64_t MemberStageBreak(const StdMember& member, int stage);
std::int64_t StudyNodeBreak(const StdVehicleStudyNode& node, int level);
std::int64_t CommandRoomBreak(const StdCommandRoom& equip, int quality, int level);

// ---- tables whose own key is made of two numbers

constexpr std::int64_t Key(std::int64_t of, std::int64_t room, std::int64_t number) { return of * room + number; }

// StdVehicleStudyNode.
constexpr std::int64_t StudyNodeKey(std::int64_t vehicle, int node) { return Key(vehicle, 100, node); }
// StdVehicleStudySkill.
constexpr std::int64_t StudySkillKey(std::int64_t vehicle, int skill) { return Key(vehicle, 10, skill); }
// StdBluePrintUpgrade.
constexpr std::int64_t BluePrintKey(std::int64_t bluePrint, int level) { return Key(bluePrint, 10000, level); }
// StdSciencePage.
constexpr std::int64_t SciencePageKey(int vehicleType, int page) { return Key(vehicleType, 100, page); }
// StdCommanderLevelUp.
constexpr std::int64_t CommanderLevelKey(std::int64_t formula, int level) { return Key(formula, 10000, level); }
constexpr std::int64_t CommanderUpgradeKey(std::int64_t formula, int rank) {
  return Key(formula, 10000, rank * 100 + 100);
}
constexpr std::int64_t CommanderRankKey(int rank) { return 1000 + rank; }
// StdCommanderLvstrategy by level, StdCommanderPromotestrategy by rank.
constexpr std::int64_t CommanderStrategyKey(std::int64_t commander, int number) { return Key(commander, 1000, number); }
// StdMemberLevel by level, StdMemberStage by stage.
constexpr std::int64_t MemberKey(std::int64_t formula, int number) { return Key(formula, 100000, number); }
// StdBianconeriskillsUpgradeid.
constexpr std::int64_t GuildSkillKey(std::int64_t skill, int level) { return Key(skill, 1000, level); }
// StdSign, StdSignTotle; days from 1 on.
constexpr std::int64_t SignKey(int period, int day) { return Key(period, 100, day); }
constexpr std::int64_t BattlePassParamKey(int activity, int number) { return Key(activity, 10, 100 + number); }
