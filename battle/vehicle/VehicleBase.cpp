/*
 * Keeps the state of a vehicle and passes each change on to its visual, its parts and its weapons.
 * Update() runs the steps of a frame in a fixed order: movement, collision, aiming, what is shown,
 * skills and effects, the computer's driver, and the camera at the end. Destruction and respawning
 * set the flags dead_ and dies_, which many of the other steps ask. The driver's graph exists only
 * while this client computes the vehicle, and is made again from the stored file name when the
 * vehicle is handed back.
 */
#include "battle/vehicle/VehicleBase.h"

#include "base/Guard.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/MoveControlLogic.h"
#include "battle/vehicle/AIMainNode.h"
#include "battle/vehicle/KismitSubsystem.h"
#include "battle/vehicle/VehicleArmor.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/WreckSlide.h"
#include "battle/vehicle/aiming/VehicleCollimation.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/passives/ActorSKillPassiveManager.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/setting/GameSetting.h"
#include "engine/math/trig.h"
#include "net/session/NetSubsystem.h"
#include "rules/battle/BattleProps.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraFallow.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using engine::Vec3;

// Members are initialised in the order of their declaration, so the race gets a reference to a
// vehicle whose logic body doesn't exist yet. Its constructor must not use that.
VehicleBase::VehicleBase(const NewVehicle& made)
    : Name(made.Name),
      RacingVehicle(made.Race),
      vehicleId_(made.VehicleID),
      local_(made.LocalPlayer),
      root_(made.Root),
      data_(made.Row),
      race_(made.Race ? std::make_unique<VehicleRace>(*this) : nullptr) {}

// Also reached by a vehicle that was never removed with DestoryVechicle(); after that method, this
// is a second call of Clear().
VehicleBase::~VehicleBase() { logic_.Clear(); }

void VehicleBase::DestoryVechicle() {
  destroyed_ = true;
  IsFreeView = false;
  LockStepManager::Instance().RemoveOwnerRelative(vehicleId_);
  skills_.reset();
  passives_.reset();
  effects_.reset();
  ai_.reset();
  // The parts go while the vehicle's visual still exists: RaziVehicle removes that only after this
  // method has returned.
  ClearEquipments();
  logic_.Clear();
}

// ---- identity and team

bool VehicleBase::IsStaticVehicle() const {
  using enum EVehicleType;
  const EVehicleType type = GetVehicleType();
  return type == Vehicle_GunTurret || type == Vehicle_MachineGunTurret || type == Vehicle_Roadblock;
}

// The tables of older servers don't say it of any vehicle: there, all with tracks can.
bool VehicleBase::RotateLocal() const {
  const ::StdVehicle* row = data_.StdVehicle();
  const auto says = [](const ::StdVehicle& one) { return one.rotate_local != 0; };
  // A vehicle without a row or with steering wheels can't. Otherwise its own row decides as soon
  // as a single row of the table has the field set; the table is searched only if this row has 0.
  return row && !HasRotateDirWheel && (says(*row) || std::ranges::none_of(GetMetaDataMap<::StdVehicle>(), says));
}

bool VehicleBase::IsTeam() const {
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  // The followed vehicle may be another one than the player's own, so the own one counts even when
  // none is followed.
  return IsLocalVehicle() || (followed && IsTeam(*followed));
}
bool VehicleBase::IsTeamId() const {
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  // Without the test for more than 0, all vehicles that came alone would match each other with
  // TeamId 0.
  return IsTeam() && followed && followed->TeamId > 0 && followed->TeamId == TeamId;
}
bool VehicleBase::IsSelf() const {
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  return followed && followed->vehicleId_ == vehicleId_;
}

void VehicleBase::UpdateServerProps(const std::vector<PROTO_ARENA_LOGIC::TProp>& props) {
  // Changes only the maximum. The damage that is shown is computed in SetHp(), so it follows with
  // the next call of that.
  for (const auto& prop : props)
    if (prop.prop_id == VehicleProp::HitPoints) SetMaxHp(prop.prop_value);
  data_.UpdateServerProps(props);
  for (const auto& part : GetVehicleEquipments()) part->UpdateServerProps(props);
  // Last, because the groups are updated from weapons that must have the new values by now.
  for (const auto& group : GetVehicleWeapons())
    for (const auto& weapon : group->GetWeapons()) group->UpdatePropertys(*weapon);
}

