/*
 * Holds the drawn model of a vehicle and changes its look as the battle goes on. LoadModel takes
 * the node tree apart into named nodes, parts, renderers, colliders and a shadow hull, and the
 * other methods work on what it has cached. View, distance and quality decide what is shown and
 * which shadows are cast; death and revival pass on to materials and decorations. Hits are sorted
 * by their direction from the model. DestoryVheicle drops the caches together with the model.
 */
#include "battle/visual/VehicleVisual.h"

#include "battle/sound/SoundManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/visual/Rotors.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "core/util/SceneUtil.h"
#include "engine/math/trig.h"
#include "engine/particles/system.h"
#include "engine/physics/query.h"
#include "engine/render/build_list.h"
#include "engine/render/camera.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_battle.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

using engine::Node;
using engine::Vec3;

// ---- loading

void VehicleVisual::LoadModel(Ref<Node> model, Ref<Node> root) {
  GameUtil::SetLayer(model, mVehicle.IsLocalVehicle() ? GameActor::LAYER_ACTOR_LOCAL : GameActor::LAYER_ACTOR);
  vehicleLOD_ = VehicleLOD(mVehicle, model);
  mModel = model;
  model->SetParent(root, engine::Keep::Local);
  model->SetLocalPosition({});
  // Must run before the decals and torn tracks are hidden below, since inactive nodes are left out
  // along with everything under them. Where two nodes share a name, the first one found is kept.
  const auto remember = [this](auto&& self, Node& node) -> void {
    if (!node.Active()) return;
    cachedTransformMapping_.emplace(node.name, &node);
    for (Node* child : node.Children()) self(self, *child);
  };
  remember(remember, *model);
  mParts = VehicleModel(model);
  // Measured before SetModelScale is applied further down, so the shape stays that of the unscaled
  // model.
  shape_ = mParts.Shape();
  for (const VehicleModel::Nodes& hidden : {mParts.decals, mParts.left.torn, mParts.right.torn})
    for (const auto& node : hidden) node->SetActive(false);  // until a decal is applied, or a track breaks
  // Inactive nodes are included, so that hidden decals and torn tracks already have the right
  // visibility and shadow settings when they appear.
  model->Collect(mCachedMeshrenders, engine::Include::All);
  materials_ = VehicleMaterials(std::array{model}, mVehicle);
  SetModelScale(scaleAmount_);
  if (!mParts.body) return;
  // A model without a turret gets an empty head, because VehicleTurret does nothing without one
  // and its gun angles would never follow the aim.
  if (!mParts.head) mParts.head = Node::New("_vehicle_head_", model);
  vehicleBodyRender_ = mParts.body->Get<engine::Renderer>();
  if (vehicleBodyRender_) engine::Module<engine::FrameBuilder>().Watch(vehicleBodyRender_);
  BuildColliders();
  BuildShadow();
  GameSetting::AddQualityCallback({this, &VehicleVisual::ProcessMeshShadowing});
  GameSetting::AddQualityCallback(
      {*this, [this](EQuality) { materials_.UpdateMaterialSpec(mVehicle.GetVehicleViewLOD()); }});
}

// The collision meshes of the model become colliders; without them, the hull gets a box.
void VehicleVisual::BuildColliders() {
  mCollisionGameObjs = {mModel};
  for (const auto& node : {mParts.bodyCollider, mParts.turretCollider}) {
    const auto renderer = node ? node->Get<engine::MeshRenderer>() : Ref<engine::MeshRenderer>();
    if (!renderer) continue;
    node->Add<engine::MeshCollider>()->SetMesh(renderer->mesh, true);
    // The mesh now serves as a collider and must not be drawn. Its renderer is already in
    // mCachedMeshrenders, which is why the loops over that list test each entry.
    engine::DestroyNow(renderer);
    mCollisionGameObjs.push_back(node);
  }
  if (shape_.hull) return;
  const auto box = mParts.body->Add<engine::BoxCollider>();
  // The shape is measured in the model's space, the box in the body's. A centre at height 1 with
  // the body at 0.4 gives 0.6.
  box->SetCenter(shape_.center - mParts.body->LocalPosition());
  // The box is twice as high as the hull: a size of 3, 2, 6 becomes 3, 4, 6.
  box->SetSize(engine::Scale(shape_.size, {1, 2, 1}));
  mCollisionGameObjs.push_back(mParts.body);
}

