#pragma once

#include "engine/physics/query.h"

#include <map>
#include <vector>

// An obstacle, by its place among the small scenery.
struct ColliderInfo {
  int Id = 0;
  int Layer = 0;
  engine::Vec3 WorldPos{};
  engine::Vec3 ColliderCenter{}, ColliderSize = engine::kOne;  // of boxes only
  engine::Vec3 Rotate{};                                       // degrees
  float Scale = 1;
};

// Small scenery has no objects, so nothing collides with it. This creates colliders for the few objects that matter at
// the moment: callers name them again in each cycle, and unused colliders are recycled. All colliders of a pool have
// one mesh, or are boxes.
// Nothing in the game uses this.
class AssetTypedColliderPool {
public:
  explicit AssetTypedColliderPool(Ref<engine::Node> root, std::shared_ptr<engine::Mesh> ColliderMesh = {})
      : root_(std::move(root)), mesh_(std::move(ColliderMesh)) {}

  void EnableCollider(const ColliderInfo& info) { wanted_.try_emplace(info.Id, info); }
  // Ends the cycle. What was there before stays where it is.
  void UpdateTypedColliderPool();

  std::size_t VisibleColliderCount() const { return live_.size(); }
  std::size_t RecycleCount() const { return free_.size(); }

private:
  Ref<engine::Node> NewColliderObject(const ColliderInfo& info);

  const Ref<engine::Node> root_;
  const std::shared_ptr<engine::Mesh> mesh_;
  std::map<int, ColliderInfo> wanted_;  // by id, so that all clients make their colliders in the same order
  std::map<int, Ref<engine::Node>> live_;
  std::vector<Ref<engine::Node>> free_;
};
