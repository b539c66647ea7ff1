#pragma once

#include "engine/engine.h"
#include "engine/physics/box_tree.h"
#include "engine/physics/shape.h"

#include <algorithm>
#include <array>
#include <bit>
#include <vector>

namespace engine::physics {

// All colliders that count at the moment, as an engine module. What the queries answer depends only on what the scene
// holds, never on how it came to be: boxes in the trees are exact, and of equal hits the lower serial counts.
//
// Each layer has its own tree, because most queries are for few objects, such as bridges. New, moved and changed
// colliders are inserted only when a query could find them: vehicles move many times in a frame, and most queries are
// for the ground.
class World {
public:
  explicit World(Engine& engine);
  std::uint32_t NextSerial() { return ++lastSerial_; }
  void Refresh(Collider& collider);  // it was added, or its shape, pose or layer has changed
  void Remove(Collider& collider);

  // `near`: the layers in which the ray has met a box, and so could hit something.
  bool Cast(const Ray& ray, float length, LayerMask mask, RayHit* hit, LayerMask* near = nullptr);

  // The layers that have a box on the ray, and those in which a body was added, moved or removed since Changes() was
  // `when`.
  LayerMask Near(const Ray& ray, float length, LayerMask mask);
  LayerMask ChangedSince(std::uint64_t when, LayerMask mask);
  std::uint64_t Changes() const { return changes_; }

  // Colliders whose shape touches a Sphere or Block.
  template <class Volume> std::size_t Overlap(const Volume& volume, LayerMask mask, std::span<Ref<Collider>> found) {
    Settle(mask);
    touched_.clear();
    const Bounds box = volume.Box();
    EachTree(mask, [&](const BoxTree& tree) {
      tree.Touching(box, [&](BoxTree::Item item) {
        const Body& body = bodies_[item];
        if (Touches(*body.shape, volume.In(body.frame))) touched_.push_back(body.collider);
      });
    });
    std::ranges::sort(touched_, {}, &Collider::serial);
    const std::size_t count = std::min(touched_.size(), found.size());
    std::copy_n(touched_.begin(), count, found.begin());
    return count;
  }

private:
  struct Body {
    Collider* collider = nullptr;
    Frame frame;
    const Shape* shape = nullptr;
    int layer = 0, leaf = -1;  // its tree, and its place there; -1: none
    bool waits = false;
  };
  template <class F> void EachTree(LayerMask mask, F&& found) const {
    for (; mask; mask &= mask - 1) found(trees_[std::size_t(std::countr_zero(mask))]);
  }
  static bool Touches(const Shape& shape, const Sphere& sphere) { return shape.Touches(sphere); }
  static bool Touches(const Shape& shape, const Block& block) { return shape.PushOut(block).has_value(); }
  void TakeMoves();
  void Settle(LayerMask mask);
  void Put(Body& body);

  std::vector<Body> bodies_;
  std::vector<int> free_;     // unused body numbers
  std::vector<int> waiting_;  // bodies that must be inserted into their layer's tree
  LayerMask waitingLayers_ = 0;
  std::array<BoxTree, 32> trees_;
  std::uint64_t changes_ = 0;
  std::array<std::uint64_t, 32> changedAt_{};  // by layer: the number of its last change
  std::vector<Collider*> touched_;             // scratch
  std::uint32_t lastSerial_ = 0;
};

}  // namespace engine::physics
