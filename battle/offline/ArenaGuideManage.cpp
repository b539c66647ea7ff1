/*
 * Runs a guided battle as a script of numbered steps. SetGuidStep enters a step: it sets the
 * controls, the task and the officer's text, then calls the step's enter function; PreUpdate calls
 * its frame function from then on. A step ends when a text or timer runs out, when a frame
 * function sees its goal reached, or when OnBulletDestory counts a hit. The steps share members
 * such as the drive target, accTime_ and the two enemies, so a step can depend on what an earlier
 * one has left there.
 */
#include "battle/offline/ArenaGuideManage.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/parts/AimedEnemy.h"
#include "battle/hud/parts/HudSound.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/offline/GuidePlaces.h"
#include "battle/offline/GuideStageEvent.h"
#include "battle/offline/GuideTaskUI.h"
#include "battle/vehicle/MiddleOf.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/aiming/DrivingGuide.h"
#include "battle/weapons/bullets/BattleBulletBase.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "core/util/EffectRandom.h"
#include "core/util/Geometry.h"
#include "io/input/CameraInput.h"
#include "io/input/Joystick.h"
#include "scene/camera/CameraView.h"
#include "tables/constants.h"
#include "tables/rows_battle.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "widgets/UIHelper.h"
#include "widgets/dialogs/GuideDialogData.h"

#include <algorithm>

using enum BattleAction;
using engine::Vec3;
using GameUtil::DistanceWithoutY;
using GuidePlaces::GetCreatePos;

namespace {

// The controls that a step enables; all others are disabled.
enum Gate : std::uint32_t {
  kThrottle = 1,
  kBrake = 2,
  kTurn = 4,
  kDrive = kThrottle | kBrake | kTurn,
  kFire = 8,
  kSecond = 16,
  kScope = 32,
  // Not part of kAll, because kView opens this axis too.
  kViewRight = 64,
  kView = 128,
  kAll = kDrive | kFire | kSecond | kScope | kView,
};

// Used for the player's arrival in IsThere and for the ends of the enemy's way in Patrol.
constexpr float kNear = 5;  // metres
constexpr int kMainGun = 0, kSecondGun = 1, kMissile = 2;

}  // namespace

// A row of the script: which controls are enabled, what the officer says (StdGuideDialogue) and after which delay, what
// happens at the start and in each frame, and the player's task: a text and its actions, of which touch controls use
// the first. Without a text, the action's button is only marked. The end of the officer's text starts the next step;
// steps without one call ExecuteNextGuide.
struct ArenaGuideManage::Step {
  int number;
  std::uint32_t open = 0;
  int talk = 0;
  float talkAfter = 0;  // s
  void (ArenaGuideManage::*enter)() = nullptr;
  void (ArenaGuideManage::*frame)() = nullptr;
  const char* task = nullptr;
  std::initializer_list<BattleAction> actions = {};
};

