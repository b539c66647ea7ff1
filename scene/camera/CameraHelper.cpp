/*
 * Takes a snapshot of the camera's frustum planes and position, then answers from it whether boxes
 * and spheres are in view and how far away a place is. CollectCameraFrustum has to run before
 * these tests, because they read the stored values and not the live camera.
 */
#include "scene/camera/CameraHelper.h"

#include "core/util/Geometry.h"
#include "engine/render/camera.h"
#include "scene/GameActor.h"
#include "scene/scenery/GameGlobalSetting.h"

#include <algorithm>
#include <cmath>

using engine::Vec3;

void CameraHelper::CollectCameraFrustum(const engine::Camera& Cam) {
  const float far = GameGlobalSetting::Ins().GlobalViewDistance;
  const engine::Vec2 pixels = Cam.PixelSize();
  const float aspect = pixels.x / std::max(pixels.y, 1.0f);
  const engine::Mat4 projection = Cam.orthographic ? engine::Orthographic(Cam.size, aspect, Cam.near, far)
                                                   : engine::Perspective(Cam.fov + 2.5f, aspect, Cam.near, far);
  const auto& [left, right, bottom, top, front, back] = engine::Frustum(projection * Cam.WorldToView()).planes;
  // Reordered because the tests check only the first planeNum entries: with 3, nothing is rejected
  // for being too far, too high or too low.
  FrustumPlanes = {front, left, right, back, bottom, top};
  CameraPosition = Cam.Node().Position();
}

bool CameraHelper::IntersectAABBFrustum(Vec3 pos, Vec3 extent, int planeNum) const {
  return std::all_of(FrustumPlanes.begin(), FrustumPlanes.begin() + planeNum, [&](const engine::Plane& plane) {
    const Vec3 n = plane.normal;
    // The dot product is the box's reach along the normal. Extents (1, 2, 3) and normal (0, 1, 0)
    // reach 2, so a centre 2 behind the plane still passes.
    return plane.Side(pos) + Dot(extent, {std::fabs(n.x), std::fabs(n.y), std::fabs(n.z)}) >= 0;
  });
}

bool CameraHelper::IsAABBInteract(const engine::Bounds& bounds) const {
  return IntersectAABBFrustum(bounds.Center(), bounds.Extents(), 6);
}

bool CameraHelper::IsSphereInteract(Vec3 pos, float radius, int planeNum) const {
  return std::all_of(FrustumPlanes.begin(), FrustumPlanes.begin() + planeNum,
                     [&](const engine::Plane& plane) { return plane.Side(pos) >= -radius; });
}

float CameraHelper::DistanceFromCamera2WithoutY(Vec3 Pos) const {
  return LengthSquared(GameUtil::Flat(Pos - CameraPosition));
}

EViewLOD CameraHelper::GetAssetViewLOD(float Distance2, float LOD0, float LOD1) {
  return Distance2 <= LOD0 ? View_LOD0 : Distance2 <= LOD1 ? View_LOD1 : View_InVisible;
}

bool CameraHelper::IntersectAABBSphere(const engine::Bounds& bound, Vec3 Pos, float Radius) {
  // Clamping the centre into the box gives the box's nearest point; a centre inside gives distance
  // 0.
  const Vec3 nearest = Max(bound.min, Min(bound.max, Pos));
  return LengthSquared(Pos - nearest) < Radius * Radius;
}

void RotateToCamera::OnUpdate() { Node().LookAt(GameActor::GetCachedCamera()->Node().Position()); }