// Adds a second hull that is never seen itself and only throws a shadow. It comes after the
// renderers were collected, so CastShadow has to switch it separately.
void VehicleVisual::BuildShadow() {
  const auto& mesh = vehicleLOD_.VehicleBodyShadowMesh();
  if (!mesh || !vehicleBodyRender_) return;
  const auto shadow = Node::New("_BodyShadow_", mParts.body)->Add<engine::MeshRenderer>();
  shadow->mesh = mesh;
  shadow->SetSharedMaterial(vehicleBodyRender_->SharedMaterial());
  shadow->casting = engine::ShadowCasting::Only;
  shadowBody_ = shadow;
}

void VehicleVisual::DestoryVheicle() {
  GameSetting::RemoveQualityCallback({this, &VehicleVisual::ProcessMeshShadowing});
  mCachedMeshrenders.clear();
  cachedTransformMapping_.clear();
  mCollisionGameObjs.clear();
  mParts = {};
  // The fire was spawned at a node of the model, so it goes back to the manager before the model
  // is destroyed.
  ParticleManager::RecycleParticle(fire_);
  if (mModel) engine::DestroyNow(mModel);
}

Ref<Node> VehicleVisual::GetChildTranform(std::string_view name) const {
  const auto found = cachedTransformMapping_.find(name);
  return found == cachedTransformMapping_.end() ? nullptr : found->second;
}

// The scale is kept even without a model, and LoadModel applies it later. Comparing x is enough,
// as all three axes are set alike.
bool VehicleVisual::SetModelScale(float scale) {
  scaleAmount_ = scale;
  if (!mModel) return false;
  if (mModel->LocalScale().x != scale) mModel->SetLocalScale(engine::kOne * scale);
  return true;
}

Vec3 VehicleVisual::GetPosition() const { return mModel ? mModel->Position() : mVehicle.GetPosition(); }
bool VehicleVisual::IsRenderable() const { return vehicleBodyRender_ && vehicleBodyRender_->Seen(); }

void VehicleVisual::VehicleViewChanged(EVehicleView NewView) {
  for (const auto& renderer : mCachedMeshrenders)
    if (renderer) renderer->SetEnabled(NewView == View_InView);
  decorations_.Show(NewView == View_InView);
  // A wreck is hidden when it covers the player's vehicle, and so would its smoke. Distant smoke stays: it tells where
  // somebody was destroyed.
  constexpr float kNear = 20;  // m
  if (NewView != View_InView && mVehicle.GetVehicleCameraDistance() < kNear) ParticleManager::RecycleParticle(fire_);
}

void VehicleVisual::VehicleViewLODChanged(EVehicleViewLOD NewLOD) {
  materials_.UpdateMaterialSpec(NewLOD);
  vehicleLOD_.ChangeViewLOD(NewLOD);
}

// A vehicle that the camera leaves may still be near.
void VehicleVisual::SetCameraFallow(bool followed) {
  if (!mModel) return;
  VehicleViewLODChanged(followed ? ViewLOD_0 : mVehicle.GetVehicleViewLOD());
  // The shadow depends on IsCameraFocused, so the vehicle must report its new focus before this is
  // called.
  ProcessMeshShadowing(GameSetting::Quality());
}

// ---- shadows

// Only the vehicle that the camera follows casts a dynamic shadow.
void VehicleVisual::ProcessMeshShadowing(EQuality quality) {
  const bool focused = mVehicle.IsCameraFocused();
  CastShadow(!focused ? Shadow::None : quality == EQuality_High ? Shadow::Full : Shadow::Simple, focused);
}

