/*
 * Fills in the nodes that a vehicle's source leaves out, measuring its meshes to place them. A
 * Completer takes the vehicle's levels and adds parts to the finest one, while the colliders and
 * the overall size come from the coarsest. Positions on a surface come from Probe, which casts a
 * ray at a mesh. Nodes that exist already are kept, as AddPoint and AddCollider look for the name
 * first.
 */
#include "tools/vehiclegen/defaults.h"

#include "engine/physics/triangle.h"

#include <algorithm>
#include <cmath>

namespace vehiclegen {
namespace {

using engine::Mesh;

// A convex body of a mesh's outermost points in many directions, for colliders.
std::shared_ptr<Mesh> Around(const Mesh& mesh) {
  auto body = std::make_shared<Mesh>();
  for (int x = -2; x <= 2; ++x)
    for (int y = -2; y <= 2; ++y)
      for (int z = -2; z <= 2; ++z) {
        // Only the shell of the 5 by 5 by 5 grid, 98 of 125 directions. The inner ones point the
        // same way as an outer one, as (1, 1, 0) and (2, 2, 0) do, or nowhere.
        if (std::max({std::abs(x), std::abs(y), std::abs(z)}) != 2) continue;
        const Vec3 way{float(x), float(y), float(z)};
        const auto farthest = std::ranges::max_element(
            mesh.vertices, {}, [way](const engine::Vertex& vertex) { return Dot(vertex.position, way); });
        if (std::ranges::none_of(body->vertices,
                                 [&](const auto& v) { return Length(v.position - farthest->position) < 0.01f; }))
          body->vertices.push_back(*farthest);
      }
  // A fan from the first point, which doesn't trace the hull's surface; the shape lies in the
  // points. With fewer than three of them there are no triangles.
  for (std::uint32_t i = 1; i + 1 < body->vertices.size(); ++i)
    body->indices.insert(body->indices.end(), {0, i, i + 1});
  body->Finish();
  return body;
}

constexpr engine::Vec2 kMark{0.6f, 0.36f};

struct Spot {
  Vec3 point, normal;
};
// The first point that a ray from far outside hits.
std::optional<Spot> Probe(const Mesh& mesh, Vec3 through, Vec3 way) {
  // Starts 20 units back, so the mesh must not extend farther than that from the given point
  // against the direction.
  const engine::Ray ray{through - way * 20, way};
  float nearest = std::numeric_limits<float>::infinity();
  Vec3 normal;
  for (std::size_t i = 0; i < mesh.indices.size(); i += 3) {
    const auto corner = [&](std::size_t at) { return mesh.vertices[mesh.indices[i + at]].position; };
    const engine::physics::Triangle triangle{corner(0), corner(1), corner(2)};
    if (const float distance = Cast(triangle, ray); distance < nearest) {
      nearest = distance;
      normal = Normalize(triangle.Across());
    }
  }
  if (!std::isfinite(nearest)) return {};
  return Spot{ray.origin + way * nearest, normal};
}

class Completer {
public:
  // The levels must not be empty. With a single one, the model is its own coarsest level.
  explicit Completer(std::span<Model> levels)
      : model_(levels.front()), coarse_(levels.back()), body_(MeshOf(model_, "vehicle_body")) {}

  void Run() {
    if (!body_) return;
    const engine::Bounds box =
        MeshOf(coarse_, "vehicle_body") ? MeshOf(coarse_, "vehicle_body")->bounds : body_->bounds;
    AddCollider("body_collider", "vehicle_body");
    AddCollider("turret_collider", "vehicle_head");
    const float back = -box.Extents().z, middle = box.Center().z;
    AddPoint("zhongxin", {0, 0.85f * box.max.y, middle});
    float side = 0.8f * box.Extents().x, last = 0.7f * back;
    for (const Part& part : model_.parts)
      if (part.name.starts_with("wheel_r")) {
        side = part.at.x;
        // Ends up 0.4 in front of the rearmost right wheel, if that is behind the estimate: with
        // back = -3 the estimate is -2.1, and a wheel at -2.8 moves it to -2.4.
        last = std::min(last, part.at.z + 0.4f);
      }
    for (const float x : {-side, side}) {
      const std::string ending = x < 0 ? "l" : "r";
      AddPoint(ending + "_track_p", {x, 0.02f, 0});
      AddPoint("ludai_" + ending, {x, 0.75f, last}, {-25, 180, 0});
    }
    // Above the engine: at the rear, or below the rotor.
    const auto rotor =
        std::ranges::find_if(model_.parts, [](const Part& part) { return part.name.starts_with("rotate"); });
    const bool helicopter = rotor != model_.parts.end();
    // Read from rotor before the next AddPoint, because adding a part can move the list and leave
    // the iterator invalid.
    const float rear = helicopter ? rotor->at.z - 0.5f : middle + 0.6f * back;
    AddPoint("fire", OnTop(0, rear));
    AddPoint("lucky", OnTop(0.45f * side, middle - 0.5f * back));
    const Mesh* head = MeshOf(model_, "vehicle_head");
    if (!model_.Find("flag_p")) {
      const engine::Bounds top = head ? head->bounds : box;
      const float x = 0.6f * top.min.x, z = top.Center().z - 0.6f * top.Extents().z;
      const auto spot = Probe(head ? *head : *body_, {x, 0, z}, engine::kUp * -1);
      AddPoint("flag_p", {x, spot ? spot->point.y : top.max.y, z}, {}, head ? "vehicle_head" : "vehicle_body");
    }
    if (model_.Find("decal_l")) return;
    helicopter ? StickBelow(rear) : StickOn(head);
  }

private:
  static const Mesh* MeshOf(const Model& model, std::string_view name) {
    const Part* part = model.Find(name);
    return part ? part->mesh.get() : nullptr;
  }

