/*
 * Owns the scene nodes of one vehicle part, gives them their own materials and keeps their
 * shadows, visibility and shader settings in step with the camera and the quality setting. The
 * constructor gathers the renderers once; view, detail and camera changes then act on that same
 * list and on mMaterials. The vehicle's state is read afresh at each change, so it must be up to
 * date before these methods are called.
 */
#include "battle/visual/VehicleEquipmentVisual.h"

#include "battle/vehicle/VehicleBase.h"
#include "core/setting/GameSetting.h"
#include "core/util/SceneUtil.h"
#include "rules/garage/EquipRules.h"

namespace {
int LayerOf(const VehicleBase& vehicle) {
  return vehicle.IsLocalVehicle() ? GameActor::LAYER_ACTOR_LOCAL : GameActor::LAYER_ACTOR;
}
}  // namespace

VehicleEquipmentVisual::VehicleEquipmentVisual(VehicleEquipment& part, std::vector<Ref<engine::Node>> objects)
    : Equipment(part), mEquipmentObjs(std::move(objects)) {
  for (const auto& object : mEquipmentObjs) {
    GameUtil::SetLayer(object, LayerOf(part.Vehicle()));
    object->Collect(mRenderers, engine::Include::All);
  }
  // Has to come before the coat: it puts copies into the renderers, and the coat is painted on
  // these copies.
  mMaterials = VehicleMaterials(mEquipmentObjs, part.Vehicle());
  if (VehicleVisual* hull = part.Vehicle().GetVehicleVisual()) hull->Painted().Coat(mMaterials, part.EquipmentType());
  mMaterials.UpdateMaterialSpec(part.Vehicle().GetVehicleViewLOD());
  ProcessWeaponShadow();
  VehicleViewChanged(part.Vehicle().GetVehicleView());
  if (!mEquipmentObjs.empty())  // they go with this
    GameSetting::AddQualityCallback({*mEquipmentObjs.front(), [this](EQuality) {
                                       ProcessWeaponShadow();
                                       mMaterials.UpdateMaterialSpec(Equipment.Vehicle().GetVehicleViewLOD());
                                     }});
}

VehicleEquipmentVisual::~VehicleEquipmentVisual() {
  for (const auto& object : mEquipmentObjs)
    if (object) engine::DestroyNow(object);
}

// Large guns cast a shadow if the camera follows the vehicle. In the garage, so do plates, and ammunition beside it.
void VehicleEquipmentVisual::ProcessWeaponShadow() {
  using enum EVehicleEquipmentType;
  const EVehicleEquipmentType type = Equipment.EquipmentType();
  const bool beside = type == Equipment_Bullet, focused = Equipment.Vehicle().IsCameraFocused();
  // Ammunition beside the vehicle follows the setting for dynamic shadows; other parts need high
  // quality.
  const bool fine = beside ? GameSetting::EnableDynamicShadow() : GameSetting::Quality() == EQuality_High;
  const bool plate = IsPlate(int(type)) && !Equipment.Vehicle().ArenaVehicle();
  const bool large = beside || plate || type == Equipment_MainCannon || type == Equipment_Artillery ||
                     type == Equipment_CassetteArtillery;
  for (const auto& renderer : mRenderers) {
    if (!renderer) continue;
    renderer->casting = fine && focused && large ? engine::ShadowCasting::On : engine::ShadowCasting::Off;
    // Size doesn't matter here: a small part of a focused vehicle casts nothing but still receives
    // shadows.
    renderer->receivesShadow = fine && focused;
  }
}

void VehicleEquipmentVisual::VehicleViewChanged(EVehicleView NewView) {
  // Switches the renderers, whereas ShowFar changes the layer, so neither undoes what the other
  // has hidden.
  for (const auto& renderer : mRenderers)
    if (renderer) renderer->SetEnabled(NewView != View_OutView);
}

void VehicleEquipmentVisual::ShowFar(bool shown) {
  const int layer = shown ? LayerOf(Equipment.Vehicle()) : GameActor::LAYER_INVISIBLE;
  for (const auto& renderer : mRenderers)
    if (renderer) renderer->Node().SetLayer(layer);
}

void VehicleEquipmentVisual::VehicleViewLODChanged(EVehicleViewLOD NewLOD) {
  ShowFar(NewLOD != ViewLOD_2);
  mMaterials.UpdateMaterialSpec(NewLOD);
}

// When followed, the part gets full detail at once, whatever level the vehicle reports. Otherwise
// its layer stays as it is and only the materials change.
void VehicleEquipmentVisual::SetCameraFallow(bool followed) {
  ProcessWeaponShadow();
  if (followed)
    VehicleViewLODChanged(ViewLOD_0);
  else
    mMaterials.UpdateMaterialSpec(Equipment.Vehicle().GetVehicleViewLOD());  // shines no more than the hull
}
