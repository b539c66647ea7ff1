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
const StdClimbingTower* Selected();                                 // the floor that is selected on the screen, or null
bool IsOpen(const StdClimbingTower& floor);                         // the floor is won, or is the next one to win
std::vector<std::uint32_t> Enemies(const StdClimbingTower& floor);  // StdVehicle
bool IsGood(const StdClimbingTower& floor, int vehicleType);        // whether this type is recommended
std::string Picture(const std::string& name);  // the picture's path; the default picture if `name` is empty

}  // namespace TowerFloor

// The recommended types of vehicles for a floor: TowerRecommended.ui.
class RecommendVehicle : public LooseCell<const StdClimbingTower*> {
public:
  using LooseCell::LooseCell;
  void ReloadDatas(const StdClimbingTower* floor) override;
};

// An enemy vehicle of a floor.
class TOCInfoVehicle : public LooseCell<std::uint32_t> {
public:
  using LooseCell::LooseCell;
  void ReloadDatas(std::uint32_t vehicle) override;
};
