/*
 * Builds the colliders for a vehicle's logic from its shape, and reports their size. `Build`
 * clears first, so it can be called again for another shape.
 */
#include "battle/vehicle/LogicBody.h"

#include "engine/engine.h"

void LogicBody::Build(const VehicleShape& shape, Ref<engine::Node> root, int layer) {
  Clear();
  shape_ = shape;
  node_ = engine::Node::New("_LogicBody_", root);
  node_->SetActive(false);
  node_->SetLayer(layer);
  const auto addBox = [&](engine::Vec3 size) {
    const auto box = node_->Add<engine::BoxCollider>();
    box->SetCenter(shape.center);
    box->SetSize(size);
    return box;
  };
  box_ = addBox(shape.size);
  if (shape.hull) {
    const auto hull = node_->Add<engine::MeshCollider>();
    hull->SetMesh(shape.hull, true);
    hull_ = hull;
  } else {
    // Without a mesh, the hull is a box of double height around the same center: {3, 2, 6} becomes
    // {3, 4, 6}, and `CollisionSize` gives 95% of that.
    hull_ = addBox({shape.size.x, shape.size.y * 2, shape.size.z});
  }
}

void LogicBody::Clear() {
  if (node_) engine::DestroyNow(node_);
  node_ = {};
  box_ = {};
  hull_ = {};
}

engine::Vec3 LogicBody::CollisionSize() const {
  if (!Built()) return {};
  return shape_.hull ? shape_.hull->bounds.Size() : engine::Scale(shape_.size, {0.95f, 1.9f, 0.95f});
}