// The rows must stay sorted by number, because they are found by binary search. ShowTarget,
// MissileComes, FindEnemy, Target and OnBulletDestory name some numbers directly, so renumbering a
// row means changing them as well.
const ArenaGuideManage::Step ArenaGuideManage::kSteps[] = {
    // clang-format off
    {30003, 0, 0, 0, &ArenaGuideManage::DriveIn, &ArenaGuideManage::DrivingIn},
    {30010, 0, 30001, 2.5f},
    {30011, kThrottle, 0, 0, &ArenaGuideManage::ShowTarget, &ArenaGuideManage::WaitForPush, "ID_ArenaGuide_Drive", {Forward}},
    {30012, kThrottle, 0, 0, nullptr, &ArenaGuideManage::DriveThere, "ID_ArenaGuide_Drive", {Forward}},
    {30013, 0, 30002, 0, &ArenaGuideManage::Stand},
    {30014, kDrive, 0, 0, &ArenaGuideManage::ShowTarget, &ArenaGuideManage::TurnThere, "ID_ArenaGuide_Turn", {Left, Right}},
    {30015, 0, 0, 0, &ArenaGuideManage::FirstEnemy},
    {30016, 0, 30004, 2},
    {30017, 0, 0, 0, nullptr, &ArenaGuideManage::TakeCover},
    {30018, 0, 30005, 0.5f},
    {30019, 0, 0, 0, &ArenaGuideManage::ExecuteNextGuide},
    {30020, kViewRight, 0, 0, &ArenaGuideManage::FindEnemy, &ArenaGuideManage::TurnGun, "ID_ArenaGuide_Aim", {Aim}},
    {30021, 0, 30007, 0, nullptr, &ArenaGuideManage::AimAtEnemy},
    {30022, kFire, 0, 0, nullptr, &ArenaGuideManage::AimAtEnemy, "ID_ArenaGuide_Fire", {Fire}},
    {30023, 0, 30008, 1.7f, nullptr, &ArenaGuideManage::AimAtEnemy, nullptr, {Fire}},  // it shows how the gun reloads
    {30024, kSecond, 0, 0, &ArenaGuideManage::TakeSecondWeapon, &ArenaGuideManage::SecondWeapon},
    {30025, 0, 30009, 0, nullptr, &ArenaGuideManage::AimAtEnemy},
    {30026, kScope, 0, 0, nullptr, &ArenaGuideManage::LookThroughScope, "ID_ArenaGuide_Scope", {Scope}},
    {30027, kFire, 0, 0, &ArenaGuideManage::FirstWeapon, &ArenaGuideManage::AimAtEnemy, "ID_ArenaGuide_Finish", {Fire}},
    {30028, 0, 30010, 3, &ArenaGuideManage::LeaveScope},
    {30029, 0, 0, 0, &ArenaGuideManage::SecondEnemy, &ArenaGuideManage::GetReady},
    {30030, 0, 0, 0, &ArenaGuideManage::MissileComes, &ArenaGuideManage::GetReady},
    {30031, 0, 0, 0, &ArenaGuideManage::MissileComes, &ArenaGuideManage::GetReady},
    {30032, 0, 30011, 0, nullptr, &ArenaGuideManage::GetReady},
    {30033, kDrive, 0, 0, &ArenaGuideManage::ShowTarget, &ArenaGuideManage::WaitForPush, "ID_ArenaGuide_Elude", {Forward}},
    {30034, kDrive, 0, 0, &ArenaGuideManage::FireMissile, &ArenaGuideManage::Evade, "ID_ArenaGuide_Elude", {Forward}},
    {30035, 0, 30012, 0, &ArenaGuideManage::MissileOver},
    {30036, 0, 30013, 0.8f, &ArenaGuideManage::NextShot},
    {30037, kAll, 0, 0, &ArenaGuideManage::FightAlone, &ArenaGuideManage::Patrol, "ID_ArenaGuide_Fight"},
    {30038, 0, 30014, 3},
    {30039, 0, 0, 0, &ArenaGuideManage::DriveOff, &ArenaGuideManage::DrivingOff},
    {30040, 0, 0, 0, &ArenaGuideManage::End},
    // clang-format on
};

// The locks are kept in the shared DrivingGuide and CameraInput, not in this object. Without this
// they would outlast the guide and leave the controls disabled.
ArenaGuideManage::~ArenaGuideManage() {
  DrivingGuide::Ins().IsGuidePause = false;
  Open(kAll);
}

// ---- steps

const ArenaGuideManage::Step& ArenaGuideManage::Current() const {
  // The cap keeps the search from ending behind the table, as long as kLast isn't above the last
  // row's number.
  return *std::ranges::lower_bound(kSteps, std::min(curGuideStep_, kLast), {}, &Step::number);
}

void ArenaGuideManage::SetGuidStep(int step) {
  // Some step numbers don't exist: take the next one.
  const auto next = std::ranges::lower_bound(kSteps, step, {}, &Step::number);
  // A number above the last row leaves the current step running.
  if (next == std::end(kSteps)) return;
  curGuideStep_ = next->number;
  stepTime_ = 0;
  // Target counts blocked shots for each step anew.
  blocked_ = 0;
  StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Arean_Step_Update), curGuideStep_);
  Open(next->open);
  ShowTask({next->task, next->actions, next->actions.size() ? *next->actions.begin() : Aim});
  if (next->talk) Talk(next->talk, next->talkAfter);
  // This has to stay last: an enter function may itself change the step, as FindEnemy does, and
  // anything done after it would then overwrite the setup of the newer step.
  if (next->enter) (this->*next->enter)();
}

