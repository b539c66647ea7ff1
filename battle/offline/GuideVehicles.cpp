/*
 * Puts the tutorial's scenery and vehicles into the arena and gives the script the means to drive,
 * fire and aim. Wrecks, player and enemies are all made by Create, which numbers them and reports
 * through callbacks when their resources are there; the callbacks set life and place. Loading the
 * player's vehicle also starts the offline lockstep engine. Drive, TriggerSkill and LookAt then
 * act on vehicles made this way.
 */
#include "battle/offline/GuideVehicles.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/offline/GuidePlaces.h"
#include "battle/vehicle/ActorProperty.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"
#include "scene/camera/CameraFallow.h"
#include "scene/effects/ParticleManager.h"
#include "tables/rows_battle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <memory>

using engine::Vec3;
using namespace GuidePlaces;

namespace {

constexpr int kOwnCamp = 0, kEnemyCamp = 1;
constexpr int kWreckPaint = 10003;  // StdPaint; without that row, wrecks keep the paint that they were built with

// The table's values for one of the two opponents.
struct Fighter {
  // A missing row leaves row null; the getters then give an empty name, 10000 hit points and paint
  // 1101.
  explicit Fighter(int vehicle) : row(GetMetaData<StdArenaGuideDamage>(vehicle)) {}
  std::string Name() const { return row ? L(row->name) : std::string(); }
  int Hp() const { return row ? row->hp : 10000; }
  int Paint() const { return row ? row->painted : 1101; }
  const StdArenaGuideDamage* row;
};

void SetLife(VehicleBase& vehicle, int most, int now) {
  vehicle.SetMaxHp(most);
  vehicle.SetHp(now);
}

void Place(VehicleBase& vehicle, Vec3 at, float angle, float fireAngle) {
  vehicle.SetLogicPosition(at);
  vehicle.SetLogicAngle(angle);
  vehicle.SetInitFireAngle(fireAngle);
  vehicle.SynVheicleStateImmediate(0);
}

// Prepares the engine for a single player. InitVehicle runs it before it sets the vehicle up, and
// reports NewPlayerLoadOver only afterwards.
void StartEngine() {
  LockStepManager& engine = LockStepManager::Instance();
  engine.PlayOffline();
  engine.NewPlayerJoin();
  LockStepManager::SetMaxPlayerCount(1);
  engine.PrepareGame(0, LockStepManager::FirstLockStepTurnID, kGameFrameMs, 0);
}

void DriveByItself(VehicleBase& vehicle) {
  if (ActorProperty* properties = vehicle.GetActorProperty()) properties->SetActorProperty(ActPropDef::ControlType, 1);
}

}  // namespace

// A callback must come for each vehicle, since the loading count in CreateBurnVehicle and the step
// after InitVehicle wait for it. `failed` serves both a vehicle that can't be created, in which
// case the result is empty, and one whose resources don't load.
Ref<VehicleBase> GuideVehicles::Create(NewVehicle made, int paint, TFunctionCallback<VehicleBase&> loaded,
                                       VoidFunctionCallback failed) {
  made.VehicleID = VEHICLE_ID++;
  made.PaintIDs = {{.stdID = std::uint32_t(paint)}};
  made.bShowBattleUI = false;
  made.ResFinishedCallback = {*this,
                              [loaded, failed](Ref<VehicleBase> vehicle) { vehicle ? loaded(*vehicle) : failed(); }};
  const Ref<VehicleBase> vehicle = arena_.CreateRemoteVehicle(std::move(made));
  if (!vehicle) failed();
  return vehicle;
}

// ---- scenery

void GuideVehicles::CreateDamagedEffect() {
  for (const StdGuideDamagedEffect& row : GetMetaDataMap<StdGuideDamagedEffect>()) {
    Vec3 at = FormStringToVector3(row.pos);
    GameActor::SampleTerrainHeight(at, at.y, 0, false, true);
    if (!row.effect_res.empty()) ParticleManager::Spawn(Play_Loop, row.effect_res, at + Vec3{0, 0.2f, 0});
  }
}

void GuideVehicles::CreateBurnVehicle(VoidFunctionCallback finished) {
  const auto& rows = GetMetaDataMap<StdBurnRazi>();
  // With no rows nothing would ever count down, and the player's vehicle would not be loaded.
  if (rows.empty()) return finished();
  // Shared, since the callbacks can run after this function has returned. It starts at the full
  // number, so with 3 wrecks the third report calls `finished`, in whatever order they come.
  const auto left = std::make_shared<std::size_t>(rows.size());
  const VoidFunctionCallback oneLess{*this, [left, finished] {
                                       if (--*left == 0) finished();
                                     }};
  for (const StdBurnRazi& row : rows) {
    // row is captured by reference into the table, which must therefore stay loaded until the
    // wreck is.
    const auto wreck = [&row, oneLess](VehicleBase& vehicle) {
      constexpr int kLife = 1000;
      const Vec3 angles = FormStringToVector3(row.rot);  // hull, turret, gun
      SetLife(vehicle, kLife, 1);
      Place(vehicle, FormStringToVector3(row.pos), angles.x, angles.y);
      vehicle.SetFireYawAngle(angles.z);
      vehicle.OnDie(0, false, 0);
      oneLess();
    };
    // oneLess is also the failure callback: a wreck that can't load must not hold up the player.
    Create({.ArenaCamp = kOwnCamp, .StdVehicleID = row.vehicle_id}, kWreckPaint, wreck, oneLess);
  }
}

