#include "battle/visual/RaziVehicleVisual.h"

#include "battle/vehicle/VehicleBase.h"
#include "core/setting/GameSetting.h"
#include "core/util/SceneUtil.h"
#include "engine/math/trig.h"
#include "engine/physics/query.h"
#include "io/sound/SoundManager.h"
#include "tables/rows_vehicle.h"

#include <cmath>

using engine::Node;
using engine::Vec3;

namespace {

std::vector<Ref<Node>> AllNamed(const Ref<Node>& root, std::string_view part) {
  std::vector<Ref<Node>> found;
  engine::FindAllBelow(*root, part, found);
  return found;
}

}  // namespace

// ---- build

void RaziVehicleVisual::LoadModel(Ref<Node> model, Ref<Node> root) {
  GameUtil::SetLayer(model, mVehicle.IsLocalVehicle() ? GameActor::LAYER_ACTOR_LOCAL : GameActor::LAYER_ACTOR);
  mVehicleLOD = VehicleLOD(mVehicle, model);
  VehicleVisual::LoadModel(model, root);
  mRaziBody = engine::FindInTree(*model, "vehicle_body");
  if (!mRaziBody) return;
  mRaziHead = engine::FindInTree(*model, "vehicle_head");
  if (!mRaziHead) mRaziHead = Node::New("_vehicle_head_", model);
  mCachedHeadLPosition = mRaziHead->LocalPosition();
  mVisualFireTurret = Node::New("_VisualFireTurret_", mRaziHead);
  mVehicleBodyRender = mRaziBody->Get<engine::Renderer>();
  const auto tracks = AllNamed(mRaziBody, "vehicle_track");
  mVehicle.HasRotateDirWheel = tracks.empty();
  BuildColliders();
  BuildEffects(tracks);
  ProcessMeshShadowing(GameSetting::Quality());
  GameSetting::AddQualityCallback({this, &RaziVehicleVisual::ProcessMeshShadowing});
  // The camera may have come first.
  for (VehicleTrail& trail : trails_) trail.SetEnabled(mVehicle.IsCameraFocused(), true);
}

// The collision meshes of the model become colliders; without them its hull is a box.
void RaziVehicleVisual::BuildColliders() {
  const auto* hull = dynamic_cast<engine::MeshRenderer*>(mVehicleBodyRender.get());
  if (hull && hull->mesh) {
    shape_.size = hull->mesh->bounds.Size();
    shape_.center = hull->mesh->bounds.Center() + mRaziBody->LocalPosition();
  }
  mCollisionGameObjs = {mModel};
  const auto solid = [this](const char* name) -> Ref<Node> {
    const Ref<Node> node = engine::FindInTree(*mModel, name);
    const auto renderer = node ? node->Get<engine::MeshRenderer>() : Ref<engine::MeshRenderer>();
    if (!renderer) return {};
    node->Add<engine::MeshCollider>()->SetMesh(renderer->mesh, true);
    engine::DestroyNow(renderer);
    mCollisionGameObjs.push_back(node);
    return node;
  };
  if (const auto body = solid("body_collider")) {
    shape_.hull = body->Get<engine::MeshCollider>()->Mesh();
  } else {
    const auto box = mRaziBody->Add<engine::BoxCollider>();
    box->SetCenter(shape_.center - mRaziBody->LocalPosition());
    box->SetSize(engine::Scale(shape_.size, {1, 2, 1}));
    mCollisionGameObjs.push_back(mRaziBody);
  }
  turretCollider_ = solid("turret_collider");
}

VehicleShape RaziVehicleVisual::MeasureShape() const { return shape_; }

void RaziVehicleVisual::BuildEffects(const std::vector<Ref<Node>>& tracks) {
  const ::StdVehicle* row = mVehicle.Data().StdVehicle();
  mVehicleWheel = VehicleWheelController(mVehicle, mRaziBody, tracks);
  mArenaFakeShadow = FakeProjectorShadow(mVehicle, mRaziBody, shape_.center, shape_.size);
  const float width = shape_.size.x / (mVehicle.GetVehicleType() == EVehicleType::Vehicle_Vavova ? 7.5f : 6);
  trails_[0] = VehicleTrail(engine::FindBelow(*mRaziBody, "l_track_p"), width);
  trails_[1] = VehicleTrail(engine::FindBelow(*mRaziBody, "r_track_p"), width);
  if (const auto& mesh = mVehicleLOD.VehicleBodyShadowMesh(); mesh && mVehicleBodyRender) {
    const auto shadow = Node::New("_BodyShadow_", mRaziBody)->Add<engine::MeshRenderer>();
    shadow->mesh = mesh;
    shadow->SetSharedMaterial(mVehicleBodyRender->SharedMaterial());
    shadowBody_ = shadow;
  }
  if (!row) return;
  mRaziMoveAudio = SoundManager::CreateAudioSource(row->move_sound, true, 0, mModel);
  mRaziIdleAudio = SoundManager::CreateAudioSource(row->idle_sound, true, 0, mModel);
  for (const auto& pipe : AllNamed(mRaziBody, "maoyan")) AddSmoke(pipe->name, "razi_fx_yanchen");
  AddSmoke("ludai_l", row->move_smoke_l);
  AddSmoke("ludai_r", row->move_smoke_r);
}