// ---- hit points, destruction and respawning

void VehicleBase::SetHp(int hp) {
  hp_ = std::max(hp, 0);  // perhaps more than the maximum: the message that raises it may come later
  // SetMaxHp() keeps the maximum at 1 or more, so this never divides by zero. With a maximum of
  // 1000, 250 hit points give 0.25, and 1200 give 1.2 until the maximum is raised.
  const float share = float(hp_) / float(maxHp_);
  if (VehicleVisual* visual = GetVehicleVisual()) visual->UpdateDamageTexture(share);
  for (const auto& part : GetVehicleEquipments())
    if (part->EquipmentVisual()) part->EquipmentVisual()->UpdateDamageTexture(share);
}

// Armour plates are hidden on a wreck, and shown again after the respawn.
static void ShowPlates(const VehicleParts& parts) {
  // ShowPlate() asks IsDie(), so this must be called after dead_ has changed.
  for (const auto& part : parts.GetVehicleEquipments())
    if (const auto plate = std::dynamic_pointer_cast<VehicleArmor>(part)) plate->ShowPlate();
}

void VehicleBase::OnDie(int DieFlag, bool bPlayAudio, int deadEffectid) {
  const ::StdVehicle* row = Data().StdVehicle();
  if (!row || row->vehicle_delay_PlayDie <= 0 || IsHelicopter()) return DieFun(DieFlag, bPlayAudio, deadEffectid);
  // Until the delay is over, IsLost() is true but IsDie() is still false, so the vehicle goes on
  // colliding, while its AI graph already stops.
  dies_ = true;
  if (const auto camera = CameraFallow::GetCameraFallow(); camera && !camera->IsFreeView()) camera->Setup(this, true);
  // The timer is not cancelled; it tests dies_ instead. With a delay of 3 s, a respawn or a direct
  // DieFun() after 1 s clears dies_, and nothing happens when the 3 s are over.
  TimerSubsystem::After(row->vehicle_delay_PlayDie, {*this, [=, this] {
                                                       if (dies_) DieFun(DieFlag, bPlayAudio, deadEffectid);
                                                     }});
}

void VehicleBase::DieFun(int DieFlag, bool bPlayAudio, int deadEffectid) {
  // Determined while the vehicle still counts as alive: after the next line, Flies() is false even
  // for a helicopter. ComeToRest() needs the result at the end.
  const Vec3 rest = WreckRest(*this);
  dead_ = true;
  dies_ = false;
  SetHp(0);
  const bool losesTurret = DieFlag != 0 && GetVehicleType() != EVehicleType::Vehicle_Vavova;  // armoured cars never do
  if (VehicleVisual* visual = GetVehicleVisual()) {
    visual->OnDie(losesTurret, bPlayAudio);
    if (deadEffectid > 0) visual->PlayKillersEffect(deadEffectid);
  }
  for (const auto& part : GetVehicleEquipments())
    if (part->EquipmentVisual()) part->EquipmentVisual()->Materials().ShowDeath();
  ShowPlates(*this);
  EffectManager().ClearEffects();
  for (SkillCountersData& counter : SkillManager().SkillCountersDatas) counter.OnDieResetTime();
  ClearAimedTarget();
  ClearCachedVehicleMovement();
  // Ends the frame logic of the living vehicle. ComeToRest() follows it, so that whatever it
  // registers for the wreck isn't removed as well.
  LockStepManager::Instance().RemoveOwnerRelative(vehicleId_);
  ComeToRest(*this, rest);
}

void VehicleBase::OnRelive() {
  ResetFlag();
  LockStepManager::Instance().RemoveOwnerRelative(vehicleId_);
  // Clearing dies_ also calls off an explosion that still waits for its timer.
  dead_ = dies_ = false;
  if (VehicleVisual* visual = GetVehicleVisual()) visual->OnRelive();
  for (const auto& part : GetVehicleEquipments())
    if (part->EquipmentVisual()) part->EquipmentVisual()->Materials().ShowRelive();
  ShowPlates(*this);
  for (const auto& group : GetVehicleWeapons())
    for (const auto& weapon : group->GetWeapons()) weapon->OnRelive();
  ClearAimedTarget();
  constexpr int kReturns = 10004;  // StdBattleEffect
  // Whether the camera follows this vehicle is decided now, not when the quarter of a second is
  // over.
  if (IsCameraFocused()) TimerSubsystem::After(0.25, {*this, [this] { EffectManager().PlayEffect(kReturns); }});
}

