#pragma once

#include "engine/assets/asset.h"

#include <array>
#include <functional>
#include <span>
#include <vector>

// Light that never changes, worked out once: where the sun doesn't reach, and how dark corners are.
namespace modelling {

using engine::Vec3;

struct Occluders {
  std::vector<std::array<Vec3, 3>> triangles;
  void Add(const engine::Mesh& mesh, const engine::Mat4& place);
};

struct SurfacePoint {
  Vec3 position, normal;
};

// What parallel light from one side meets first, as a picture of distances.
class DepthPicture {
public:
  DepthPicture(const Occluders& occluders, Vec3 toLight, int size);
  // 1: the light reaches the point, 0: it doesn't; in between at soft edges, which are `blur` metres wide.
  float Light(Vec3 point, float blur = 0) const;

private:
  Vec3 Map(Vec3 point) const;
  float At(int x, int y) const;
  int size_;
  Vec3 right_, up_, toLight_, low_;
  float scale_ = 1;
  std::vector<float> nearest_;
};

// How much of the sky each point sees, 0 … 1. Rays from below count half when `ground` is set: it throws light back.
std::vector<float> SkyLight(const Occluders& occluders, std::span<const SurfacePoint> points, int directions, int size);

// Darkens the vertices' colours by what hides the sky from them.
void Shade(std::span<const std::pair<engine::Mesh*, engine::Mat4>> meshes, float strength);

// Runs `each` for 0 … count − 1 on all processors.
void InParallel(std::size_t count, const std::function<void(std::size_t)>& each);

}  // namespace modelling
