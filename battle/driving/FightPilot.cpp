/*
 * Plays for the player, mostly through simulated keys and mouse movement. The console command sets
 * two switches, and Step then registers itself for frame after frame while there is a local
 * vehicle and aiming is on. Each step chooses an enemy, turns the view to it, asks Course for the
 * turn towards the next point of the path, and holds or releases keys to match.
 */
#include "battle/driving/FightPilot.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "battle/ai/AimingNodes.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/parts/AimedEnemy.h"
#include "battle/movement/PathFinder.h"
#include "battle/vehicle/MiddleOf.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/aiming/VehicleCollimation.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/util/Geometry.h"
#include "engine/math/trig.h"
#include "scene/camera/CameraView.h"

#include <algorithm>
#include <string>
#include <vector>

using engine::Vec3;

void FightPilot::RegisterCommand() {
  // No argument drives and aims, "off" ends both, and any other word only aims.
  GameManager::GetSubsystem<ConsoleSubSystem>()->RegisterCommand(
      "Fight", "[aim|off]: the player's vehicle drives to the nearest enemy and fires, or only aims",
      [](const std::string& how) { Ins().Start(how.empty(), how != "off"); });
}

void FightPilot::Start(bool drive, bool aim) {
  drives = drive;
  aims = aim;
  // A command given during a run just changes the switches; a second call of Step would register a
  // second chain of frames.
  if (aims && !std::exchange(runs, true)) Step();
}

void FightPilot::Step() {
  constexpr float kReach = 110, kNear = 45, kStraight = 8;  // m, m, degrees
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  // The step that ends a run still goes on below: without an enemy, the held keys are released.
  runs = own && aims;
  if (runs) GameManager::GetSubsystem<TimerSubsystem>()->RegisteFrame({this, &FightPilot::Step});
  const bool fights = own && arena->IsGameReady() && !own->IsDie();
  if (!fights) moves = false;  // it stands after the respawn
  const auto [enemy, far] = fights && aims ? Choose(*arena, *own) : Enemy{};
  if (enemy) Aim(*own, *enemy);
  const bool goes = enemy && drives && far > kNear;
  const float turn = goes ? Course(*own, enemy->GetPosition()) : 0;
  keys.Hold("left-button", enemy && drives && far < kReach && AimedEnemy() == enemy);
  keys.Hold("a", turn < -kStraight);
  keys.Hold("d", turn > kStraight);
  // The throttle stays where it is set, so taps are sent only when `goes` changes. Two, because
  // full throttle can be two steps from stop, with half between.
  if (fights && std::exchange(moves, goes) != goes)
    for (int i = 0; i < 2; ++i) engine::PlayInput(goes ? "key w tap" : "key s tap");
}

// The nearest one. Those behind walls count as farther away: it drives until it sees them.
FightPilot::Enemy FightPilot::Choose(const GameArenaManager& arena, const VehicleBase& own) {
  Enemy enemy;
  for (const auto& [id, other] : arena.GetAllVehicles()) {
    if (other.get() == &own || other->IsTeam() || other->IsDie()) continue;
    constexpr float kHidden = 150;  // m
    const bool hidden = IsCovered(own, *other) || other->GetVehicleView() != View_InView || other->HideInGrassViewFlag;
    // A hidden enemy 20 m away counts as 170 m, so a visible one at 160 m comes first. The result
    // keeps the addition, which alone exceeds kReach, so Step never fires at a hidden enemy.
    const float far = GameUtil::DistanceWithoutY(own.GetPosition(), other->GetPosition()) + (hidden ? kHidden : 0);
    if (!enemy.vehicle || far < enemy.far) enemy = {other.get(), far};
  }
  return enemy;
}

// Moves the mouse, or the aim assist would hold the view where it is. With touch controls that would end them.
void FightPilot::Aim(VehicleBase& own, const VehicleBase& enemy) {
  if (own.GetCameraAimedTarget().get() == &enemy) return;
  const Vec3 way = MiddleOf(enemy) - CameraView::Ins().CameraPosition, now = own.GetCameraRotation() * engine::kForward;
  const auto pitch = [](Vec3 v) { return trig::Asin(Normalize(v).y) * trig::kDegrees; };
  const float turn = GameUtil::DeltaAngle(GameUtil::GetVectorAngle(now), GameUtil::GetVectorAngle(way)),
              rise = pitch(way) - pitch(now);
  if (!PlayedByFingers::Now()) return void(engine::PlayInput(Format("look {0} {1}", turn, rise)));
  constexpr float kFollows = 0.2f;
  // Adds a fifth of the difference per step, so the view eases in: 50 degrees to go adds 10 now.
  own.SetCameraFollowAngle(own.GetCameraFollowAngle() + kFollows * turn);
  own.SetCameraFollowYawAngle(GameUtil::Signed180(own.GetCameraFollowYawAngle()) + kFollows * rise);
  own.GetVehicleCollimation().ResetCollimation();
}

// Degrees to turn to the right for the next point on the way there.
float FightPilot::Course(const VehicleBase& own, Vec3 goal) {
  constexpr double kPlans = 1;   // s
  constexpr float kReached = 5;  // m
  const Vec3 here = own.GetPosition();
  // The path is searched at most about once a second; in between, the angle to the stored point is
  // still measured anew from the current position.
  if (Clock::Now() > planned + kPlans) {
    planned = Clock::Now();
    const std::vector<Vec3> path = PathFinder::OfBattle().Find(here, goal, {});
    // Skips points the vehicle has practically reached: with points 2, 4 and 9 m away it takes the
    // third. If none is left, or there is no path, it heads straight for the goal.
    const auto point =
        std::ranges::find_if(path, [&](Vec3 at) { return GameUtil::DistanceWithoutY(at, here) > kReached; });
    next = point == path.end() ? goal : *point;
  }
  return GameUtil::DeltaAngle(own.GetAngle(), GameUtil::GetLineAngle(here, next));
}
