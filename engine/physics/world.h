#pragma once

#include "engine/engine.h"
#include "engine/physics/box_tree.h"
#include "engine/physics/shape.h"

#include <algorithm>
#include <vector>

namespace engine::physics {

// All colliders that count at the moment, as an engine module. What the queries answer depends only on what the scene
// holds, never on how it came to be: boxes in the tree are exact, and of equal hits the lower serial counts.
class World {
public:
  explicit World(Engine& engine);
  std::uint32_t NextSerial() { return ++lastSerial_; }
  void Refresh(Collider& collider);  // it came, or its form changed
  void Remove(Collider& collider);

  bool Cast(const Ray& ray, float length, LayerMask mask, RayHit* hit);

  // Colliders whose shape touches a Capsule or Block.
  template <class Volume> std::size_t Overlap(const Volume& volume, LayerMask mask, std::span<Ref<Collider>> found) {
    TakeMoves();
    touched_.clear();
    tree_.Touching(volume.Box(), [&](BoxTree::Item item) {
      const Body& body = bodies_[item];
      if (body.Seen(mask) && Touches(*body.shape, volume.In(body.frame))) touched_.push_back(body.collider);
    });
    std::ranges::sort(touched_, {}, &Collider::serial);
    const std::size_t count = std::min(touched_.size(), found.size());
    std::copy_n(touched_.begin(), count, found.begin());
    return count;
  }

private:
  struct Body {
    Frame frame;
    const Shape* shape = nullptr;
    const Node* node = nullptr;
    Collider* collider = nullptr;
    int leaf = -1;
    bool Seen(LayerMask mask) const { return mask >> (node->layer & 31) & 1; }
  };
  static bool Touches(const Shape& shape, const Capsule& capsule) { return shape.Touches(capsule); }
  static bool Touches(const Shape& shape, const Block& block) { return shape.PushOut(block).has_value(); }
  void TakeMoves();

  std::vector<Body> bodies_;
  std::vector<int> free_;  // numbers of bodies that went
  BoxTree tree_;
  std::vector<Collider*> touched_;  // scratch
  std::uint32_t lastSerial_ = 0;
};

}  // namespace engine::physics
