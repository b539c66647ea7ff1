/*
 * Turns the vertices of a mesh into a convex solid. HullOf starts with a tetrahedron, includes the
 * points one by one and has Finish convert the triangles into the index lists of a Polytope.
 * SolidHull then answers rays from the face planes and leaves spheres and blocks to the polytope
 * code. Throughout, the corners of a triangle are ordered so that its normal points outwards; the
 * outline search and the check for a closed surface both depend on that.
 */
#include "engine/assets/asset.h"
#include "engine/physics/polytope.h"

#include <algorithm>
#include <map>
#include <utility>

namespace engine::physics {
namespace {

// A triangle of the unfinished hull, in double precision.
struct Sheet {
  std::array<int, 3> corners;
  double normal[3]{}, height = 0;

  Sheet(const std::vector<Vec3>& points, int a, int b, int c) : corners{a, b, c} {
    const Vec3 &pa = points[std::size_t(a)], &pb = points[std::size_t(b)], &pc = points[std::size_t(c)];
    double length = 0;
    for (int i = 0; i < 3; ++i) {
      const int j = (i + 1) % 3, k = (i + 2) % 3;
      // Widened before subtracting, so that close points don't lose digits. Corners (0,0,0),
      // (1,0,0), (0,1,0) give the normal +z.
      normal[i] = (double(pb[j]) - pa[j]) * (double(pc[k]) - pa[k]) - (double(pb[k]) - pa[k]) * (double(pc[j]) - pa[j]);
      length += normal[i] * normal[i];
    }
    // A triangle without area gets a zero normal, and Above is then 0 for every point.
    for (double& n : normal) n = length > 0 ? n / std::sqrt(length) : 0;
    // Works because `height` is still 0 here: Above returns just normal · pa.
    height = Above(pa);
  }
  // The signed distance from the plane, positive on the outer side.
  double Above(Vec3 p) const { return normal[0] * p.x + normal[1] * p.y + normal[2] * p.z - height; }
};

// The initial hull: four points that are far apart. Empty if all points are in one plane.
std::vector<Sheet> Tetrahedron(const std::vector<Vec3>& points, double tolerance) {
  // The index of the point with the greatest distance; the first one wins a tie.
  const auto farthest = [&](auto&& distance) {
    int best = 0;
    for (int i = 1; i < int(points.size()); ++i)
      if (distance(points[std::size_t(i)]) > distance(points[std::size_t(best)])) best = i;
    return best;
  };
  const Vec3 first = points.front();  // the lowest x
  int a = 0, b = farthest([&](Vec3 p) { return LengthSquared(p - first); });
  const Vec3 line = Normalize(points[std::size_t(b)] - first);
  const int c = farthest([&](Vec3 p) { return LengthSquared(Cross(line, p - first)); });
  const Sheet base(points, a, b, c);
  const int d = farthest([&](Vec3 p) { return std::fabs(base.Above(p)); });
  const double height = base.Above(points[std::size_t(d)]);
  // Written with a negation so that NaN ends here as well.
  if (!(std::fabs(height) > tolerance)) return {};
  // The base must face away from d. Swapping two corners turns its normal around, and the other
  // three triangles are built to match: each shared side runs in opposite directions in its two
  // triangles.
  if (height > 0) std::swap(a, b);
  return {{points, a, b, c}, {points, a, d, b}, {points, b, d, c}, {points, c, d, a}};
}

// Adds a point outside the hull: replaces the triangles that face it by new ones between their outline and the point.
void Include(std::vector<Sheet>& sheets, const std::vector<Vec3>& points, int point, double tolerance) {
  const Vec3 p = points[std::size_t(point)];
  // Points inside the hull, or outside by no more than the tolerance, change nothing.
  if (std::ranges::none_of(sheets, [&](const Sheet& s) { return s.Above(p) > tolerance; })) return;
  // Also removes triangles whose plane contains the point, or new ones could have no area.
  const auto seen =
      std::stable_partition(sheets.begin(), sheets.end(), [&](auto& s) { return s.Above(p) < -tolerance; });
  // Sides of the removed triangles that have no twin among them. Removing a, b, c and a, c, d
  // cancels c-a against a-c and leaves the outline a-b, b-c, c-d, d-a. Each side keeps its
  // direction, so the new triangles face outwards too.
  std::vector<std::pair<int, int>> rim;
  for (auto sheet = seen; sheet != sheets.end(); ++sheet)
    for (std::size_t i = 0; i < 3; ++i) {
      const int from = sheet->corners[i], to = sheet->corners[(i + 1) % 3];
      const auto twin = std::ranges::find(rim, std::pair(to, from));
      if (twin == rim.end())
        rim.emplace_back(from, to);
      else
        rim.erase(twin);
    }
  // Must come before the new triangles are added, which may move the vector and would make `seen`
  // invalid. The rim holds point numbers and isn't affected.
  sheets.erase(seen, sheets.end());
  for (const auto& [from, to] : rim) sheets.emplace_back(points, from, to, point);
}

struct Hull {
  std::vector<Vec3> points;
  std::vector<Polytope::Face> faces;
  std::vector<Polytope::Edge> edges;
  std::vector<Polytope::Corners> triangles;
  // Only views of the lists, cheap enough to make for each query; the Hull must outlive them.
  operator Polytope() const { return {points, faces, edges, triangles}; }
};

// Keeps only the points in use and finds the edges. Empty if the surface isn't closed.
std::optional<Hull> Finish(const std::vector<Sheet>& sheets, const std::vector<Vec3>& points) {
  Hull hull;
  std::map<int, std::uint16_t> used;
  std::map<std::pair<std::uint16_t, std::uint16_t>, std::uint16_t> sides;
  for (const Sheet& sheet : sheets) {
    Polytope::Corners corners;
    for (std::size_t i = 0; i < 3; ++i) {
      // A point gets the next free number when it is first used, so points inside the hull are
      // dropped.
      const auto [found, added] = used.try_emplace(sheet.corners[i], std::uint16_t(hull.points.size()));
      if (added) hull.points.push_back(points[std::size_t(sheet.corners[i])]);
      corners[i] = found->second;
    }
    // Maps each directed side to its face. If a side occurs twice, the later face replaces the
    // earlier one and the count checked at the end comes out too low.
    for (std::size_t i = 0; i < 3; ++i) sides[{corners[i], corners[(i + 1) % 3]}] = std::uint16_t(hull.faces.size());
    hull.triangles.push_back(corners);
    hull.faces.push_back(
        {{float(sheet.normal[0]), float(sheet.normal[1]), float(sheet.normal[2])}, float(sheet.height)});
  }
  for (const auto& [side, face] : sides) {
    const auto twin = sides.find({side.second, side.first});
    if (twin == sides.end()) return {};
    // True for normals less than about a quarter of a degree apart. Such sides only divide a flat
    // face and are not listed as edges.
    const bool flat = Dot(hull.faces[face].normal, hull.faces[twin->second].normal) > 0.99999f;
    // Every edge turns up once in each direction; the one that starts at the lower number is kept.
    if (side.first < side.second && !flat) hull.edges.push_back({side.first, side.second, face, twin->second});
  }
  // Face numbers have 16 bits. If they wrapped around above, the result is thrown away here.
  if (sides.size() != 3 * sheets.size() || sheets.size() > 0xFFFF) return {};
  return hull;
}

std::optional<Hull> HullOf(std::vector<Vec3> points, const Bounds& box) {
  const auto place = [](Vec3 p) { return std::array{p.x, p.y, p.z}; };
  // std::unique only finds equal points that are neighbours.
  std::ranges::sort(points, {}, place);
  points.erase(std::unique(points.begin(), points.end()), points.end());
  // Grows with the body: a diagonal of 10 gives 1e-4.
  const double tolerance = 1e-5 * double(Length(box.Size()));
  std::vector<Sheet> sheets = Tetrahedron(points, tolerance);
  if (sheets.empty()) return {};
  // The four corners of the tetrahedron come by again, but lie on its planes and change nothing.
  for (int i = 0; i < int(points.size()); ++i) Include(sheets, points, i, tolerance);
  return Finish(sheets, points);
}

class SolidHull final : public Shape {
public:
  SolidHull(Hull hull, const Bounds& box) : hull_(std::move(hull)), box_(box) {}

