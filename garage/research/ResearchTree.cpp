/*
 * Answers which vehicles players can get and in which way, what they are made from, and which of
 * them need attention. kBranches maps a type and a way to columns of StdResearchTree; Vehicles and
 * IsListed read the table through it and skip entries whose start is still to come. The numbers of
 * red dots combine research vehicles that aren't owned with the player's own ones, and IsNews
 * decides on both. Clicks that end a red dot are saved in GamePrefs.
 */
#include "garage/research/ResearchTree.h"

#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "rules/garage/Promotions.h"
#include "rules/garage/VehicleWays.h"
#include "state/garage/factory/VehicleFactoryManager.h"
#include "state/garage/vehicles/VehicleWaits.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>
#include <tuple>

namespace {

using enum EVehicleType;
using enum VehicleRDType;
using Row = StdResearchTree;

// The member pointers pick two columns of a row: the vehicle's ID, where 0 marks an empty cell,
// and the start time that belongs to it.
struct Branch {
  EVehicleType type;
  VehicleRDType way;
  std::int32_t Row::* vehicle;
  std::string Row::* start;
};
// The numbers of the start times don't follow the order of this list: for Vehicle_Razi, rank has
// starttime1, special starttime2 and gold starttime3. A wrong pair would open a vehicle at the
// time of another one.
constexpr Branch kBranches[] = {
    {Vehicle_Razi, Rank_Vehicle, &Row::rank_razi, &Row::starttime1},
    {Vehicle_Vavova, Rank_Vehicle, &Row::rank_armored, &Row::starttime4},
    {Vehicle_Helicopter, Rank_Vehicle, &Row::rank_copter, &Row::starttime7},
    {Vehicle_Artillery, Rank_Vehicle, &Row::rank_rocket, &Row::starttime10},
    {Vehicle_Razi, Gold_Vehicle, &Row::gold_razi, &Row::starttime3},
    {Vehicle_Vavova, Gold_Vehicle, &Row::gold_armored, &Row::starttime6},
    {Vehicle_Helicopter, Gold_Vehicle, &Row::gold_copter, &Row::starttime9},
    {Vehicle_Artillery, Gold_Vehicle, &Row::gold_rocket, &Row::starttime12},
    {Vehicle_Razi, Special_Vehicle, &Row::special_razi, &Row::starttime2},
    {Vehicle_Vavova, Special_Vehicle, &Row::special_armored, &Row::starttime5},
    {Vehicle_Helicopter, Special_Vehicle, &Row::special_copter, &Row::starttime8},
    {Vehicle_Artillery, Special_Vehicle, &Row::special_rocket, &Row::starttime11},
    {Vehicle_Razi, Recion_Vehicle, &Row::recast_razi, &Row::starttime13},
    {Vehicle_Vavova, Recion_Vehicle, &Row::recast_armored, &Row::starttime15},
    {Vehicle_Helicopter, Recion_Vehicle, &Row::recast_copter, &Row::starttime17},
    {Vehicle_Artillery, Recion_Vehicle, &Row::recast_rocket, &Row::starttime19},
    {Vehicle_Razi, Remould_Vehicle, &Row::reform_razi, &Row::starttime14},
    {Vehicle_Vavova, Remould_Vehicle, &Row::reform_armored, &Row::starttime16},
    {Vehicle_Helicopter, Remould_Vehicle, &Row::reform_copter, &Row::starttime18},
    {Vehicle_Artillery, Remould_Vehicle, &Row::reform_rocket, &Row::starttime20},
};

// An empty text means that there is no start to wait for. Otherwise the server's time decides, and
// the vehicle is open from the very second of its start.
bool IsOpen(const std::string& start) {
  return start.empty() || GameUtil::ConvertStringToUnix(start) <= GlobalDatas::Datas().CurServerTime();
}

// False for vehicles that come later, and for those that players can't get. Their relatives may be there already.
bool IsListed(const StdVehicle& vehicle) {
  // Searches all branches, whatever the type of the vehicle; a single open entry is enough.
  return std::ranges::any_of(GetMetaDataMap<Row>(), [&vehicle](const Row& row) {
    return std::ranges::any_of(kBranches, [&](const Branch& branch) {
      return row.*branch.vehicle == std::int32_t(vehicle.id) && IsOpen(row.*branch.start);
    });
  });
}

VehicleDatas::Vehicles OwnOf(EVehicleType type) {
  // A copy, so that erase_if leaves the shared list as it is.
  VehicleDatas::Vehicles own = VehicleDatas::Ins().CurVehiclesHaveList;
  std::erase_if(own, [type](const VehicleDatas::Vehicle& one) { return !one->IsOwn() || one->VehicleType() != type; });
  return own;
}

std::string ClickedKey(const AVehicle& vehicle) {
  // Player 7 and vehicle 12 give "7_RankRD_12", so several players on one device have separate
  // marks. With another format, saved clicks would no longer be found.
  return Format("{0}_RankRD_{1}", GlobalDatas::Datas().Uid, vehicle.Id());
}

}  // namespace