  void AddPoint(const std::string& name, Vec3 at, Vec3 turn = {}, const char* parent = "vehicle_body") {
    if (model_.Find(name)) return;
    Part& part = model_.parts.emplace_back();
    part.name = name;
    part.parent = parent;
    part.at = at;
    part.turn = turn;
  }

  void AddCollider(const std::string& name, const char* of) {
    const Mesh* mesh = MeshOf(coarse_, of);
    // The name is checked here as well, since AddPoint adds nothing for a known one and the lines
    // below change whichever part is last.
    if (!mesh || model_.Find(name)) return;
    AddPoint(name, {}, {}, of);
    model_.parts.back().mesh = Around(*mesh);
    model_.parts.back().meshName = name;
  }

  Vec3 OnTop(float x, float z) const {
    const auto spot = Probe(*body_, {x, 0, z}, engine::kUp * -1);
    return {x, spot ? spot->point.y : body_->bounds.max.y, z};
  }

  // Adds the nodes for marks on both sides of a part, which has this spot on its left.
  void StickAt(const Spot& spot, const char* parent) {
    // The given spot is on the left, so the first pass takes it as it is and the second mirrors it
    // in x. The offset of 0.02 lifts the mark off the surface.
    for (const float side : {1.0f, -1.0f}) {
      const Vec3 normal{side * spot.normal.x, spot.normal.y, spot.normal.z};
      AddPoint(side > 0 ? "decal_l" : "decal_r", Vec3{side * spot.point.x, spot.point.y, spot.point.z} + normal * 0.02f,
               ToEuler(engine::LookRotation(normal * -1)), parent);
      SetMark(model_.parts.back(), kMark);
    }
  }

  // On helicopters, whose turret is the gun below the nose: at the flattest place of the hull's side near this z where
  // no wing hides it.
  void StickBelow(float z) {
    constexpr float kReach = 1, kStep = 0.1f;  // m
    std::optional<Spot> best;
    float least = std::numeric_limits<float>::infinity();
    for (float away = 0; away <= kReach; away += kStep)
      for (float y = body_->bounds.min.y; y < body_->bounds.max.y; y += kStep) {
        std::vector<Vec3> hit;  // from the lower corner behind to the upper one in front, line by line
        for (const float up : {-0.5f, 0.0f, 0.5f})
          for (const float ahead : {-0.5f, 0.0f, 0.5f})
            if (const auto spot = Probe(*body_, {0, y + up * kMark.y, z - away + ahead * kMark.x}, engine::kRight))
              hit.push_back(spot->point);
        if (hit.size() < 9) continue;
        const Vec3 middle = hit[4];
        // Looks at the middle again from the left and above: if the ray first hits something more
        // than 0.1 away from it, another surface covers the place.
        const auto fromAbove = Probe(*body_, middle, Normalize(Vec3{1, -0.6f, 0}));
        if (!fromAbove || Length(fromAbove->point - middle) > 0.1f) continue;
        // The diagonals of the nine points span their average plane. Its normal is turned to the
        // left and must lie within about 41 degrees of straight sideways.
        Vec3 normal = Normalize(Cross(hit[8] - hit[0], hit[6] - hit[2]));
        if (normal.x > 0) normal = normal * -1;
        if (normal.x > -0.75f) continue;
        float out = 0, in = 0;
        for (const Vec3 point : hit) {
          out = std::max(out, Dot(point - middle, normal));
          in = std::max(in, Dot(middle - point, normal));
        }
        // Bulges and dents count equally, and distance counts a little: 0.5 m farther back is as
        // bad as 0.025 m of roughness.
        if (const float rough = out + in + 0.05f * away; rough < least) {
          least = rough;
          // Moved out to the highest of the nine points, so that none of them pokes through the
          // mark.
          best = {middle + normal * out, normal};
        }
      }
    if (best) StickAt(*best, "vehicle_body");
  }

  // On the turret, or on the hull if the turret has no upright sides.
  void StickOn(const Mesh* head) {
    for (const bool onHead : {true, false}) {
      const Mesh* mesh = onHead ? head : body_;
      if (!mesh) continue;
      const Vec3 middle = mesh->bounds.Center() + Vec3{0, 0.25f * mesh->bounds.Extents().y, 0};
      auto spot = Probe(*mesh, {0, middle.y, middle.z}, engine::kRight);
      // A missing or sloping turret side passes the mark on to the hull, which is accepted at any
      // slope; a miss there falls back to the side of its bounds.
      if (onHead && (!spot || std::abs(spot->normal.x) < 0.75f)) continue;
      if (!spot) spot = {{mesh->bounds.min.x, middle.y, middle.z}, engine::kRight * -1};
      return StickAt(*spot, onHead ? "vehicle_head" : "vehicle_body");
    }
  }

  Model &model_, &coarse_;
  const Mesh* body_;
};

}  // namespace

void AddMissingNodes(std::span<Model> levels) { Completer(levels).Run(); }

}  // namespace vehiclegen