void ArenaGuideManage::Talk(int row, float delay) {
  UIHelper::ShowGuideDialog(GuideDialogDataHelper::GetGuideDialogData(row),
                            {*this,
                             [this, step = curGuideStep_] {
                               // The step may have changed while the officer was talking, for
                               // example through a hit. A late end of the text must not skip the
                               // newer step.
                               if (curGuideStep_ == step) ExecuteNextGuide();
                             }},
                            delay);
}

// Like the end of a text, the timer counts only if the step in which it was started is still
// running.
void ArenaGuideManage::NextAfter(double seconds) {
  TimerSubsystem::After(seconds, {*this, [this, step = curGuideStep_] {
                                    if (curGuideStep_ == step) ExecuteNextGuide();
                                  }});
}

void ArenaGuideManage::ShowTask(const GuideTaskUI::Task& task) {
  if (const auto panel = Hud<GuideTaskUI>()) panel->ShowTask(task);
}

void ArenaGuideManage::Open(std::uint32_t gates) {
  const auto closed = [gates](std::uint32_t gate) { return (gates & gate) == 0; };
  DrivingGuide& guide = DrivingGuide::Ins();
  guide.IsForbidJoystickUp = guide.IsForbidKeyCodeDownW = closed(kThrottle);
  guide.IsForbidJoystickDown = guide.IsForbidKeyCodeDownS = closed(kBrake);
  guide.IsForbidKeyCodeA = guide.IsForbidKeyCodeD = closed(kTurn);
  guide.IsForbidSkill = {closed(kFire), closed(kSecond), closed(kView)};
  guide.IsForbidKickOff = closed(kScope);
  // FindEnemy sets this after Open, in its enter function, so the value holds for that step alone
  // and the next call of Open removes it.
  guide.RightSlideFireRotate.reset();
  CameraInput& camera = CameraInput::Ins();
  camera.BlockCameraAxisLeft = camera.BlockCameraAxisUp = camera.BlockCameraAxisDown = camera.BlockCameraAxisZ =
      closed(kView);
  // Either bit opens this axis. With kViewRight alone, as in step 30020, the view can turn right
  // while the other directions and the zoom stay blocked.
  camera.BlockCameraAxisRight = closed(kView | kViewRight);
}

// Pauses the battle: no movement, no shells, no engine sound.
void ArenaGuideManage::SetGuidePause(bool pause) {
  // Frame functions call this again and again with the same value; only a change may reach the
  // LockStepManager and the vehicles.
  if (std::exchange(guidePause_, pause) == pause) return;
  DrivingGuide::Ins().IsGuidePause = pause;
  for (const auto& [id, vehicle] : GameArenaManager::Manager()->GetAllVehicles())
    if (VehicleVisual* visual = vehicle->GetVehicleVisual()) visual->EnabledMoveingMoveEffect = !pause;
  if (pause)
    LockStepManager::Instance().Pause();
  else
    LockStepManager::Instance().Resume();
}

void ArenaGuideManage::PreUpdate(float seconds) {
  // The frame functions use Own() without checking it, so none may run before the player's vehicle
  // exists.
  if (!Vehicles.SelfVehicler || !curGuideStep_) return;
  seconds_ = seconds;
  stepTime_ += seconds;
  // Set anew before each frame function. Those that aim the gun themselves clear it, and the lock
  // returns by itself once they no longer run.
  Own().LockCameraViewToFireTarget = true;
  if (const auto frame = Current().frame) (this->*frame)();
}

// ---- driving

void ArenaGuideManage::DriveIn() {
  RunTo(GetCreatePos(POS_ID::CGEndPos));
  Own().IgnoreMoveDelta = true;
}

