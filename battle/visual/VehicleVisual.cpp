#include "battle/visual/VehicleVisual.h"

#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"
#include "core/util/SceneUtil.h"

using engine::Node;
using engine::Vec3;

void VehicleVisual::LoadModel(Ref<Node> model, Ref<Node> root) {
  mModel = model;
  model->SetParent(root, engine::Keep::Local);
  model->SetLocalPosition({});
  const auto remember = [this](auto&& self, Node& node) -> void {
    if (!node.Active()) return;
    mCachedTransformMapping.emplace(node.name, &node);
    for (Node* child : node.Children()) self(self, *child);
    if (node.name.find("decal") != node.name.npos) node.SetActive(false);  // until a picture is stuck on
  };
  remember(remember, *model);
  model->Collect(mCachedMeshrenders, engine::Include::All);
  mMaterials = VehicleMaterials(std::array{model}, mVehicle);
  SetModelScale(mScaleAmount);
}

void VehicleVisual::DestoryVheicle() {
  mCachedMeshrenders.clear();
  mCachedTransformMapping.clear();
  mCollisionGameObjs.clear();
  if (mModel) engine::DestroyNow(mModel);
}

void VehicleVisual::CoatingVehicle(const VehicleMaterials::Coat& coat) {
  mCoat = coat;
  mMaterials.Paint(coat);
  for (const auto& part : mVehicle.GetVehicleEquipments())
    if (part->EquipmentVisual()) part->EquipmentVisual()->Materials().Paint(coat);
}

Ref<Node> VehicleVisual::GetChildTranform(std::string_view name) const {
  const auto found = mCachedTransformMapping.find(name);
  return found == mCachedTransformMapping.end() ? nullptr : found->second;
}

bool VehicleVisual::SetModelScale(float scale) {
  mScaleAmount = scale;
  if (!mModel) return false;
  if (mModel->LocalScale().x != scale) mModel->SetLocalScale(engine::kOne * scale);
  return true;
}

Vec3 VehicleVisual::GetPosition() const { return mModel ? mModel->Position() : mVehicle.GetPosition(); }
bool VehicleVisual::IsRenderable() const { return mVehicleBodyRender && mVehicleBodyRender->Seen(); }

void VehicleVisual::VehicleViewChanged(EVehicleView NewView) {
  for (const auto& renderer : mCachedMeshrenders)
    if (renderer) renderer->SetEnabled(NewView == View_InView);
}

void VehicleVisual::VehicleViewLODChanged(EVehicleViewLOD NewLOD) { mMaterials.UpdateMaterialSpec(NewLOD); }

// ---- hits

// From straight ahead, 0 … 180.
float VehicleVisual::HitAngle(Vec3 hit, bool& right) const {
  const Vec3 forward = GameUtil::Flat(mVehicle.GetForward()), way = GameUtil::Get2DDir(hit - GetPosition());
  right = Cross(forward, way).y >= 0;
  return way == Vec3() ? 0 : engine::Angle(forward, way);
}

EHitSide VehicleVisual::GetHitSide(Vec3 hit) const {
  using enum EHitSide;
  if (!mModel) return HitSide_None;
  bool right = false;
  const float angle = HitAngle(hit, right), front = float(int(GetVehicleOriginalFrontAngle()));
  if (angle < front) return HitSide_Front;
  return angle >= 180 - front ? HitSide_Back : right ? HitSide_Right : HitSide_Left;
}

EHitArmor VehicleVisual::GetHitArmor(const Ref<Node>& object, Vec3 hit) const {
  using enum EHitArmor;
  if (IsVehicleTurret(object)) return HitArmor_turret;
  switch (GetHitSide(hit)) {
    case EHitSide::HitSide_Back: return HitArmor_back;
    case EHitSide::HitSide_Left: return HitArmor_left;
    case EHitSide::HitSide_Right: return HitArmor_right;
    default: return HitArmor_front;
  }
}