// ---- the player

void GuideVehicles::InitVehicle(VoidFunctionCallback finished) {
  const Fighter own(kOwn);
  const auto loaded = [own, finished](VehicleBase& vehicle) {
    StartEngine();
    const Vec3 start = GetCreatePos(POS_ID::CGStartPos);
    const float ahead = GameUtil::GetLineAngle(start, GetCreatePos(POS_ID::SelfMoveTo));
    SetLife(vehicle, own.Hp(), own.Hp());
    Place(vehicle, start, ahead, ahead);
    vehicle.EnabledAimedTargetBodyCenter = true;
    vehicle.HelperCollimationAimed = true;
    vehicle.CanFireRotate = false;
    DriveByItself(vehicle);
    if (const auto& camera = vehicle.GetCameraFallow()) camera->ProcessorGuideStartCameraZoomFactor();
    LockStepManager::Instance().NewPlayerLoadOver();
    finished();
  };
  // `finished` is also the failure callback. If Create returns nothing, PlayStartCGVideo finds
  // SelfVehicler empty and ends the tutorial.
  SelfVehicler = Create({.ArenaCamp = kOwnCamp, .Name = own.Name(), .StdVehicleID = kOwn, .LocalPlayer = true},
                        own.Paint(), {*this, loaded}, finished);
}

// ---- enemies

Ref<VehicleBase> GuideVehicles::CreateGuideVehicle(Vec3 Pos, float Angle, float FireAngle) {
  const Fighter enemy(kEnemy);
  return Create({.ArenaCamp = kEnemyCamp, .Name = enemy.Name(), .StdVehicleID = kEnemy}, enemy.Paint(),
                {*this,
                 [=](VehicleBase& vehicle) {
                   SetLife(vehicle, enemy.Hp(), enemy.Hp());
                   Place(vehicle, Pos, Angle, FireAngle);
                   DriveByItself(vehicle);
                 }},
                {});
}

// ---- driving, firing and aiming

void GuideVehicles::Drive(VehicleBase& vehicle, EMovementOpeation op) {
  const EMovementOpeation now = vehicle.IsMoveForward()    ? Movement_Forward
                                : vehicle.IsMoveBackward() ? Movement_Backward
                                                           : Movement_None;
  // An order that is already being carried out does nothing, so it may be repeated each frame.
  if (now != op)
    MoveProcessor::Instance().ProcessMovementOperator(vehicle, op, now, ShiftDir_None, ShiftDir_None,
                                                      EMoveSpeedFlag::None, EMoveSpeedFlag::None);
}

bool GuideVehicles::TriggerSkill(VehicleBase& vehicle, int SkillIndex, Vec3 at) {
  const auto skill = vehicle.SkillManager().GetSkillByIndex(SkillIndex);
  if (!skill) return false;
  const int turn = LockStepManager::Instance().GameTurn();
  skill->OnServerTriggerSkill(
      {.at = at, .target = -1, .preTurn = turn, .curTurn = turn, .TriggerTime = NetSubsystem::GetClientMTime()});
  return true;
}

void GuideVehicles::LookAt(VehicleBase& vehicle, Vec3 at, float seconds) {
  constexpr float kSpeed = 5;
  const Vec3 way = at - vehicle.GetCameraTargetPosition(true);
  // The second argument is a length and never negative, so the pitch stays between -90 and 90: 3
  // up over 30 ahead gives about 5.7 degrees.
  const float pitch = trig::Atan2(way.y, GameUtil::DistanceWithoutY(way)) * trig::kDegrees;
  // Closes a share of the remaining angle each frame: at 0.02 s it is 5 * 0.02 = 0.1, so 30
  // degrees left become 27, then 24.3. The view slows down as it nears the target.
  vehicle.SetCameraFollowAngle(GameUtil::Angle0To360(
      GameUtil::LerpAngle(vehicle.GetCameraFollowAngle(), GameUtil::GetVectorAngle(way), kSpeed * seconds)));
  vehicle.SetCameraFollowYawAngle(GameUtil::LerpAngle(vehicle.GetCameraFollowYawAngle(), pitch, kSpeed * seconds));
}
