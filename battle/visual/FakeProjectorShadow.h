#pragma once

#include "engine/node.h"
#include "engine/render/renderer.h"
#include "scene/GameActor.h"

#include <array>

class VehicleBase;
enum class EVehicleView : std::int32_t;

// The soft shadow under a vehicle: a small transparent mesh on the ground.
class FakeProjectorShadow {
public:
  FakeProjectorShadow() = default;
  FakeProjectorShadow(const VehicleBase& vehicle, const Ref<engine::Node>& body, engine::Vec3 center,
                      engine::Vec3 size);

  void UpdateFakeShaow(float DeltaTime, bool ForceUpdate);
  void EnableFakeShadow(bool enable);  // the quality allows it
  void VehicleViewChanged(EVehicleView NewView);
  void VehicleViewLODChanged(EVehicleViewLOD NewLOD);

private:
  static constexpr int kSide = 4;  // points along each edge
  static void Lay(const engine::Node& sheet, engine::Mesh& mesh, bool onBunkers);
  void Switch();

  const VehicleBase* vehicle_ = nullptr;
  Ref<engine::Node> shadowObj_;
  Ref<engine::MeshRenderer> render_;
  std::shared_ptr<engine::Mesh> shadowMesh_;
  bool enabled_ = true, shadowVisible_ = true, shadowInView_ = true;
  bool lies_ = false;      // since the last picture
  engine::Vec3 corner_;    // of the sheet, in its space
  engine::Vec3 laidAt_;    // where that corner was when the sheet was laid
  float shadowAlpha_ = 1;  // fades from 1, unseen, to 0
};