// ---- computer opponents

// Removes everything of the previous driver: the graph, and the path that it would continue to follow. Its target
// stays, because the other clients still show it aiming there.
void VehicleBase::HandOver(bool here) {
  if (local_) return;
  if (auto* steering = FrameLogicManager::Instance().GetOwnerFrameLogicByType<MoveControlLogic>(*this))
    steering->FinishLogic();
  // The file name stays in aiFile_ when the vehicle is given away, so the same graph can be made
  // again when it returns, from its beginning.
  if (here)
    InitAINode(aiFile_);
  else
    ai_.reset();
  KeepAimedTarget();
}

void VehicleBase::SetAIGraph(const std::string& AIFileName) {
  aiFile_ = AIFileName;
  // If this client doesn't compute the vehicle, the name just waits in aiFile_ for HandOver(true).
  if (LockStepManager::Instance().IsCollideRegist(vehicleId_)) HandOver(true);
}

void VehicleBase::InitAINode(const std::string& AIFileName) {
  aiFile_ = AIFileName;
  // The old graph goes first: if no new one can be made, ai_ stays null and IsAIController() is
  // false. Every new graph waits its second again.
  ai_.reset();
  aiReadyIn_ = 1;
  if (!local_) Guard("AI graph", [&] { ai_ = KismitSubsystem::InstanceAIRoot(*this, AIFileName); });
}

// The graph starts a second after the vehicle is loaded.
void VehicleBase::UpdateVehicleAI(float DeltaTime) {
  if (!ai_ || !VehicleResLoadFinished || dies_) return;
  // The time counts only once the models are loaded. With frames of 0.4 s it goes 1, 0.6, 0.2, 0,
  // so the graph first runs in the third frame. The limit gives exactly 0, which the comparison
  // below relies on.
  aiReadyIn_ = std::max(0.f, aiReadyIn_ - DeltaTime);
  if (aiReadyIn_ == 0) ai_->UpdateOp();
}

// ---- model

std::vector<Ref<engine::Node>> VehicleBase::GetCollisionGameObject() const {
  std::vector<Ref<engine::Node>> objects;
  if (const VehicleVisual* visual = GetVehicleVisual()) objects = visual->GetCollisionGameObject();
  // The logic body has a node of its own, beside those of the model, and is left out until it is
  // built.
  if (logic_.Built()) objects.push_back(logic_.Node());
  return objects;
}

void VehicleBase::SendVehicleSizeToServer() const {
  const VehicleVisual* visual = GetVehicleVisual();
  if (!IsLocalVehicle() || !visual || !visual->GetGameObject()) return;
  constexpr float kHull = 0.8f;  // of a helicopter's box, which includes its rotor
  // A helicopter's box of 5 by 10 m is sent as 4 by 8 m, with a diagonal of about 8.9 m. The angle
  // is not scaled.
  const Vec3 size = visual->Shape().size * (IsHelicopter() ? kHull : 1);
  NetSubsystem::Send(PROTO_ARENA_LOGIC::TCM_VEHICLE_SIZE_INFO{.length = size.z,
                                                              .width = size.x,
                                                              .diagonal = Length(engine::Vec2{size.x, size.z}),
                                                              .angle = visual->GetVehicleOriginalFrontAngle()});
}

bool VehicleBase::IsRenderable(bool IncludeBlock) const {
  const VehicleVisual* visual = GetVehicleVisual();
  return visual && visual->IsRenderable() && GetVehicleView() == View_InView && !(IncludeBlock && VehicleBlocked);
}

engine::Quat VehicleBase::GetTerrainRotation() const {
  const VehicleVisual* visual = GetVehicleVisual();
  // Without a model, the tilt of the logic body takes its place.
  return visual ? visual->GetTerrainRotation() : logic_.pose.terrain;
}

