/*
 * Looks up the parts of a vehicle's model by node name, sorts tracks and wheels by side and
 * derives the vehicle's shape from what it found. The order in the constructor matters: the hull
 * comes first because sides are measured from it, and wheel names are put in lower case before
 * wheels are searched.
 */
#include "battle/visual/VehicleModel.h"

#include "battle/visual/Rotors.h"
#include "engine/assets/files.h"
#include "engine/render/renderer.h"

#include <algorithm>

using engine::Node;
using engine::Vec3;

namespace {

// A drawn mesh comes before a collider's. Null if the node is missing or has neither.
std::shared_ptr<const engine::Mesh> MeshOf(const Ref<Node>& node) {
  if (!node) return nullptr;
  if (const auto renderer = node->Get<engine::MeshRenderer>()) return renderer->mesh;
  const auto collider = node->Get<engine::MeshCollider>();
  return collider ? collider->Mesh() : nullptr;
}

bool IsBone(const Ref<Node>& wheel) { return wheel->name.ends_with("_b"); }
bool IsFar(const Ref<Node>& wheel) { return wheel->name.find("_lod") != std::string::npos; }

// Tracks may have their node in the middle, with only their mesh at the side.
bool IsLeft(const Ref<Node>& node, const Node& body) {
  // The centre goes through world space into the hull's own, so the vehicle's heading doesn't
  // matter. Exactly in the middle counts as right.
  const auto mesh = MeshOf(node);
  return body.PointToLocal(node->PointToWorld(mesh ? mesh->bounds.Center() : Vec3())).x < 0;
}

}  // namespace

VehicleModel::VehicleModel(const Ref<Node>& model) : root(model) {
  if (!root) return;
  const auto named = [this](std::string_view name) { return engine::FindInTree(*root, name); };
  body = named("vehicle_body");
  head = named("vehicle_head");
  center = named("zhongxin");
  bodyCollider = named("body_collider");
  turretCollider = named("turret_collider");
  left.mark = named("l_track_p");
  right.mark = named("r_track_p");
  left.dust = named("ludai_l");
  right.dust = named("ludai_r");

  const auto all = [this](std::string_view part) {
    Nodes found;
    engine::FindAllBelow(*root, part, found);
    return found;
  };
  // This renames the nodes themselves, so later searches must use lower case too.
  for (const auto& node : all(""))  // some models have a "Wheel_01"
    if (const std::string name = engine::LowerCase(node->name); name.find("wheel") != name.npos) node->name = name;
  exhausts = all("maoyan");
  decals = all("decal");
  lamps = all("dengguang");
  rotors = FindRotors(*root);
  farWheels = {all("wheel_lod1"), all("wheel_lod2")};

  const auto split = [this, &all](std::string_view part, Nodes Side::* list) {
    // Without a hull, the root's space decides the side.
    for (const auto& node : all(part)) ((IsLeft(node, body ? *body : *root) ? left : right).*list).push_back(node);
  };
  split("vehicle_track", &Side::tracks);
  split("track_broken", &Side::torn);
  split("wheel", &Side::wheels);
  for (Side* side : {&left, &right}) {
    // The search for "wheel" also finds bones and the simpler wheels; the latter are already in
    // farWheels.
    std::erase_if(side->wheels, [](const auto& node) { return IsBone(node) || IsFar(node); });
    // Front is the largest z: wheels at -2, 2 and 0 end up as 2, 0, -2.
    std::ranges::stable_sort(side->wheels, std::greater(), [](const auto& node) { return node->LocalPosition().z; });
  }
}

VehicleShape VehicleModel::Shape() const {
  VehicleShape shape;
  // A model that belongs to a paint has the size of the model that it replaces.
  const Ref<Node> size = body ? engine::FindInTree(*body, "size_collider") : nullptr;
  // Without a hull both are null, so the branch below can rely on body.
  if (const auto hull = MeshOf(size ? size : body)) {
    engine::Bounds bounds = hull->bounds;
    // A size_collider is taken as it is; skirts widen only the hull's own mesh.
    const auto skirts = size ? nullptr : MeshOf(engine::FindInTree(*body, "zhuangjia"));
    if (skirts) bounds.Add(skirts->bounds);
    shape.size = bounds.Size();
    shape.center = bounds.Center() + body->LocalPosition();
  } else {  // a usual tank or helicopter
    shape.size = rotors.empty() ? engine::Vec3{3.5f, 2.5f, 6} : engine::Vec3{5.4f, 3, 13.75f};
    // Half the height, so that the box stands on the ground: 1.25 for a tank.
    shape.center = {0, shape.size.y / 2, 0};
  }
  shape.hull = MeshOf(bodyCollider);
  return shape;
}