// Past wrecks and burning houses, to the place where the player takes over.
void ArenaGuideManage::DrivingIn() {
  constexpr float kStop = 3;
  GuideVehicles::Drive(Own(), Movement_Forward);
  const Vec3 way = runToTargetPos_ - Own().GetPosition();
  // Tells whether the target has been passed, in case a frame jumps over the stopping circle. With
  // the start at 0 and the target at 10, a vehicle at 6 gives 4 * 10 = 40 and drives on; at 14 it
  // gives -4 * 10 = -40 and stops, although it is 4 metres away.
  const bool behind = Dot(way, runToTargetPos_ - cachedOwnPos_) <= 0;
  if (!behind && DistanceWithoutY(way) >= kStop) return;
  GuideVehicles::Drive(Own(), Movement_None);
  Own().IgnoreMoveDelta = false;
  // Unlike NextAfter, this timer doesn't check the step, because the step ends below while the
  // timer still runs.
  TimerSubsystem::After(1.5, {*this, [this] {
                                if (const auto& camera = Own().GetCameraFallow())
                                  camera->ResetStartBeforeCameraZoomFactor();
                                Own().CanFireRotate = true;
                              }});
  TimerSubsystem::After(2, [] { GameArenaManager::ShowArenaCanvas(true); });
  ExecuteNextGuide();
}

// Starts a new measurement. IsThere needs the start, the straight distance and the path length, so
// they must be reset together with the target.
void ArenaGuideManage::RunTo(Vec3 target) {
  runToTargetPos_ = target;
  cachedOwnPos_ = lastPlace_ = Own().GetPosition();
  driven_ = 0;
  runDistance_ = DistanceWithoutY(target, cachedOwnPos_);
}

void ArenaGuideManage::ShowTarget() {
  // Steps 30011, 30014 and 30033 enter here and get one place each. Steps 30012 and 30034 go on
  // with the target of the step before them.
  RunTo(GetCreatePos(curGuideStep_ < 30014   ? POS_ID::SelfMoveTo
                     : curGuideStep_ < 30033 ? POS_ID::SelfTurnTo
                                             : POS_ID::SelfEludeTo));
  ParticleManager::RecycleParticle(targetEffect_);
  targetEffect_ = ParticleManager::Spawn(Play_Loop, "guide_target", runToTargetPos_);
  if (const auto task = Hud<GuideTaskUI>()) task->ShowPlace(runToTargetPos_);
}

// Whether the player has arrived. Also true if they have driven as far in another direction, or much farther in
// circles.
bool ArenaGuideManage::IsThere() {
  constexpr float kCircles = 3;  // times the distance
  const Vec3 at = Own().GetPosition();
  // The exchange returns the place of the previous call and stores the current one, so driven_
  // adds up the path piece by piece, including detours.
  driven_ += DistanceWithoutY(at, std::exchange(lastPlace_, at));
  // With a target 20 metres away, the player has arrived within 5 metres of it, at 20 metres from
  // the start in whatever direction, or after more than 60 metres of driving. This way nobody gets
  // stuck in the step.
  return DistanceWithoutY(at, runToTargetPos_) < kNear || DistanceWithoutY(at, cachedOwnPos_) >= runDistance_ ||
         driven_ > kCircles * runDistance_;
}

void ArenaGuideManage::Arrived() {
  ParticleManager::RecycleParticle(targetEffect_);
  if (const auto task = Hud<GuideTaskUI>()) task->ShowPlace({});
  ExecuteNextGuide();
}

void ArenaGuideManage::WaitForPush() {
  const engine::Vec2 stick = Joystick::GetPosition();
  // A push in any direction counts, not just the forward one that the task shows.
  if (stick.x == 0 && stick.y == 0) return;
  SetGuidePause(false);
  ExecuteNextGuide();
}

// The battle is paused while the player doesn't drive.
void ArenaGuideManage::DriveThere() {
  // Only the forward and backward axis counts here: a stick held exactly sideways pauses the
  // battle.
  SetGuidePause(Joystick::GetPosition().y == 0);
  if (IsThere()) Arrived();
}

// The pause lasts through the officer's text and is lifted by TurnThere in the next step.
void ArenaGuideManage::Stand() { SetGuidePause(true); }