void VehicleBase::ChangeVehicleView(EVehicleView NewView) {
  // Call this only when the vehicle has a visual. Parts may still be without one, and are skipped.
  GetVehicleVisual()->VehicleViewChanged(NewView);
  for (const auto& part : GetVehicleEquipments())
    if (part->EquipmentVisual()) part->EquipmentVisual()->VehicleViewChanged(NewView);
}

void VehicleBase::ChangeVehicleLOD(EVehicleViewLOD NewLOD) {
  GetVehicleVisual()->VehicleViewLODChanged(NewLOD);
  for (const auto& part : GetVehicleEquipments())
    if (part->EquipmentVisual()) part->EquipmentVisual()->VehicleViewLODChanged(NewLOD);
}

// ---- update in each frame

namespace {
// The state of the scope in the previous frame.
struct LastScope : RunDatas<LastScope> {
  bool open = false;
};
}  // namespace

// Whether the player has just opened or closed the scope. Its camera is as low as the gun, so the view must turn a
// little to stay on the same point.
static bool ScopeMoves(const VehicleBase& vehicle) {
  const bool open = CameraView::Ins().bKickoffCamera;
  // The order of the two tests matters: only the player's own vehicle may store the new state, or
  // another one that is updated earlier would use up the change. When the scope opens, the result
  // is true once and false in the next frame, so a second call within a frame would miss it.
  return vehicle.IsLocalVehicle() && std::exchange(LastScope::Ins().open, open) != open;
}

// The order matters. To add something that runs each frame, add a step here, and keep the code in its own file.
void VehicleBase::Update(float DeltaTime) {
  ReliveTime = std::max(0.f, ReliveTime - GameManager::RealDeltaTime());  // the server's clock doesn't wait
  UpdateVehicleMovement(DeltaTime);
  UpdateVisualMovement(DeltaTime);
  // A wreck no longer takes part in this, but most of the steps below still run for it.
  if (!IsDie()) UpdateVehicleCollision(DeltaTime);
  if (race_) race_->UpdateVehicleRaceInfo(DeltaTime);
  UpdateCamAxisDelta();
  // ScopeMoves() is called in each frame, whatever the vehicle does, so that the stored state
  // never gets old.
  UpdateAimedTarget(DeltaTime, ScopeMoves(*this));
  UpdateCameraRotateInput(DeltaTime);
  UpdateCameraRotate();
  UpdateCameraToFireRotate();
  UpdateFireRotate(DeltaTime);
  // Follows the rotation of the gun, so the model shows the angles of this frame.
  UpdateVisualFire(DeltaTime);
  UpdateCollimation(DeltaTime);
  UpdateVehicleBlocked(DeltaTime);
  UpdateViewLOD(DeltaTime);
  SkillManager().UpdateSkillManager();
  SkillPassiveManager().UpdateSkillManager(DeltaTime);
  EffectManager().UpdateEffectManager(DeltaTime);
  UpdateCheckTerrainOut();
  // Runs after movement and aiming, so what the graph decides can reach those steps in the next
  // frame at the earliest.
  UpdateVehicleAI(DeltaTime);
  // At the end, so that the camera sees the vehicle where this frame has moved it.
  UpdateCamera(DeltaTime);
}

void VehicleBase::UpdateVisualMovement(float DeltaTime) {
  VehicleVisual* visual = GetVehicleVisual();
  if (!visual) return;
  visual->UpdateVisualMovement(DeltaTime, false);
  visual->Decorated().Update(DeltaTime);
}

void VehicleBase::UpdateVisualFire(float DeltaTime) {
  if (VehicleVisual* visual = GetVehicleVisual()) visual->UpdateVisualFire(DeltaTime, false);
  for (const auto& part : GetVehicleEquipments())
    if (part->EquipmentVisual()) part->EquipmentVisual()->UpdateVisual(DeltaTime, false);
}

void VehicleBase::UpdateCheckTerrainOut() {
  // Only the player's own vehicle reports this, so that others don't overwrite it. A wreck or a
  // mere watcher reports false.
  if (IsLocalVehicle()) EnvorimentSetter::UpdateCheckTerrainOut(!IsLookBattleMode && !IsDie());
}

