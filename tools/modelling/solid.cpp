/*
 * Builds a mesh out of closed rings of corners. Free functions make or change a ring; Solid::Add
 * joins neighbouring rings with four-cornered faces, closes the ends, and works out which way is
 * outwards. AddFace triangulates a face and appends vertices of its own, transformed by the
 * current `place`, so changing `place`, `tile` or `uv2` affects just what is added later. Take
 * hands over the finished mesh and starts an empty one.
 */
#include "tools/modelling/solid.h"

#include "engine/math/trig.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace modelling {
namespace {

using engine::Cross;
using engine::Dot;
using engine::Normalize;

// The normal, with twice the area as its length.
Vec3 Facing(std::span<const Vec3> ring) {
  // Adds up a fan from the first corner; in a concave outline, the parts outside it count negative
  // and cancel out.
  Vec3 sum;
  for (std::size_t i = 1; i + 1 < ring.size(); ++i) sum += Cross(ring[i] - ring[0], ring[i + 1] - ring[0]);
  return sum;
}

bool InTriangle(Vec3 p, Vec3 a, Vec3 b, Vec3 c, Vec3 normal) {
  // Points on an edge count as inside, so that an ear can't touch another corner.
  const auto side = [&](Vec3 from, Vec3 to) { return Dot(Cross(to - from, p - from), normal); };
  return side(a, b) >= 0 && side(b, c) >= 0 && side(c, a) >= 0;
}

// Triangulates an outline by ear clipping, so that it can be concave.
std::vector<std::uint32_t> Filled(std::span<const Vec3> ring) {
  const Vec3 normal = Facing(ring);
  std::vector<std::uint32_t> left(ring.size()), triangles;
  for (std::uint32_t i = 0; i < left.size(); ++i) left[i] = i;
  while (left.size() > 2) {
    // If no corner passes the test, for example because the rest lie on one line, the first one is
    // cut off. So each round removes a corner, the loop ends, and n corners give n - 2 triangles.
    std::size_t best = 0;
    for (std::size_t i = 0; i < left.size(); ++i) {
      const std::uint32_t a = left[(i + left.size() - 1) % left.size()], b = left[i], c = left[(i + 1) % left.size()];
      const bool ear = Dot(Cross(ring[b] - ring[a], ring[c] - ring[a]), normal) > 0 &&
                       std::ranges::none_of(left, [&](std::uint32_t p) {
                         return p != a && p != b && p != c && InTriangle(ring[p], ring[a], ring[b], ring[c], normal);
                       });
      if (ear) {
        best = i;
        break;
      }
    }
    triangles.insert(triangles.end(),
                     {left[(best + left.size() - 1) % left.size()], left[best], left[(best + 1) % left.size()]});
    left.erase(left.begin() + std::ptrdiff_t(best));
  }
  return triangles;
}

// A negative determinant means a reflection, which reverses the direction in which triangles run.
bool Mirrored(const engine::Mat4& m) { return Dot(Cross(m.Column(0), m.Column(1)), m.Column(2)) < 0; }

Vec2 Laid(Vec3 p, Vec3 normal, float tile) {
  const float x = std::fabs(normal.x), y = std::fabs(normal.y), z = std::fabs(normal.z);
  if (y >= x && y >= z) return {p.x / tile, p.z / tile};
  return x > z ? Vec2{p.z / tile, p.y / tile} : Vec2{p.x / tile, p.y / tile};
}

}  // namespace

// ---- rings

Ring Rectangle(float halfX, float halfZ) {
  return {{-halfX, 0, -halfZ}, {-halfX, 0, halfZ}, {halfX, 0, halfZ}, {halfX, 0, -halfZ}};
}

Ring Circle(float radius, int sides) {
  Ring ring;
  for (int i = 0; i < sides; ++i) {
    // The half step centres an edge, not a corner, on the z axis: 4 sides have corners at 45, 135,
    // 225 and 315 degrees.
    const float angle = (float(i) + 0.5f) * 2 * std::numbers::pi_v<float> / float(sides);
    ring.push_back({trig::Sin(angle) * radius, 0, trig::Cos(angle) * radius});
  }
  return ring;
}

Ring Cut(const Ring& ring, float by) {
  if (by <= 0) return ring;
  Ring cut;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    const Vec3 here = ring[i], before = ring[(i + ring.size() - 1) % ring.size()], after = ring[(i + 1) % ring.size()];
    const auto towards = [&](Vec3 other) {
      // At most 40 % of an edge is cut from each end, so that two cuts can't meet: with `by` 0.5,
      // an edge of length 1 keeps 0.2 in its middle.
      return here + Normalize(other - here) * std::min(by, Length(other - here) * 0.4f);
    };
    cut.push_back(towards(before));
    cut.push_back(towards(after));
  }
  return cut;
}

Ring Shrunk(const Ring& ring, float by) {
  Ring small = ring;
  // Which side of an edge is inside depends on the direction of the outline.
  const float turn = Facing(ring).y > 0 ? 1.0f : -1.0f;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    const auto inwards = [&](Vec3 from, Vec3 to) { return Normalize(Vec3{to.z - from.z, 0, from.x - to.x}) * turn; };
    const Vec3 a = inwards(ring[(i + ring.size() - 1) % ring.size()], ring[i]);
    const Vec3 b = inwards(ring[i], ring[(i + 1) % ring.size()]);
    // Dividing by 1 plus the cosine between both directions moves each edge by exactly `by`: the
    // divisor is 1 at a right angle and 2 on a straight line. Its lower limit of 0.4 keeps sharp
    // corners from moving too far.
    small[i] += (a + b) * (by / std::max(1 + Dot(a, b), 0.4f));
  }
  return small;
}