// The battle continues when the player begins to turn.
void ArenaGuideManage::TurnThere() {
  const engine::Vec2 stick = Joystick::GetPosition();
  // Pausing and resuming have different conditions. A paused battle resumes only with a sideways
  // push, while a running one pauses only when the stick is released: pushing straight forward
  // keeps it running but doesn't start it.
  if (guidePause_ ? stick.x != 0 : stick.x == 0 && stick.y == 0) SetGuidePause(!guidePause_);
  if (guidePause_ || !IsThere()) return;
  DrivingGuide::Ins().OnStop();
  Arrived();
}

// ---- the first enemy

void ArenaGuideManage::FirstEnemy() {
  constexpr float kAskew = 40;  // degrees
  const Vec3 at = GetCreatePos(POS_ID::EnemyOneBireth);
  const float toPlayer = GameUtil::GetLineAngle(at, Own().GetPosition());
  // The first angle is wrapped into the full circle: if the player is at 30 degrees, 30 - 40 = -10
  // becomes 350.
  firstEnemy_ = Vehicles.CreateGuideVehicle(at, GameUtil::Angle0To360(toPlayer - kAskew), toPlayer);
  ExecuteNextGuide();
}

void ArenaGuideManage::TakeCover() {
  constexpr float kAgain = 3, kEnough = 11;  // s; if the player isn't hit until then, they have found cover
  accTime_ -= seconds_;
  // This has to come before the check for the enemy: if creating it has failed, nobody shoots and
  // only this limit ends the step. After a hit, OnBulletDestory ends it instead.
  if (!hit_ && stepTime_ > kEnough) return ExecuteNextGuide();
  if (hit_ || accTime_ > 0 || !firstEnemy_) return;
  // The pause starts only when the shot was triggered; otherwise the next frame tries again.
  if (GuideVehicles::TriggerSkill(*firstEnemy_, kMainGun, MiddleOf(Own()))) accTime_ = kAgain;
}

void ArenaGuideManage::FindEnemy() {
  // The step must be left here, since TurnGun uses firstEnemy_ without a check. Step 30028 is the
  // first after the fight with this enemy.
  if (!firstEnemy_) return SetGuidStep(30028);  // creating it has failed
  DrivingGuide& guide = DrivingGuide::Ins();
  guide.CacheCameraFollowAngle = Own().GetCameraFollowAngle();
  guide.RightSlideFireRotate = GameUtil::GetLineAngle(Own().GetCameraTargetPosition(true), firstEnemy_->GetPosition());
  if (const auto task = Hud<GuideTaskUI>()) task->ShowOnMap(firstEnemy_);
}

void ArenaGuideManage::TurnGun() {
  constexpr float kOnTarget = 5;  // degrees
  const float to = GameUtil::GetLineAngle(Own().GetPosition(), firstEnemy_->GetPosition());
  // DeltaAngle takes the short way round, so 358 and 2 degrees are 4 apart and count as on target.
  if (GameUtil::Abs(GameUtil::DeltaAngle(Own().GetSimFireAngle(), to)) > kOnTarget) return;
  if (const auto task = Hud<GuideTaskUI>()) task->ShowOnMap({});
  ExecuteNextGuide();
}

// While players learn to shoot, the gun aims at the enemy by itself.
void ArenaGuideManage::AimAtEnemy() {
  if (!firstEnemy_ || firstEnemy_->IsDie()) return;
  Own().LockCameraViewToFireTarget = false;
  GuideVehicles::LookAt(Own(), MiddleOf(*firstEnemy_), seconds_);
}

void ArenaGuideManage::TakeSecondWeapon() {
  bulletCount_ = 0;
  // Without a second gun there would be no hits to count, and the step would never end.
  if (!Own().SkillManager().GetSkillByIndex(kSecondGun)) ExecuteNextGuide();
}
void ArenaGuideManage::SecondWeapon() {
  AimAtEnemy();
  const auto skill = Own().SkillManager().GetSkillByIndex(kSecondGun);
  if (!skill) return;
  // Checked in each frame, as the player can change weapons at any time: the task asks for the
  // weapon button until the second gun is active, then for holding the fire button.
  if (Own().ActivedWeapon == skill->WeaponGroup())
    ShowTask({"ID_ArenaGuide_Hold", {Fire}, Weapon2});
  else
    ShowTask({"ID_Arean_Guide_Click_Skill", {Weapon2}, Weapon2});
}