void VehicleBase::UpdateCamera(float DeltaTime) {
  if (const Ref<CameraFallow>& camera = GetCameraFallow()) camera->UpdateCamera(DeltaTime);
}

void VehicleBase::LateUpdate(float) { UpdateSyncAimedTarget(); }

void VehicleBase::SynVheicleStateImmediate(float cameraYawAngle) {
  constexpr float kLong = 1024;  // s; long enough to end every rotation
  // The view must be set first, because the gun is then turned after it. The visual is brought up
  // to date twice: once when the pose has settled, so that the gun is aimed from the right place,
  // and again when the angles and the movement are done.
  PointCamera(GetFireAngle(), cameraYawAngle);
  VehicleVisual* visual = GetVehicleVisual();
  logic_.pose.Settle(GroundMotion(), logic_.Shape().Feet());
  if (visual) visual->SynVheicleStateImmediate();
  UpdateFireRotate(kLong);
  UpdateCameraRotate();
  UpdateCameraToFireRotate();
  // Takes the time of an ordinary frame: kLong would let the vehicle drive on for 1024 s.
  UpdateVehicleMovement(engine::Time().smoothDelta);
  if (visual) visual->SynVheicleStateImmediate();
  GetVehicleCollimation().ResetCollimation();
  if (IsCameraFocused()) GetCameraFallow()->ResetCameraFallow();
}

// ---- camera

VehicleBase::CameraData VehicleBase::GetCameraData() const {
  const ::StdVehicle* row = data_.StdVehicle();
  if (!row) return {};
  const float depotDistance = row->depot_cam_distance;
  return {.CameraDistance = row->cam_distance,
          .CameraFov = row->camera_fov,
          .CameraKickoffFactor = row->camera_fov_scale,
          .Helicopter = IsHelicopter(),
          .DepotCameraDistance = depotDistance > 0 ? depotDistance : CameraData().DepotCameraDistance,
          .DepotCameraOffsetHeight = row->cam_height};
}

Vec3 VehicleBase::GetCameraTargetPosition(bool IncludeCamState) const {
  const VehicleVisual* visual = GetVehicleVisual();
  const ::StdVehicle* row = data_.StdVehicle();
  Vec3 target = visual ? visual->GetPosition() : GetPosition();
  target.y += row ? row->cam_height_offset : 0;
  // Callers that pass false get the same point whether the scope is open or not.
  const bool throughScope =
      IncludeCamState && IsLocalVehicle() && IsCameraFocused() && CameraView::Ins().bKickoffCamera;
  if (!throughScope || IsHelicopter() || GameSetting::CamKickoffHigh()) return target;
  float sum = 0;
  int guns = 0;
  // Replaces the height, including the row's offset, by the mean height of the muzzles. Each group
  // counts once, with its first weapon: groups at 2.0 and 2.6 m give 2.3 m. Mines have no barrel
  // to look along, and if no group is left, the normal height stays.
  for (const auto& group : GetVehicleWeapons()) {
    if (group->WeaponType == EVehicleEquipmentType::Equipment_Mine || group->GetWeapons().empty()) continue;
    sum += group->GetWeapons().front()->GetMainWeaponFirePos().y;
    ++guns;
  }
  if (guns > 0) target.y = sum / float(guns);
  return target;
}

Vec3 VehicleBase::GetCameraAimedTargetPosition() const {
  constexpr float kFar = 200;  // metres
  // A point in the air straight ahead; nothing is tested for being in the way.
  return GetCameraTargetPosition(true) + GetCameraDirection() * kFar;
}

void VehicleBase::SetCameraFallow(Ref<CameraFallow> CamFallow) {
  // The base stores the camera first, so IsCameraFocused() already gives the new answer when the
  // visuals are told. Null means that the camera leaves this vehicle.
  FollowedVehicle::SetCameraFallow(CamFallow);
  if (VehicleVisual* visual = GetVehicleVisual()) visual->SetCameraFallow(bool(CamFallow));
  for (const auto& part : GetVehicleEquipments())
    if (part->EquipmentVisual()) part->EquipmentVisual()->SetCameraFallow(bool(CamFallow));
}
