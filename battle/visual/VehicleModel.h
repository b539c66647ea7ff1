#pragma once

#include "battle/vehicle/LogicBody.h"
#include "engine/node.h"

#include <array>
#include <vector>

// The parts of a vehicle's model that code looks for, by the names of their nodes. Any of them may be missing.
struct VehicleModel {
  using Nodes = std::vector<Ref<engine::Node>>;

  VehicleModel() = default;
  explicit VehicleModel(const Ref<engine::Node>& root);

  Ref<engine::Node> root;
  Ref<engine::Node> body, head;                    // "vehicle_body", "vehicle_head": hull and turret
  Ref<engine::Node> bodyCollider, turretCollider;  // "body_collider", "turret_collider"
  Ref<engine::Node> center;                        // "zhongxin": what enemies aim at

  // What a vehicle has on its left and on its right. The place decides, not the name.
  struct Side {
    Nodes tracks, torn;      // "vehicle_track…", "track_broken…"
    Nodes wheels;            // "wheel…", from front to back
    Ref<engine::Node> mark;  // "l_track_p", "r_track_p": where it touches the ground
    Ref<engine::Node> dust;  // "ludai_l", "ludai_r"
  } left, right;
  std::array<Nodes, 2> farWheels;  // "wheel_lod1", "wheel_lod2": each replaces all wheels at a distance

  Nodes rotors;    // "rotate…", without the two looks of each
  Nodes exhausts;  // "maoyan…"
  Nodes decals;    // "decal…": where pictures are stuck on
  Nodes lamps;     // "dengguang…"

  VehicleShape Shape() const;  // its shape for the battle's logic
  bool HasTracks() const { return !left.tracks.empty() || !right.tracks.empty(); }
};
