#pragma once

#include "engine/assets/asset.h"

#include <array>
#include <functional>
#include <span>
#include <vector>

// Baked light: shadows of the sun, and ambient occlusion.
namespace modelling {

using engine::Vec3;

struct Occluders {
  std::vector<std::array<Vec3, 3>> triangles;
  void Add(const engine::Mesh& mesh, const engine::Mat4& place);
};

struct SurfacePoint {
  Vec3 position, normal;
};

// A depth map: the distance at which parallel light from one direction meets the first surface.
class DepthPicture {
public:
  DepthPicture(const Occluders& occluders, Vec3 toLight, int size);
  // 1 if the light reaches the point, 0 if it doesn't, and between at soft edges, which are `blur` metres wide.
  float Light(Vec3 point, float blur = 0) const;

private:
  Vec3 Map(Vec3 point) const;
  float At(int x, int y) const;
  int size_;
  Vec3 right_, up_, toLight_, low_;
  float scale_ = 1;
  std::vector<float> nearest_;
};

// The share of the sky that each point sees, 0 … 1.
std::vector<float> SkyLight(const Occluders& occluders, std::span<const SurfacePoint> points, int directions, int size);

// Darkens the colours of vertices that see little of the sky.
void Shade(std::span<const std::pair<engine::Mesh*, engine::Mat4>> meshes, float strength);

// Runs `each` for 0 … count − 1 on all CPU cores.
void InParallel(std::size_t count, const std::function<void(std::size_t)>& each);

}  // namespace modelling
