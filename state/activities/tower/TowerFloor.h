#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct StdClimbingTower;

// Data of the tower's floors.
namespace TowerFloor {

std::vector<const StdClimbingTower*> All();  // from the lowest floor up
const StdClimbingTower* Selected();          // the floor that is selected on the tower's screen, or null
bool IsOpen(const StdClimbingTower& floor);  // the floor is won, or is the next one to win
std::vector<std::uint32_t> Enemies(const StdClimbingTower& floor);  // StdVehicle
bool IsGood(const StdClimbingTower& floor, int vehicleType);        // whether this type is recommended
std::string Picture(const std::string& name);  // the picture's path; the default picture if `name` is empty

}  // namespace TowerFloor
