/*
 * Finds a path around the other vehicles and gives it to a MoveControlLogic, which then does the
 * steering. No state is kept here: a vehicle counts as driving as long as it has such a logic, so
 * starting, stopping and asking all begin by looking it up. DriveTo must be called while there is
 * an arena.
 */
#include "battle/ai/AIDriver.h"

#include "battle/ai/PathFinder.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/FrameLogicManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/MoveControlLogic.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"

namespace {

MoveControlLogic* SteeringOf(const VehicleBase& vehicle) {
  return FrameLogicManager::Instance().GetOwnerFrameLogicByType<MoveControlLogic>(vehicle);
}

// So near that it keeps its front towards the enemy and rolls back.
bool IsBehind(const VehicleBase& vehicle, engine::Vec3 goal) {
  constexpr float kNear = 16, kAskew = 12;  // metres, degrees
  const engine::Vec3 way = GameUtil::Flat(goal - vehicle.Logic().position);
  // A vehicle at angle 0 has its tail at 180: a goal 10 metres away at 170 degrees is 10 off and
  // counts as behind, one at 165 is 15 off and doesn't.
  return Length(way) < kNear &&
         GameUtil::Abs(GameUtil::DeltaAngle(vehicle.Logic().angle + 180, GameUtil::GetVectorAngle(way))) < kAskew;
}

}  // namespace

VehicleBase* AIDriver::DrivenVehicle(int id) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  VehicleBase* vehicle = arena ? arena->GetVehicle(id).get() : nullptr;
  return vehicle && vehicle->IsAIController() ? vehicle : nullptr;
}

void AIDriver::DriveTo(VehicleBase& vehicle, engine::Vec3 goal) {
  std::vector<PathFinder::Other> others;
  for (const auto& [id, other] : GameArenaManager::Manager()->GetAllVehicles())
    if (other.get() != &vehicle)
      others.push_back({other->Logic().position, GameUtil::GetAngleVector(other->Logic().angle)});
  std::vector<engine::Vec3> way = PathFinder::OfBattle().Find(vehicle.Logic().position, goal, others);
  // Without a second point there is nowhere to go, so a drive already under way ends too.
  if (way.size() < 2) return Stop(vehicle);
  if (MoveControlLogic* before = SteeringOf(vehicle)) before->FinishLogic();  // it rolls on
  // Only a way of two points, with no corner between them, may be driven backwards.
  const bool back = way.size() == 2 && IsBehind(vehicle, way.back());
  FrameLogic::CreateFrameLogic<MoveControlLogic>(vehicle, LockStepManager::Instance().GameTurn())
      .SetMovePath(std::move(way), back);
}

void AIDriver::Stop(VehicleBase& vehicle) {
  if (MoveControlLogic* steering = SteeringOf(vehicle)) steering->OverLogic();
}

bool AIDriver::IsDriving(const VehicleBase& vehicle) { return SteeringOf(vehicle) != nullptr; }