void ArenaGuideManage::LookThroughScope() {
  AimAtEnemy();
  if (CameraView::Ins().bKickoffCamera) ExecuteNextGuide();
}

void ArenaGuideManage::FirstWeapon() {
  // The step before may have left the second gun active, but the enemy is to be finished with the
  // main gun.
  if (const auto skill = Own().SkillManager().GetSkillByIndex(kMainGun)) Own().ActiveWeapon(skill->WeaponGroup());
}

void ArenaGuideManage::LeaveScope() {
  // The check allows repeated calls: after a kill, OnBulletDestory already leaves the scope, and
  // step 30028 then calls this again on entry.
  if (CameraView::Ins().bKickoffCamera) VehicleLocalPlayer::LocalPlayer()->DoCameraKickoff(true);
}

// ---- the second enemy

void ArenaGuideManage::SecondEnemy() {
  const Vec3 at = GetCreatePos(POS_ID::EnemyTwoBireth);
  // The vehicle faces the left end of its way. Patrol relies on this when it drives forward to the
  // left and backward to the right.
  secondEnemy_ = Vehicles.CreateGuideVehicle(at, GameUtil::GetLineAngle(at, GetCreatePos(POS_ID::EnemyTwoMoveL)),
                                             GameUtil::GetLineAngle(at, Own().GetPosition()));
  NextAfter(1);
}

void ArenaGuideManage::MissileComes() {
  if (const auto task = Hud<GuideTaskUI>()) task->ShowMissile(true);
  PlayHudSound("missile_warning");
  NextAfter(curGuideStep_ == 30030 ? 1 : 1.5);
}

// The vehicle already turns towards the place to which the player will have to drive.
void ArenaGuideManage::GetReady() {
  constexpr float kSpeed = 45;  // degrees per second
  const float to = GameUtil::GetLineAngle(Own().GetPosition(), GetCreatePos(POS_ID::SelfEludeTo));
  // Limits the turn per frame: at 30 frames per second it is at most 45 / 30 = 1.5 degrees.
  // Several steps share this function, so the turn goes on without a break between them.
  Own().SetLogicAngle(GameUtil::Angle0To360(GameUtil::MoveTowardsAngle(Own().GetAngle(), to, kSpeed * seconds_)));
}

void ArenaGuideManage::FireMissile() {
  TimerSubsystem::After(1, {*this, [this] {
                              // The enemy is checked when the timer fires, not when it starts. The
                              // step isn't checked, so the shot comes even if the player has
                              // already arrived.
                              if (!secondEnemy_) return;
                              const Vec3 at = GetCreatePos(POS_ID::MisllileHit);
                              // If the missile can't be triggered, the main gun fires at the same
                              // place instead.
                              if (!GuideVehicles::TriggerSkill(*secondEnemy_, kMissile, at))
                                GuideVehicles::TriggerSkill(*secondEnemy_, kMainGun, at);
                            }});
}

void ArenaGuideManage::Evade() {
  if (secondEnemy_) {
    Own().LockCameraViewToFireTarget = false;
    // Only 0.4 of the frame's time is passed on, against all of it in AimAtEnemy, because the
    // player is busy driving here.
    GuideVehicles::LookAt(Own(), MiddleOf(*secondEnemy_), seconds_ * 0.4f);
  }
  DriveThere();
}

void ArenaGuideManage::MissileOver() {
  // DriveThere may have paused the battle in the same frame in which the player arrived, and none
  // of the later steps would resume it.
  SetGuidePause(false);
  DrivingGuide::Ins().OnStop();
  if (const auto task = Hud<GuideTaskUI>()) task->ShowMissile(false);
}

void ArenaGuideManage::NextShot() {
  TimerSubsystem::After(6, {*this, [this] {
                              // By the time this fires, the player may already be in the fight of
                              // step 30037 and have destroyed the enemy.
                              if (secondEnemy_ && !secondEnemy_->IsDie())
                                GuideVehicles::TriggerSkill(*secondEnemy_, kMainGun, MiddleOf(Own()));
                            }});
}