// Switches every cached renderer off first and then turns on the chosen parts, so whatever isn't
// listed, such as decals, casts nothing. Simple leaves all of them off and enables the shadow hull
// instead; the two are never on together, or the hull would cast twice.
void VehicleVisual::CastShadow(Shadow shadow, bool receives) {
  for (const auto& renderer : mCachedMeshrenders) {
    if (!renderer) continue;
    renderer->casting = engine::ShadowCasting::Off;
    renderer->receivesShadow = receives;
  }
  const auto cast = [shadow](const Ref<Node>& node) {
    const auto renderer = node ? node->Get<engine::Renderer>() : Ref<engine::Renderer>();
    if (renderer && shadow == Shadow::Full) renderer->casting = engine::ShadowCasting::On;
  };
  for (const auto& node : {mParts.body, mParts.head}) cast(node);
  for (const VehicleModel::Side& side : {mParts.left, mParts.right})
    for (const VehicleModel::Nodes* nodes : {&side.wheels, &side.tracks, &side.torn})
      for (const auto& node : *nodes) cast(node);
  for (const auto& rotor : mParts.rotors) cast(BladesOf(rotor));
  if (shadowBody_) shadowBody_->SetEnabled(shadow == Shadow::Simple);
}

// ---- damage and destruction

void VehicleVisual::UpdateDamageTexture(float share) {
  materials_.UpdateDamageTexture(share);
  decorations_.UpdateDamageTexture(share);
}

void VehicleVisual::OnDie(bool /*dieFlag*/, bool playAudio) {
  materials_.ShowDeath();
  decorations_.ShowDeath();
  if (playAudio) Explode();
}

void VehicleVisual::Explode() {
  constexpr float kHeight = 1.25f, kNear = 50;  // metres
  constexpr std::int64_t kExplodes = 10002;     // StdBattleEffect
  if (const ::StdVehicle* row = mVehicle.Data().StdVehicle())
    SoundManager::PlayBlow(row->die_sound, GetPosition() + engine::kUp * kHeight, 1, kNear);
  if (const auto* effect = GetMetaData<StdBattleEffect>(kExplodes))
    ParticleManager::Spawn(Play_NotLoop, ParticleOf(*effect, GameActor::GetPointViewLOD(GetPosition())), GetPosition());
}

// What has been emitted by then still drifts away.
static void StopEmittingAfter(double seconds, const ParticleObjectRef& effect) {
  // The timers hold a copy of the effect and nothing of the vehicle. With 5 seconds given,
  // emission stops at 5 and the effect is recycled at 11.
  TimerSubsystem::After(seconds, [effect] {
    constexpr double kSmokeDrifts = 6;  // s
    // The particle object may be gone by now, for example when the vehicle came back and OnRelive
    // recycled the fire.
    if (const Ref<Node> playing = effect.ParticleGameObj()) engine::PlayParticles(*playing, false);
    TimerSubsystem::After(kSmokeDrifts, [effect] { ParticleManager::RecycleParticle(effect); });
  });
}

// Replaces a fire that still burns. An effect that names no node burns at the root of the model;
// if it names one that the model lacks, there is no fire.
void VehicleVisual::Burn() {
  constexpr std::int64_t kBurns = 10003;  // StdBattleEffect
  constexpr double kBurnsFor = 5;         // s; if the row doesn't say
  ParticleManager::RecycleParticle(fire_);
  if (!WreckBurns) return;
  const auto* effect = GetMetaData<StdBattleEffect>(kBurns);
  const Ref<Node> place = !effect ? nullptr : effect->bind_node.empty() ? mModel : GetChildTranform(effect->bind_node);
  if (!place) return;
  fire_ = ParticleManager::Spawn(Play_Loop, ParticleOf(*effect, GameActor::GetPointViewLOD(GetPosition())), place);
  // The row counts in milliseconds: 3000 burns for 3 seconds.
  StopEmittingAfter(effect->buffer_time > 0 ? effect->buffer_time / 1000 : kBurnsFor, fire_);
}

