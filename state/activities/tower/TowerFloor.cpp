/*
 * Answers questions about tower floors from two tables and the progress in PVEDataManager, without
 * keeping state of its own. Enemies and IsGood share ReadList, which collects the numbered columns
 * of a floor's StdClimbingTowerIntelligence row.
 */
#include "state/activities/tower/TowerFloor.h"

#include "resources/GamePathHelper.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>

namespace {

// The values of "Theenemy1", "Theenemy2", … up to the first one below 1.
std::vector<std::uint32_t> ReadList(const StdClimbingTower& floor, const std::string& column) {
  std::vector<std::uint32_t> list;
  const auto* row = GetMetaData<StdClimbingTowerIntelligence>(floor.ID);
  // `row` is the loop's condition, so a floor without such a row gives an empty list. The values
  // 12, 15, 0, 18 give 12, 15, as a gap ends the list.
  for (int i = 1; row; ++i) {
    const int one = row->GetIntProperty(column + std::to_string(i));
    if (one < 1) break;
    list.push_back(std::uint32_t(one));
  }
  return list;
}

}  // namespace

std::vector<const StdClimbingTower*> TowerFloor::All() {
  std::vector<const StdClimbingTower*> all;
  for (const StdClimbingTower& floor : GetMetaDataMap<StdClimbingTower>()) all.push_back(&floor);
  std::ranges::sort(all, {}, &StdClimbingTower::ID);
  return all;
}
const StdClimbingTower* TowerFloor::Selected() {
  return GetMetaData<StdClimbingTower>(PVEDataManager::Ins().mCurSelectClimbTower);
}
bool TowerFloor::IsOpen(const StdClimbingTower& floor) {
  const PVEDataManager& tower = PVEDataManager::Ins();
  // Floor 1 has none below it to win, so it is open from the start; floor 5 opens once 4 is
  // complete.
  return floor.ID == 1 || tower.isComplete(floor.ID) || tower.isComplete(floor.ID - 1);
}
std::vector<std::uint32_t> TowerFloor::Enemies(const StdClimbingTower& floor) { return ReadList(floor, "Theenemy"); }
bool TowerFloor::IsGood(const StdClimbingTower& floor, int vehicleType) {
  return std::ranges::count(ReadList(floor, "recommendedVehicle"), std::uint32_t(vehicleType)) > 0;
}
std::string TowerFloor::Picture(const std::string& name) {
  return GamePathHelper::GetClimbTowerBackGroundIcon(name.empty() ? "tp_scdk_bgt3b" : name);
}
