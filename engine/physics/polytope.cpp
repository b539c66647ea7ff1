#include "engine/physics/polytope.h"

#include "engine/physics/triangle.h"

#include <algorithm>
#include <limits>

namespace engine::physics {
namespace {

// Keeps the shortest of the pushes that are tried. A depth of 0 or less proves that the bodies don't touch.
struct Shallowest {
  Vec3 front;
  Push push{{}, std::numeric_limits<float>::max()};

  bool Try(Vec3 direction, float depth, float advantage = 0) {
    if (!(depth > 0)) return false;
    if (depth + advantage < push.depth && Dot(direction, front) > -1e-3f) push = {direction, depth};
    return true;
  }
};

bool TryFaces(const Polytope& body, const Block& block, Shallowest& best) {
  return std::ranges::all_of(body.faces, [&](const Polytope::Face& face) {
    return best.Try(face.normal, face.height - Dot(face.normal, block.frame.origin) + block.Reach(face.normal));
  });
}

bool TryBlockFaces(const Polytope& body, const Block& block, Shallowest& best) {
  for (int i = 0; i < 3; ++i) {
    const Vec3 axis = block.frame.axes[std::size_t(i)];
    float low = std::numeric_limits<float>::max(), high = -low;
    for (const Vec3& point : body.points) {
      const float at = Dot(axis, point - block.frame.origin);
      low = std::min(low, at);
      high = std::max(high, at);
    }
    if (!best.Try(axis, high + block.half[i]) || !best.Try(-axis, block.half[i] - low)) return false;
  }
  return true;
}

// Two edges can only touch first if the block's edge points from one side of the body's edge to the other: if the
// normals of the two faces at that edge are on opposite sides of the plane perpendicular to the block's axis.
bool TryEdges(const Polytope& body, const Block& block, Shallowest& best) {
  constexpr float kFacesFirst = 1e-4f;  // prefers a face to an equally good edge, since its direction is steadier
  for (const Polytope::Edge& edge : body.edges) {
    const Vec3 left = body.faces[edge.left].normal, right = body.faces[edge.right].normal;
    const Vec3 along = body.points[edge.to] - body.points[edge.from];
    for (const Vec3& axis : block.frame.axes) {
      if (!(Dot(axis, left) * Dot(axis, right) < 0)) continue;
      Vec3 direction = Cross(along, axis);
      const float length = Length(direction);
      if (length < 1e-3f * Length(along)) continue;  // parallel
      direction = direction / (Dot(direction, left + right) < 0 ? -length : length);
      const float height = Dot(direction, body.points[edge.from] - block.frame.origin);
      if (!best.Try(direction, height + block.Reach(direction), kFacesFirst)) return false;
    }
  }
  return true;
}

}  // namespace

std::optional<Push> PushOut(const Polytope& body, const Block& block, Vec3 front) {
  Shallowest best{front};
  if (!TryFaces(body, block, best) || !TryBlockFaces(body, block, best) || !TryEdges(body, block, best)) return {};
  return best.push;
}

bool Touches(const Polytope& body, const Sphere& sphere) {
  const auto inside = [&](const Polytope::Face& face) { return Dot(face.normal, sphere.center) <= face.height; };
  if (std::ranges::all_of(body.faces, inside)) return true;
  return std::ranges::any_of(body.triangles, [&](const Polytope::Corners& t) {
    return Touches(Triangle{body.points[t[0]], body.points[t[1]], body.points[t[2]]}, sphere);
  });
}

}  // namespace engine::physics