VehicleDatas::Vehicle ResearchTree::MadeOf(const AVehicle& vehicle) {
  const StdVehicle* row = vehicle.VehicleData();
  // Vehicles that are researched or sold for gold are got directly, so they have no predecessor,
  // whatever the tables below contain.
  if (!row || WayOf(*row) == VehicleWay::Researched || WayOf(*row) == VehicleWay::ForGold) return nullptr;
  // The last step with a lower order wins. For step 3 in a group sorted 1, 2, 3, it is first step
  // 1 and then step 2, so getting the direct predecessor depends on ascending groups.
  VehicleDatas::Vehicle before;
  if (const auto* step = Promotions::StepOf(vehicle.Id()))
    for (const StdVechilePromote* one : Promotions::GroupOf(*step))
      if (one->order < step->order) before = VehicleDatas::Ins().Of(std::uint32_t(one->vchicleid));
  // Runs after the promotions, so a conversion that leads to this vehicle replaces what they have
  // found.
  for (const StdVehicleSkill& converted : GetMetaDataMap<StdVehicleSkill>())
    if (converted.LifteVehicleSkill == row->id) before = VehicleDatas::Ins().Of(std::uint32_t(converted.ID));
  return before;
}

bool ResearchTree::IsSourceOpen(const AVehicle& vehicle) {
  const StdVehicle& row = *vehicle.VehicleData();
  // For vehicles sold for gold only the purchase feature counts; function_id and the factory's
  // check apply to the others.
  if (WayOf(row) == VehicleWay::ForGold)
    return FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::BuyVehicleByGold));
  return UICommon::IsUnlocked(row.function_id) && !VehicleFactoryManager::IsTooEarly(row);
}

std::vector<VehicleDatas::Vehicle> ResearchTree::FamilyOf(const AVehicle& vehicle) {
  // Members of a family share the ID in Vehicletgroup, and a vehicle with 0 there stands for
  // itself. Vehicle 10 with group 0 and vehicle 11 with group 10 both give 10, so they belong
  // together.
  const auto firstOf = [](const StdVehicle& row) {
    return row.Vehicletgroup ? row.Vehicletgroup : std::int32_t(row.id);
  };
  std::vector<VehicleDatas::Vehicle> family;
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (firstOf(row) == firstOf(*vehicle.VehicleData()) && IsListed(row))
      family.push_back(VehicleDatas::Ins().Of(std::uint32_t(row.id)));
  // The chain is put in order by ID alone, so later vehicles need higher IDs than the ones they
  // are made from.
  std::ranges::sort(family, {}, [](const VehicleDatas::Vehicle& one) { return one->Id(); });
  return family;
}

