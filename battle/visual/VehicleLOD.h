#pragma once

#include "engine/render/renderer.h"
#include "scene/GameActor.h"

#include <array>

class VehicleBase;

// The meshes of a vehicle's hull and turret, in three levels of detail. The two simpler ones come on nodes of their
// own, "vehicle_body_lod1" for example, which go once the meshes are taken.
class VehicleLOD {
public:
  VehicleLOD() = default;
  VehicleLOD(const VehicleBase& vehicle, const Ref<engine::Node>& model);
  void ChangeViewLOD(EVehicleViewLOD lod);
  const std::shared_ptr<const engine::Mesh>& VehicleBodyShadowMesh() const { return body_.meshes[2]; }

private:
  struct Part {
    Ref<engine::MeshRenderer> renderer;
    std::array<std::shared_ptr<const engine::Mesh>, 3> meshes;
  };
  static Part Take(const Ref<engine::Node>& model, const std::string& name);

  const VehicleBase* vehicle_ = nullptr;
  Part body_, head_;
};