  Bounds Box() const override { return box_; }

  std::optional<Contact> Cast(const Ray& ray, float limit) const override {
    float near = -1, far = limit;
    Vec3 normal;
    for (const Polytope::Face& face : hull_.faces) {
      const float above = Dot(face.normal, ray.origin) - face.height, along = Dot(face.normal, ray.direction);
      // Parallel to this face and outside of it: the ray can't reach the body.
      if (along == 0 && above > 0) return {};
      // The last plane entered from outside is where the ray hits. 6 above a face with along =
      // -0.5 means a distance of 12.
      if (along < 0 && above / -along > near) {
        near = above / -along;
        normal = face.normal;
      }
      if (along > 0) far = std::min(far, above / -along);
    }
    if (near < 0 || near > far) return {};
    return Contact{near, normal};
  }

  bool Touches(const Sphere& sphere) const override { return physics::Touches(hull_, sphere); }
  std::optional<Push> PushOut(const Block& block) const override { return physics::PushOut(hull_, block); }

private:
  Hull hull_;
  Bounds box_;
};

}  // namespace

std::shared_ptr<const Shape> ConvexShape(const Mesh& mesh, Vec3 scale) {
  std::vector<Vec3> points;
  Bounds box;
  for (const Vertex& vertex : mesh.vertices) {
    points.push_back(Scale(vertex.position, scale));
    box.Add(points.back());
  }
  if (points.empty()) return nullptr;
  // The points are given away here, so the fallback below relies on the box alone. It is also used
  // when Finish rejects the hull.
  if (auto hull = HullOf(std::move(points), box)) return std::make_shared<SolidHull>(std::move(*hull), box);
  return BoxShape(box.Center(), box.Grown(0.005f).Extents());  // all points are in one plane: a thin box
}

}  // namespace engine::physics
