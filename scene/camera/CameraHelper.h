#pragma once

#include "engine/component.h"
#include "engine/math/types.h"

#include <array>
#include <cstdint>

namespace engine {
class Camera;
}

// How much detail is shown of small scenery.
enum class EViewLOD : std::int32_t { View_LOD0, View_LOD1, View_InVisible = 5 };
using enum EViewLOD;

// What the camera saw at one moment: scenery is chosen by it on another thread, while the camera moves on.
struct CameraHelper {
  // Near, left, right, far, bottom, top. The first few are enough for some objects: 3 for those on the ground, 4 for
  // pieces of the ground, 6 for everything.
  std::array<engine::Plane, 6> FrustumPlanes;
  engine::Vec3 CameraPosition;

  // A little wider than the picture, and as far as scenery is visible. On the main thread, before the other one begins.
  void CollectCameraFrustum(const engine::Camera& Cam);

  bool IntersectAABBFrustum(engine::Vec3 pos, engine::Vec3 extent, int planeNum) const;
  bool IsAABBInteract(const engine::Bounds& bounds) const;
  bool IsSphereInteract(engine::Vec3 pos, float radius, int planeNum) const;

  // Thresholds and distances are squares, and heights don't count.
  float DistanceFromCamera2WithoutY(engine::Vec3 Pos) const;
  static EViewLOD GetAssetViewLOD(float Distance2, float LOD0, float LOD1);

  // ---- Nothing in the game calls what follows.
  static bool IntersectAABBSphere(const engine::Bounds& bound, engine::Vec3 Pos, float Radius);
};

// Keeps its object turned towards the camera: a sign, such as the one over racers who drive the wrong way.
class RotateToCamera : public engine::Component {
public:
  static constexpr std::string_view kName = "RotateToCamera";
  void OnUpdate() override;
};