void RaziVehicleVisual::AddSmoke(std::string_view point, const std::string& effect) {
  const Ref<Node> node = engine::FindBelow(*mRaziBody, point);
  if (!node || effect.empty()) return;
  smokes_.push_back(ParticleManager::Spawn(Play_Loop, effect, node, {*this, [this](Ref<Node> smoke) {
                                             if (!smoke) return;
                                             const std::size_t first = mSmokeParticles.size();
                                             smoke->Collect(mSmokeParticles, engine::Include::All);
                                             for (std::size_t i = first; i < mSmokeParticles.size(); ++i)
                                               mSmokeParticles[i]->Stop();
                                           }}));
}

void RaziVehicleVisual::DestoryVheicle() {
  GameSetting::RemoveQualityCallback({this, &RaziVehicleVisual::ProcessMeshShadowing});
  for (VehicleTrail& trail : trails_) trail.DestoryTrail();
  for (const ParticleObjectRef& smoke : smokes_) ParticleManager::RecycleParticle(smoke);
  smokes_.clear();
  mSmokeParticles.clear();
  mArenaFakeShadow = {};
  mVehicleWheel = {};
  VehicleVisual::DestoryVheicle();
}

// ---- geometry

Vec3 RaziVehicleVisual::GetVehicleBodyCenterPosition() const {
  return mModel ? pose_.position + pose_.Rotation() * shape_.center : mVehicle.GetPosition();
}

float RaziVehicleVisual::GetVehicleOriginalFrontAngle() const {
  return std::atan2(shape_.size.x, shape_.size.z) * trig::kDegrees;
}

// ---- view and quality

// Only the vehicle that the camera follows throws a real shadow; the others have their sheet on the ground.
void RaziVehicleVisual::ProcessMeshShadowing(EQuality quality) {
  const bool focused = mVehicle.IsCameraFocused(), fine = quality == EQuality_High;
  mArenaFakeShadow.EnableFakeShadow(focused ? !GameSetting::EnableDynamicShadow() : quality != EQuality_Low);
  const auto cast = [&](const Ref<engine::Renderer>& renderer, bool casts) {
    if (!renderer) return;
    renderer->casting = casts ? engine::ShadowCasting::On : engine::ShadowCasting::Off;
    renderer->receivesShadow = focused;
  };
  for (const auto& renderer : mCachedMeshrenders) cast(renderer, false);
  for (const auto& node : {mRaziBody, mRaziHead})
    if (node) cast(node->Get<engine::Renderer>(), focused && fine);
  for (const auto& wheel : mVehicleWheel.Renderers()) cast(wheel, focused && fine);
  if (!shadowBody_) return;
  shadowBody_->casting = engine::ShadowCasting::Only;
  shadowBody_->SetEnabled(focused && !fine);
}

void RaziVehicleVisual::VehicleViewChanged(EVehicleView NewView) {
  VehicleVisual::VehicleViewChanged(NewView);
  mArenaFakeShadow.VehicleViewChanged(NewView);
}

void RaziVehicleVisual::VehicleViewLODChanged(EVehicleViewLOD NewLOD) {
  VehicleVisual::VehicleViewLODChanged(NewLOD);
  mVehicleLOD.ChangeViewLOD(NewLOD);
  mArenaFakeShadow.VehicleViewLODChanged(NewLOD);
}

void RaziVehicleVisual::SetCameraFallow(bool followed) {
  if (!mModel) return;
  for (VehicleTrail& trail : trails_) trail.SetEnabled(followed, true);
  if (followed) SynVheicleStateImmediate();
  VehicleViewLODChanged(followed ? ViewLOD_0 : ViewLOD_2);
  ProcessMeshShadowing(GameSetting::Quality());
}