std::vector<ResearchTree::Entry> ResearchTree::Vehicles(EVehicleType type, VehicleRDType way,
                                                        RDVehicleSelectType which) {
  std::vector<Entry> all;
  for (const Branch& branch : kBranches) {
    if (branch.type != type || branch.way != way) continue;
    for (const Row& row : GetMetaDataMap<Row>()) {
      if (row.*branch.vehicle == 0 || !IsOpen(row.*branch.start)) continue;
      const auto vehicle = VehicleDatas::Ins().Of(std::uint32_t(row.*branch.vehicle));
      if (!vehicle) continue;
      // ID_YetHave keeps the owned vehicles and ID_NoYetHave the others; ID_ALL skips the
      // comparison.
      if (which != RDVehicleSelectType::ID_ALL && vehicle->IsOwn() != (which == RDVehicleSelectType::ID_YetHave))
        continue;
      // Research vehicles are ordered by the level that unlocks them, those of other ways by their
      // row in the table.
      all.push_back({vehicle, way, way == Rank_Vehicle ? vehicle->VehicleData()->unlock_level : row.id});
    }
  }
  // The minus puts high ranks first: rank 3 gives -3 and comes before rank 1 with -1, and rank 0
  // comes last. Equal ranks follow RdVehicleId, and the stable sort keeps the table's order for
  // what is still equal.
  std::ranges::stable_sort(all, {},
                           [](const Entry& one) { return std::tuple(-one.vehicle->CurRank, one.RdVehicleId); });
  return all;
}

ResearchTree::VehicleStatistics ResearchTree::StatisticsVehicleNum(EVehicleType type) {
  VehicleStatistics sum;
  for (const VehicleRDType way : {Rank_Vehicle, Gold_Vehicle, Special_Vehicle, Recion_Vehicle, Remould_Vehicle})
    for (const Entry& one : Vehicles(type, way)) {
      ++sum.TotalNumber;
      sum.OwnerNumber += one.vehicle->IsOwn();
    }
  return sum;
}

// ---- what waits for the player

bool ResearchTree::IsNews(const AVehicle& vehicle) {
  // While the research is open, only the saved click counts. VehicleWaits is asked in all other
  // cases.
  return vehicle.IsResearchOpen() ? !GamePrefs::GetBoolValue(ClickedKey(vehicle)) : VehicleWaits(vehicle);
}

static std::ptrdiff_t CountNewsOf(EVehicleType type) {
  const auto isNews = [](const VehicleDatas::Vehicle& one) { return ResearchTree::IsNews(*one); };
  // Leaves out owned vehicles, because OwnOf supplies them below; otherwise one with news could
  // count twice.
  const auto toResearch = ResearchTree::Vehicles(type, Rank_Vehicle, RDVehicleSelectType::ID_NoYetHave);
  return std::ranges::count_if(toResearch, isNews, &ResearchTree::Entry::vehicle) +
         std::ranges::count_if(OwnOf(type), isNews);
}

Improvement ResearchTree::ImprovementIn(EVehicleType type) {
  Improvement best = Improvement::None;
  // std::max compares the enumerators by value, so Improvement has to run from the least to the
  // most important, with None as the lowest.
  for (const VehicleDatas::Vehicle& vehicle : OwnOf(type)) best = std::max(best, ImprovementOf(*vehicle));
  return best;
}
bool ResearchTree::HasNews(EVehicleType type) { return CountNewsOf(type) > 0; }

int ResearchTree::CountNews() {
  std::ptrdiff_t sum = 0;
  for (const EVehicleType type : {Vehicle_Razi, Vehicle_Vavova, Vehicle_Helicopter, Vehicle_Artillery})
    sum += CountNewsOf(type);
  return int(sum);
}

void ResearchTree::RecordClickRankVehicleItem(const AVehicle& vehicle) {
  // Saves nothing before the research is open. A mark set too early would keep the red dot from
  // appearing once it opens.
  if (vehicle.IsResearchOpen() && IsNews(vehicle)) GamePrefs::SetBoolValue(ClickedKey(vehicle), true);
}
