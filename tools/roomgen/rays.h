#pragma once

#include "engine/assets/asset.h"

#include <array>
#include <span>
#include <vector>

namespace roomgen {

using engine::Vec3;

// Triangles that rays can be sent through, from any number of threads at once.
class RayScene {
public:
  struct Hit {
    std::size_t triangle;
    float distance;
  };
  explicit RayScene(std::vector<std::array<Vec3, 3>> triangles);

  // The nearest one that the ray meets, whichever side it shows; none: `distance` is `most`.
  Hit Nearest(Vec3 from, Vec3 way, float most) const;
  bool Clear(Vec3 from, Vec3 to) const;  // nothing stands between two points

private:
  struct Box {
    Vec3 low, high;
    std::uint32_t first, count;  // triangles of a leaf; of others `first` is the second child, the first one follows
  };
  std::uint32_t Build(std::uint32_t first, std::uint32_t count);
  template <class F> void Walk(Vec3 from, Vec3 way, float& most, const F& meet) const;

  std::vector<std::array<Vec3, 3>> triangles_;
  std::vector<std::uint32_t> order_;
  std::vector<Box> boxes_;
};

}  // namespace roomgen
