#pragma once

#include "battle/visual/VehicleMaterials.h"
#include "engine/node.h"

#include <vector>

class VehicleEquipment;
enum class EVehicleView : std::int32_t;

// The drawn models of one part of a vehicle.
class VehicleEquipmentVisual {
public:
  VehicleEquipmentVisual(VehicleEquipment& part, std::vector<Ref<engine::Node>> objects);
  virtual ~VehicleEquipmentVisual();  // the models go with it

  const std::vector<Ref<engine::Node>>& GetGameObjects() const { return mEquipmentObjs; }
  VehicleMaterials& Materials() { return mMaterials; }

  void VehicleViewChanged(EVehicleView NewView);
  virtual void VehicleViewLODChanged(EVehicleViewLOD NewLOD);
  virtual void UpdateVisual(float /*DeltaTime*/, bool /*force*/) {}
  void SetCameraFallow(bool followed);
  void UpdateDamageTexture(float share) { mMaterials.UpdateDamageTexture(share); }

protected:
  VehicleEquipment& Equipment;
  void ShowFar(bool shown);  // small parts go at a distance

private:
  void ProcessWeaponShadow();
  std::vector<Ref<engine::Node>> mEquipmentObjs;
  std::vector<Ref<engine::Renderer>> mRenderers;
  VehicleMaterials mMaterials;
};
