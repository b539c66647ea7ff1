#pragma once

#include "engine/math/types.h"

#include <cstdint>
#include <limits>
#include <vector>

namespace engine::physics {

// A stretch of a ray.
struct RaySpan {
  float near, far;
  void Clip(float a, float b) {  // not with std::min: compilers make branches of it
    const float first = a < b ? a : b, second = a < b ? b : a;
    near = first > near ? first : near;
    far = second < far ? second : far;
  }
};

// A ray made ready for many boxes. Where a box holds another, the ray enters it no later, to the last bit: so the shape
// of a tree can never decide what a ray hits.
struct RayTest {
  static constexpr float kMiss = std::numeric_limits<float>::infinity();
  Vec3 origin, inverse;

  explicit RayTest(const Ray& ray) : origin(ray.origin) {
    for (int i = 0; i < 3; ++i) inverse[i] = std::fabs(ray.direction[i]) > 1e-30f ? 1 / ray.direction[i] : 1e30f;
  }
  // The distance at which the ray enters the box, `kMiss` if it doesn't within `limit`.
  float Enter(const Bounds& box, float limit) const {
    RaySpan span{0, limit};
    span.Clip((box.min.x - origin.x) * inverse.x, (box.max.x - origin.x) * inverse.x);
    span.Clip((box.min.y - origin.y) * inverse.y, (box.max.y - origin.y) * inverse.y);
    span.Clip((box.min.z - origin.z) * inverse.z, (box.max.z - origin.z) * inverse.z);
    return span.near <= span.far ? span.near : kMiss;
  }
};

// Numbered boxes in a binary tree that stays efficient while boxes are added, moved and removed.
class BoxTree {
public:
  using Item = std::uint32_t;

  int Insert(const Bounds& box, Item item);  // the leaf, which stays until it is removed
  void Move(int leaf, const Bounds& box);
  void Remove(int leaf);

  // Calls found(item) for each box that touches `area`.
  template <class F> void Touching(const Bounds& area, F&& found) const {
    if (root_ >= 0 && nodes_[root_].box.Touches(area)) Touching(root_, area, found);
  }

  // Calls found(item, enter) for each box on the ray within `limit`, nearer ones rather first. `found` may lower it.
  template <class F> void Along(const RayTest& ray, float& limit, F&& found) const {
    if (root_ < 0) return;
    const float enter = ray.Enter(nodes_[root_].box, limit);
    if (enter <= limit) Along(root_, enter, ray, limit, found);
  }

private:
  struct Node {
    Bounds box;
    int parent = -1;  // of a free node: the next free one
    int children[2]{-1, -1};
    Item item = 0;
    bool Leaf() const { return children[0] < 0; }
  };

  template <class F> void Touching(int index, const Bounds& area, F& found) const {
    const Node& node = nodes_[index];
    if (node.Leaf()) return void(found(node.item));
    for (const int child : node.children)
      if (nodes_[child].box.Touches(area)) Touching(child, area, found);
  }

  template <class F> void Along(int index, float enter, const RayTest& ray, float& limit, F& found) const {
    const Node& node = nodes_[index];
    if (node.Leaf()) return void(found(node.item, enter));
    int first = node.children[0], second = node.children[1];
    float near = ray.Enter(nodes_[first].box, limit), far = ray.Enter(nodes_[second].box, limit);
    if (far < near) {
      std::swap(first, second);
      std::swap(near, far);
    }
    if (near <= limit) Along(first, near, ray, limit, found);
    if (far <= limit) Along(second, far, ray, limit, found);
  }

  int NewNode();
  void Free(int index);
  int BestSibling(const Bounds& box) const;
  void Link(int leaf);
  void Unlink(int leaf);
  void Refit(int index);    // from here up to the root
  void Improve(int index);  // swaps a child with a grandchild when that makes the branch smaller

  std::vector<Node> nodes_;
  int root_ = -1, free_ = -1;
};

}  // namespace engine::physics
