/*
 * Steers the local player's racer by playing key and look input. Start runs the first Step, and
 * each Step registers the next one until the racer is done or gone. In between, a Step shifts up,
 * picks the gate to aim at, turns the camera and holds or releases the steering keys.
 */
#include "battle/race/RacePilot.h"

#include "base/Format.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/util/Geometry.h"

void RacePilot::RegisterCommand() {
  GameManager::GetSubsystem<ConsoleSubSystem>()->RegisterCommand(
      "DriveRace", "drives the player's racer along the course, by their keys",
      [](const std::string&) { Ins().Start(); });
}

void RacePilot::Start() {
  // A second Start while driving does nothing; otherwise two chains of steps would run side by
  // side.
  if (!std::exchange(drives, true)) Step();
}

void RacePilot::Step() {
  // metres to a gate: closer, the pilot already steers for the next one, so as not to hit the masts
  constexpr float kNear = 6;
  constexpr float kStraight = 5;  // degrees
  constexpr int kTopGear = 2;
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  const RaceCourse& course = RaceRoadCheckPointManage::Ins().course;
  if (!own || !own->Race() || own->RaceCompleted || own->RaceOver || course.Points().empty()) {
    // Releases both keys and resets the gear, so that no key stays held and a later Start begins
    // afresh.
    for (const char* key : {"a", "d"}) keys.Hold(key, false);
    drives = false;
    gear = 0;
    return;
  }
  GameManager::GetSubsystem<TimerSubsystem>()->RegisteFrame({this, &RacePilot::Step});
  // Until the game is ready, steps go on but give no input.
  if (!arena->IsGameReady()) return;
  // Counts the taps, one per step, so top gear takes two steps.
  if (gear < kTopGear) {
    ++gear;
    engine::PlayInput("key w tap");
  }

  const engine::Vec3 here = own->GetPosition();
  const RacePoint last = own->Race()->LastPassedRacePointInfo();
  // Before the first gate, the course's last point stands in, and the point after it is the goal.
  const GameRacePointData* part = last ? course.PartAfter(last) : &course.Points().back();
  const auto place = [&](const RacePoint& point) { return engine::Vec3{point->Position.x, here.y, point->Position.z}; };
  engine::Vec3 goal = place(part->NextMainPointInfo);
  if (GameUtil::DistanceWithoutY(here, goal) < kNear)
    goal = place(course.PartAfter(part->NextMainPointInfo)->NextMainPointInfo);
  const float turn = GameUtil::DeltaAngle(own->GetAngle(), GameUtil::GetLineAngle(here, goal));
  // The camera looks where the racer drives.
  constexpr float kDown = -5;  // degrees
  engine::PlayInput(Format("look {0} {1}",
                           GameUtil::DeltaAngle(own->GetCameraFollowAngle(), own->GetAngle() + turn / 2),
                           kDown - GameUtil::Signed180(own->GetCameraFollowYawAngle())));
  // A turn of -12 holds a, 12 holds d, and 3 releases both, which keeps the racer from swerving on
  // a straight.
  keys.Hold("a", turn < -kStraight);
  keys.Hold("d", turn > kStraight);
}