void ArenaGuideManage::FightAlone() {
  toLeft_ = true;
  // TakeCover counts accTime_ down, whereas Patrol counts it up from zero, so a value left over
  // would shift the first shot.
  accTime_ = wait_ = search_ = 0;
  Own().HelperCollimationAimed = false;
  // Only the destruction of this enemy ends the step, so without one it has to be skipped.
  if (!secondEnemy_) ExecuteNextGuide();
}

// The enemy drives back and forth, waits at both ends, and shoots around the player.
// If the player searches for long, its position is shown until they aim at it: the sign would cover its hit points.
void ArenaGuideManage::Patrol() {
  constexpr float kRest = 3, kSearch = 20;  // s
  if (!secondEnemy_ || secondEnemy_->IsDie()) return;
  VehicleBase& enemy = *secondEnemy_;
  // Aiming at the enemy for a single frame starts the search time again and so also removes the
  // sign in that frame.
  search_ = AimedEnemy() == secondEnemy_ ? 0 : search_ + seconds_;
  if (const auto task = Hud<GuideTaskUI>())
    task->ShowPlace(search_ > kSearch ? std::optional(enemy.GetPosition()) : std::nullopt);
  const Vec3 goal = GetCreatePos(toLeft_ ? POS_ID::EnemyTwoMoveL : POS_ID::EnemyTwoMoveR);
  const bool arrived = DistanceWithoutY(enemy.GetPosition(), goal) < kNear;
  GuideVehicles::Drive(enemy, arrived ? Movement_None : toLeft_ ? Movement_Forward : Movement_Backward);
  wait_ = arrived ? wait_ + seconds_ : 0;
  // After the change the enemy is no longer near its goal, so wait_ falls back to 0 in the next
  // frame, provided the two ends are more than kNear apart.
  if (wait_ > kRest) toLeft_ = !toLeft_;
  enemy.SetFireAngle(GameUtil::GetLineAngle(enemy.GetPosition(), Own().GetPosition()));

  if ((accTime_ += seconds_) < float(Constant(OtherRow::TutorialEnemyPause, 3))) return;
  accTime_ = 0;
  const int chance = FRandom::RangedRandom(EffectRandom::Ins().random, 0, 10);
  // Values from 7 select the third place, 4 to 6 the second and lower ones the first.
  const Vec3 at = GetCreatePos(chance > 6 ? POS_ID::AttackPos3 : chance > 3 ? POS_ID::AttackPos2 : POS_ID::AttackPos1);
  // The places are laid out for a player who stands at SelfEludeTo and are moved along with the
  // vehicle: if it is 5 metres north of there, the shot goes 5 metres farther north too.
  GuideVehicles::TriggerSkill(enemy, kMainGun, at + Own().GetPosition() - GetCreatePos(POS_ID::SelfEludeTo));
}

// ---- end

void ArenaGuideManage::DriveOff() {
  DrivingGuide::Ins().OnStop();
  Own().Data().SetMoveSpeed(Own().Data()[ActPropDef::MaxMoveSpeed] / 3);  // the battle ends with this drive
  Own().IgnoreMoveDelta = true;
}

void ArenaGuideManage::DrivingOff() {
  constexpr float kAhead = 2.5f, kLeast = 3;  // degrees, s
  GuideVehicles::Drive(Own(), Movement_Forward);
  Own().LockCameraViewToFireTarget = false;
  // A point far ahead in the vehicle's own direction, so that the camera swings round behind the
  // vehicle. The quarter of the frame's time below makes this a slow movement.
  const Vec3 ahead = Own().GetCameraTargetPosition(true) + GameUtil::GetAngleVector(Own().GetAngle()) * 100;
  GuideVehicles::LookAt(Own(), ahead, seconds_ * 0.25f);
  const float left = GameUtil::Abs(GameUtil::DeltaAngle(Own().GetCameraFollowAngle(), Own().GetAngle()));
  // The minimum time keeps the drive from ending at once when the camera already looks ahead.
  if (left <= kAhead && stepTime_ > kLeast) ExecuteNextGuide();
}

void ArenaGuideManage::End() { StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Aeran_Guide_End)); }