Ring Raised(Ring ring, float y) {
  for (Vec3& corner : ring) corner.y += y;
  return ring;
}

// ---- solids

void Solid::AddFace(std::span<const Vec3> corners, std::span<const Vec3> normals, std::span<const Vec2> uvs,
                    Color color) {
  const auto first = std::uint32_t(mesh_->vertices.size());
  const Vec3 flat = Normalize(Facing(corners));
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const Vec3 normal = normals.empty() ? flat : normals[i];
    mesh_->vertices.push_back({TransformPoint(place, corners[i]), Normalize(TransformVector(place, normal)),
                               uvs.empty() ? Laid(corners[i], flat, tile) : uvs[i], uv2, PackColor(color)});
  }
  auto triangles = Filled(corners);
  // The list holds complete threes, so reversing all of it also reverses the corners within each
  // triangle.
  if (Mirrored(place)) std::ranges::reverse(triangles);
  for (const std::uint32_t corner : triangles) mesh_->indices.push_back(first + corner);
}

void Solid::Add(std::span<const Ring> rings, Color color, bool round, std::optional<Vec2> spot, bool open) {
  pieces.push_back(std::uint32_t(mesh_->indices.size()));
  // Corner i of a ring is joined to corner i of the next, so all rings need as many corners as the
  // first, and at least two.
  const std::size_t sides = rings.front().size();
  // The last ring faces outwards, away from the first one.
  const auto middle = [](const Ring& ring) {
    Vec3 sum;
    for (const Vec3 corner : ring) sum += corner;
    return sum / float(ring.size());
  };
  // If the last ring is also the first one, the solid is a closed hoop without end faces. Its orientation follows from
  // the sign of its volume.
  const bool hoop = Near(rings.front()[0], rings.back()[0]) && Near(rings.front()[1], rings.back()[1]);
  Vec3 facing;
  float volume = 0;
  for (std::size_t r = 0; r < rings.size(); ++r) {
    // All rings count, because an end may have shrunk to a point and then has no direction of its
    // own.
    facing += Facing(rings[r]);
    for (std::size_t i = 0; hoop && r + 1 < rings.size() && i < sides; ++i) {
      const std::size_t next = (i + 1) % sides;
      const Vec3 corners[] = {rings[r][i], rings[r][next], rings[r + 1][next], rings[r + 1][i]};
      volume += Dot(Facing(corners), corners[0]);
    }
  }
  // Side faces built from low to high point outwards if the rings face the way from the first to
  // the last.
  const bool outwards = hoop ? volume > 0 : Dot(facing, middle(rings.back()) - middle(rings.front())) > 0;

  const auto face = [&](std::vector<Vec3> corners, std::vector<Vec3> normals) {
    if (!outwards) {
      // Both lists are reversed, so that each normal stays with its corner. The normals themselves
      // already point outwards, by the sign in `out`.
      std::ranges::reverse(corners);
      std::ranges::reverse(normals);
    }
    const std::vector<Vec2> uvs(spot ? corners.size() : 0, spot.value_or(Vec2{}));
    AddFace(corners, normals, uvs, color);
  };
  for (std::size_t r = 0; r + 1 < rings.size(); ++r) {
    const Ring &low = rings[r], &high = rings[r + 1];
    std::vector<Vec3> out(sides);
    for (std::size_t i = 0; i < sides; ++i) {
      const std::size_t next = (i + 1) % sides;
      const Vec3 corners[] = {low[i], low[next], high[next], high[i]};
      out[i] = Normalize(Facing(corners)) * (outwards ? 1.0f : -1.0f);
    }
    for (std::size_t i = 0; i < sides; ++i) {
      const std::size_t next = (i + 1) % sides;
      std::vector<Vec3> normals;
      if (round) {
        // Averages with the neighbouring faces of the same band, so that shading is smooth around
        // the solid while edges between bands stay hard.
        const Vec3 left = Normalize(out[(i + sides - 1) % sides] + out[i]), right = Normalize(out[i] + out[next]);
        normals = {left, right, right, left};
      }
      face({low[i], low[next], high[next], high[i]}, normals);
    }
  }
  const auto wide = [hoop](const Ring& ring) { return !hoop && Length(Facing(ring)) > 1e-6f; };
  if (wide(rings.back())) face(rings.back(), {});
  // Reversed, because the first ring has to face the opposite way to the last one.
  if (!open && wide(rings.front())) face({rings.front().rbegin(), rings.front().rend()}, {});
}

// The added mesh keeps its own colours and texture coordinates, and gets no entry in `pieces`.
void Solid::Add(const engine::Mesh& mesh) {
  const auto first = std::uint32_t(mesh_->vertices.size());
  for (engine::Vertex vertex : mesh.vertices) {
    vertex.position = TransformPoint(place, vertex.position);
    vertex.normal = Normalize(TransformVector(place, vertex.normal));
    mesh_->vertices.push_back(vertex);
  }
  for (std::size_t i = 0; i < mesh.indices.size(); i += 3)
    for (std::size_t corner = 0; corner < 3; ++corner)
      mesh_->indices.push_back(first + mesh.indices[i + (Mirrored(place) ? 2 - corner : corner)]);
}

std::shared_ptr<engine::Mesh> Solid::Take() {
  mesh_->Finish();
  // These starts belong to the indices of the mesh that is handed over.
  pieces.clear();
  return std::exchange(mesh_, std::make_shared<engine::Mesh>());
}

}  // namespace modelling
