#pragma once

#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

#include <cstdint>
#include <string>
#include <vector>

struct StdClimbingTower;

// Data of a floor for the tower's screens.
namespace TowerFloor {

std::vector<const StdClimbingTower*> All();                         // from the lowest floor up
const StdClimbingTower* Selected();                                 // that the player looks at; null: none
bool IsOpen(const StdClimbingTower& floor);                         // the floor is won, or is the next one to win
std::vector<std::uint32_t> Enemies(const StdClimbingTower& floor);  // StdVehicle
bool IsGood(const StdClimbingTower& floor, int vehicleType);        // this kind of vehicles is recommended there
std::string Picture(const std::string& name);  // the picture's path; the default picture if `name` is empty

}  // namespace TowerFloor

// The kinds of vehicles that are good there: TowerRecommended.ui.
class RecommendVehicle : public LooseCell<const StdClimbingTower*> {
public:
  using LooseCell::LooseCell;
  void ReloadDatas(const StdClimbingTower* floor) override;
};

// An enemy on it.
class TOCInfoVehicle : public LooseCell<std::uint32_t> {
public:
  using LooseCell::LooseCell;
  void ReloadDatas(std::uint32_t vehicle) override;
};