// ---- hits

// The gun aims at the first enemy by itself, but the player may have driven behind an obstacle. After some blocked
// shots, the shell hits the enemy anyway.
Ref<VehicleBase> ArenaGuideManage::Target(const BulletEnd& bullet) {
  constexpr int kPatience = 2;  // shots
  const bool learns = curGuideStep_ == 30022 || curGuideStep_ == 30024 || curGuideStep_ == 30027;
  const bool blocked = learns && bullet.shooter == Vehicles.SelfVehicler && bullet.target != firstEnemy_;
  // The counter rises only for blocked shots, since && stops before it otherwise. The first two
  // keep their own target; the third and later ones in the same step are given to the first enemy.
  return blocked && ++blocked_ > kPatience ? firstEnemy_ : bullet.target;
}

void ArenaGuideManage::OnBulletDestory(BulletEnd bullet) {
  constexpr int kSecondHits = 15;
  // Has to come before the check for a missing target, or a shell that hit no vehicle would be
  // dropped before it could be redirected.
  bullet.target = Target(bullet);
  // Shakes the camera even if the shell hit no vehicle, because the missile is aimed at a place on
  // the ground.
  if ((curGuideStep_ == 30033 || curGuideStep_ == 30034) && bullet.shooter != Vehicles.SelfVehicler)
    CameraFallow::EnableShakeEffect(0.1f, 0);
  if (!bullet.target || bullet.target->IsDie() || !bullet.shooter || !bullet.skill) return;
  const bool own = bullet.shooter == Vehicles.SelfVehicler;
  switch (curGuideStep_) {
    case 30017:
      // Only the first hit by an enemy counts. It also sets hit_, which makes TakeCover stop
      // shooting and no longer end the step by its time limit.
      if (own || std::exchange(hit_, true)) return;
      Hurt(bullet);
      return NextAfter(2);
    case 30022:
      if (!own) return;
      Hurt(bullet);
      return ExecuteNextGuide();
    case 30024:
      if (!own) return;
      Hurt(bullet);
      // Ends with the 15th hit, or earlier with a hit after which the skill's count is below 1.
      if (++bulletCount_ >= kSecondHits || bullet.skill->Count() < 1) ExecuteNextGuide();
      return;
    case 30027:
    case 30037:
      Hurt(bullet);
      // Shells of both sides do damage in these steps, but only a hit by the player can finish the
      // enemy and end the step.
      if (!own || bullet.target->GetHP() > 0) return;
      Kill(bullet);
      if (const auto task = Hud<GuideTaskUI>()) task->ShowPlace({});
      LeaveScope();
      return ExecuteNextGuide();
    default: return;
  }
}

void ArenaGuideManage::Hurt(const BulletEnd& bullet) {
  constexpr int kCannon = 1;  // StdSkill::type
  const StdVehicle* vehicle = bullet.shooter->Data().StdVehicle();
  // Damage comes from a row for the shooter's vehicle, with separate values for cannons and other
  // weapons, and not from the normal battle calculation.
  const auto* row = vehicle ? GetMetaData<StdArenaGuideDamage>(vehicle->id) : nullptr;
  const bool main = bullet.skill->SkillInfo() && bullet.skill->SkillInfo()->type == kCannon;
  const int damage = GuidePlaces::RandomDamage(!row ? "" : main ? row->mainWeapon : row->viceWeapon);
  // The player can't lose their first battle.
  const int least = bullet.target == Vehicles.SelfVehicler ? 1 : 0;
  const Ref<VehicleWeapon> gun = bullet.skill->WeaponOwner();
  // With 40 hit points left and 100 damage, the player keeps max(1, -60) = 1, while an enemy falls
  // to max(0, -60) = 0, which OnBulletDestory takes as destroyed.
  GuideStageEvent::ExecuteHpChangeLogic(*bullet.shooter, gun ? gun->EquipData().equip_id : 0, *bullet.target,
                                        std::max(least, bullet.target->GetHP() - damage));
}

void ArenaGuideManage::Kill(const BulletEnd& bullet) { GuideStageEvent::Destroy(*bullet.shooter, *bullet.target); }