void VehicleVisual::PlayKillersEffect(int id) {
  constexpr double kLasts = 5;  // s
  const auto* effect = GetMetaData<StdBattleEffect>(id);
  if (!effect) return;
  const Vec3 at = GetPosition();
  SoundManager::PlayBlow(StartSound(*effect), at);
  const std::string& particle = ParticleOf(*effect, GameActor::GetPointViewLOD(at));
  const Ref<Node> place = GetChildTranform(effect->bind_node);
  // Unlike the fire of a wreck, this effect is still played if its node is missing, at the place
  // where the vehicle was when it started.
  StopEmittingAfter(kLasts, place ? ParticleManager::Spawn(Play_Loop, particle, place)
                                  : ParticleManager::Spawn(Play_Loop, particle, at));
}

void VehicleVisual::OnRelive() {
  materials_.ShowRelive();
  decorations_.ShowRelive();
  ParticleManager::RecycleParticle(fire_);
}

void VehicleVisual::FlashInScope(const VehicleWeapon& weapon) {
  constexpr double kAgain = 0.5;  // s
  const double now = GameManager::RealtimeSinceStartup();
  // Shots that are skipped don't restart the wait. A gun that fires every 0.1 s flashes at 0 and
  // again at 0.6, since 0.5 is not yet enough.
  if (GameSetting::Quality() == EQuality_Low || !mVehicle.IsCameraFocused() || !CameraView::Ins().CameraKickoff() ||
      now - playFireEffectTime_ <= kAgain)
    return;
  playFireEffectTime_ = now;
  ParticleManager::Spawn(Play_NotLoop, weapon.EquipSlotData().cam_kickoff_fire_particle,
                         &GameActor::GetCachedCamera()->Node());
}

// ---- hits

float VehicleVisual::GetVehicleOriginalFrontAngle() const {
  // The angle from the centre to a front corner, seen from above. A hull 3 m wide and 6 m long
  // gives about 26.6 degrees.
  return trig::Atan2(shape_.size.x, shape_.size.z) * trig::kDegrees;
}

// Degrees from straight ahead, 0 to 180.
float VehicleVisual::HitAngle(Vec3 hit, bool& right) const {
  const Vec3 forward = GameUtil::Flat(mVehicle.GetForward()), way = GameUtil::Get2DDir(hit - GetPosition());
  // The engine's axes have x to the right, y up and z ahead, so the cross product points up for a
  // hit on the right.
  right = Cross(forward, way).y >= 0;
  // A hit exactly above or below the centre has no direction and counts as straight ahead.
  return way == Vec3() ? 0 : engine::Angle(forward, way);
}

EHitSide VehicleVisual::GetHitSide(Vec3 hit) const {
  using enum EHitSide;
  if (!mModel) return HitSide_None;
  constexpr float kHelicoptersFront = 45;  // degrees to each side; their hulls are too thin to go by their shape
  bool right = false;
  const float angle = HitAngle(hit, right);
  // The fraction is cut off: 26.6 becomes 26. Then less than 26 degrees is the front, 154 and more
  // the back, and the rest a side.
  const float front = mVehicle.IsHelicopter() ? kHelicoptersFront : float(int(GetVehicleOriginalFrontAngle()));
  if (angle < front) return HitSide_Front;
  return angle >= 180 - front ? HitSide_Back : right ? HitSide_Right : HitSide_Left;
}

EHitArmor VehicleVisual::GetHitArmor(const Ref<Node>& object, Vec3 hit) const {
  using enum EHitArmor;
  // The turret goes before the direction: a hit on it is a turret hit from whichever side it came.
  if (IsVehicleTurret(object)) return HitArmor_turret;
  switch (GetHitSide(hit)) {
    case EHitSide::HitSide_Back: return HitArmor_back;
    case EHitSide::HitSide_Left: return HitArmor_left;
    case EHitSide::HitSide_Right: return HitArmor_right;
    // Covers the front and also HitSide_None, which GetHitSide returns while there is no model.
    default: return HitArmor_front;
  }
}
