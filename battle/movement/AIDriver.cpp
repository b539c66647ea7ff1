#include "battle/movement/AIDriver.h"

#include "battle/lockstep/FrameLogicManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/MoveControlLogic.h"
#include "battle/movement/PathFinder.h"
#include "battle/movement/PathMoveLogic.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/util/Geometry.h"

namespace {

MoveControlLogic* SteeringOf(const VehicleBase& vehicle) {
  return FrameLogicManager::Instance().GetOwnerFrameLogicByType<MoveControlLogic>(vehicle);
}

// Whether it reverses to the goal: close behind it, while its front is turned to the enemy.
bool BacksOff(const VehicleBase& vehicle, engine::Vec3 goal) {
  constexpr float kNear = 30, kAskew = 60;  // metres, degrees
  const engine::Vec3 at = vehicle.Logic().position;
  const auto isWithin = [&](engine::Vec3 place, float heading) {
    return GameUtil::Abs(GameUtil::DeltaAngle(heading, GameUtil::GetLineAngle(at, place))) < kAskew;
  };
  const Ref<VehicleBase>& target = vehicle.GetAimedTarget();
  return target && !target->IsDie() && isWithin(target->GetPosition(), vehicle.Logic().angle) &&
         GameUtil::DistanceWithoutY(at, goal) < kNear && isWithin(goal, vehicle.Logic().angle + 180);
}

// How many points at the start of the path are driven in reverse: to a goal close behind, or out of a narrow passage,
// where the vehicle can't turn round.
std::size_t RollsBack(const VehicleBase& vehicle, const std::vector<engine::Vec3>& way) {
  if (way.size() == 2 && BacksOff(vehicle, way.back())) return 1;
  const PathFinder& ways = PathFinder::OfBattle();
  std::size_t narrow = 0;
  while (narrow + 1 < way.size() && ways.IsNarrow(way[narrow])) ++narrow;
  const engine::Vec3 ahead = GameUtil::GetAngleVector(vehicle.Logic().angle);
  return narrow && Dot(ahead, way[1] - way[0]) < 0 ? narrow : 0;
}

// The truck of a convoy is stronger than all others: it pushes enemies and wrecks aside, and waits for nobody on a
// bridge. It drives around friends, but not because of those who follow closely.
bool MustAvoid(const VehicleBase& vehicle, const VehicleBase& other) {
  if (!vehicle.IsEscorted()) return true;
  const engine::Vec3 way = other.Logic().position - vehicle.Logic().position;
  return vehicle.IsTeam(other) && !other.IsDie() && Dot(way, GameUtil::GetAngleVector(vehicle.Logic().angle)) > 0;
}

}  // namespace

VehicleBase* AIDriver::DrivenVehicle(int id) {
  const Battlefield* arena = Battlefield::Now();
  VehicleBase* vehicle = arena ? arena->GetVehicle(id).get() : nullptr;
  return vehicle && vehicle->IsAIController() ? vehicle : nullptr;
}

void AIDriver::DriveTo(VehicleBase& vehicle, engine::Vec3 goal) {
  MoveControlLogic* before = SteeringOf(vehicle);
  if (before && before->IsFreeingItself()) return;
  std::vector<PathFinder::Vehicle> others;
  for (const auto& [id, other] : Battlefield::Now()->GetAllVehicles())
    if (other.get() != &vehicle && MustAvoid(vehicle, *other))
      others.push_back({other->Logic().position, GameUtil::GetAngleVector(other->Logic().angle)});
  const auto& stuck = StuckPlaces::Ins().places;
  if (const auto at = stuck.find(vehicle.GetVehicleID());
      at != stuck.end() && at->second.until > GameManager::RealtimeSinceStartup())
    others.push_back({at->second.place, {}});
  std::vector<engine::Vec3> way = PathFinder::OfBattle().Find(vehicle.Logic().position, goal, others);
  if (way.size() < 2) return Stop(vehicle);
  if (before) before->FinishLogic();  // ends without braking
  const std::size_t back = RollsBack(vehicle, way);
  std::vector<float> room = PathFinder::OfBattle().RoomAlong(way);
  auto& steering = FrameLogic::CreateFrameLogic<MoveControlLogic>(vehicle, LockStepManager::Instance().GameTurn());
  steering.SetMovePath(std::move(way), back, std::move(room));
  steering.turnsOnTheSpot = !vehicle.HasRotateDirWheel;
  if (before) steering.Continue(*before);
}

void AIDriver::Stop(VehicleBase& vehicle) {
  if (MoveControlLogic* steering = SteeringOf(vehicle)) steering->Halt();
}

bool AIDriver::IsDriving(const VehicleBase& vehicle) {
  return SteeringOf(vehicle) || FrameLogicManager::Instance().GetOwnerFrameLogicByType<PathMoveLogic>(vehicle);
}
