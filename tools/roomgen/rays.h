#pragma once

#include "engine/assets/asset.h"

#include <array>
#include <span>
#include <vector>

namespace roomgen {

using engine::Vec3;

// Ray casting against triangles, from any number of threads at once.
class RayScene {
public:
  struct Hit {
    std::size_t triangle;
    float distance;
  };
  explicit RayScene(std::vector<std::array<Vec3, 3>> triangles);

  // The nearest triangle that the ray hits, from either side. If there is none, `distance` is `most`.
  Hit Nearest(Vec3 from, Vec3 way, float most) const;
  bool Clear(Vec3 from, Vec3 to) const;  // whether nothing blocks the line between two points

private:
  struct Box {
    Vec3 low, high;
    // a leaf's triangles; in inner nodes, `first` is the second child, and the first child follows the node
    std::uint32_t first, count;
  };
  std::uint32_t Build(std::uint32_t first, std::uint32_t count);
  template <class F> void Walk(Vec3 from, Vec3 way, float& most, const F& meet) const;

  std::vector<std::array<Vec3, 3>> triangles_;
  std::vector<std::uint32_t> order_;
  std::vector<Box> boxes_;
};

}  // namespace roomgen
