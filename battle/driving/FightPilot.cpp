#include "battle/driving/FightPilot.h"

#include "base/Clock.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/movement/PathFinder.h"
#include "battle/vehicle/MiddleOf.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/util/Geometry.h"
#include "engine/input_script.h"
#include "scene/camera/CameraView.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

using engine::Vec3;

void FightPilot::RegisterCommand() {
  GameManager::GetSubsystem<ConsoleSubSystem>()->RegisterCommand(
      "Fight", "[aim|off]: the player's vehicle drives to the nearest enemy and fires, or only aims",
      [](const std::string& how) { Ins().Start(how.empty(), how != "off"); });
}

void FightPilot::Start(bool drive, bool aim) {
  drives = drive;
  aims = aim;
  if (aims && !std::exchange(runs, true)) Step();
}

void FightPilot::Hold(const char* key, bool& held, bool down) const {
  if (std::exchange(held, down) != down) engine::PlayInput(std::string("key ") + key + (down ? " down" : " up"));
}

void FightPilot::Step() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  if (!own || !aims) {
    Hold("left-button", fires, false);
    Hold("a", left, false);
    Hold("d", right, false);
    runs = moves = false;
    return;
  }
  GameManager::GetSubsystem<TimerSubsystem>()->RegisteFrame({this, &FightPilot::Step});
  if (!arena->IsGameReady() || own->IsDie()) {
    moves = false;
    return Hold("left-button", fires, false);
  }
  // Those whom it sees before those behind walls, and the nearest of them.
  Ref<VehicleBase> enemy;
  float least = 1e9f;
  for (const auto& [id, other] : arena->GetAllVehicles()) {
    if (other.get() == own.get() || other->IsTeam() || other->IsDie()) continue;
    constexpr float kHidden = 150;  // m
    const bool hidden = other->VehicleBlocked || other->GetVehicleView() != View_InView || other->HideInGrassViewFlag;
    const float far = GameUtil::DistanceWithoutY(own->GetPosition(), other->GetPosition()) + (hidden ? kHidden : 0);
    if (far >= least) continue;
    least = far;
    enemy = other.get();
  }
  if (!enemy) return;
  Aim(*own, *enemy);
  constexpr float kReach = 110, kNear = 45;  // m
  if (!drives) return;
  Hold("left-button", fires, least < kReach && own->GetCameraAimedTarget() == enemy);
  Drive(*own, enemy->GetPosition(), least > kNear);
}

void FightPilot::Aim(VehicleBase& own, const VehicleBase& enemy) const {
  constexpr float kFollows = 0.2f;
  const Vec3 way = MiddleOf(enemy) - CameraView::Ins().CameraPosition, now = own.GetCameraRotation() * engine::kForward;
  const auto pitch = [](Vec3 v) { return std::asin(std::clamp(Normalize(v).y, -1.f, 1.f)) * trig::kDegrees; };
  const float turn = GameUtil::DeltaAngle(GameUtil::GetVectorAngle(now), GameUtil::GetVectorAngle(way));
  own.SetCameraFollowAngle(own.GetCameraFollowAngle() + kFollows * turn);
  own.SetCameraFollowYawAngle(GameUtil::Signed180(own.GetCameraFollowYawAngle()) +
                              kFollows * (pitch(way) - pitch(now)));
}

void FightPilot::Drive(const VehicleBase& own, Vec3 goal, bool goes) {
  constexpr double kPlans = 1;                  // s
  constexpr float kReached = 5, kStraight = 8;  // m; degrees
  const Vec3 here = own.GetPosition();
  if (Clock::Now() > planned + kPlans) {
    planned = Clock::Now();
    const std::vector<Vec3> path = PathFinder::OfBattle().Find(here, goal, {});
    const auto point =
        std::ranges::find_if(path, [&](Vec3 at) { return GameUtil::DistanceWithoutY(at, here) > kReached; });
    next = point == path.end() ? goal : *point;
  }
  if (std::exchange(moves, goes) != goes)
    for (int i = 0; i < 2; ++i) engine::PlayInput(goes ? "key w tap" : "key s tap");
  const float turn = GameUtil::DeltaAngle(own.GetAngle(), GameUtil::GetLineAngle(here, next));
  Hold("a", left, goes && turn < -kStraight);
  Hold("d", right, goes && turn > kStraight);
}
