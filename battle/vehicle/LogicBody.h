#pragma once

#include "battle/vehicle/BodyPose.h"
#include "engine/physics/query.h"

// The data of a vehicle's model that the battle's logic needs.
struct VehicleShape {
  engine::Vec3 size = engine::kOne;          // of its box
  engine::Vec3 center;                       // of the box, from the model's origin
  std::shared_ptr<const engine::Mesh> hull;  // what others run into; none: the box
  BodyPose::Feet Feet() const {
    const float reach = 0.375f * size.z;
    return {{center.x, 0, center.z + reach}, {center.x, 0, center.z - reach}, center};
  }
};

// A vehicle as the battle computes with it: the same on all clients, whatever they draw. It changes in game frames
// only.
class LogicBody {
public:
  engine::Vec3 position;
  float angle = 0;  // heading, degrees
  BodyPose pose;    // follows them

  // Its colliders hang on a node of their own that never moves and that no query finds.
  void Build(const VehicleShape& shape, Ref<engine::Node> root, int layer);
  void Clear();
  bool Built() const { return bool(node_); }
  const VehicleShape& Shape() const { return shape_; }
  engine::Vec3 CollisionSize() const;
  const Ref<engine::Node>& Node() const { return node_; }
  const Ref<engine::BoxCollider>& Box() const { return box_; }
  const Ref<engine::Collider>& Hull() const { return hull_; }

  engine::Quat Rotation() const { return pose.terrain * engine::AngleAxis(angle, engine::kUp); }

private:
  VehicleShape shape_;
  Ref<engine::Node> node_;
  Ref<engine::BoxCollider> box_;
  Ref<engine::Collider> hull_;
};
