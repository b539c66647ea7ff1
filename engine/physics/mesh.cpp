/*
 * Lets rays and areas meet the single triangles of a mesh. The triangles and their tree are built
 * without scale, once for each revision of a mesh, and shared through KnownMeshes. A MeshSurface
 * adds the scale of one collider: it takes queries into the space of the mesh and brings the
 * results back.
 */
#include "engine/assets/asset.h"
#include "engine/engine.h"
#include "engine/physics/box_tree.h"
#include "engine/physics/surface.h"

#include <map>

namespace engine::physics {
namespace {

// The triangles of a mesh without scale, shared by all colliders that use it.
struct MeshTriangles {
  // Keeps the mesh alive, so its address, the key in KnownMeshes, can't pass to another mesh while
  // these triangles exist.
  std::shared_ptr<const Mesh> mesh;
  // Must be declared after `mesh`, since the constructor reads it through that member.
  std::uint32_t revision;
  std::vector<Triangle> triangles;
  BoxTree tree;
  Bounds box;

  explicit MeshTriangles(std::shared_ptr<const Mesh> from) : mesh(std::move(from)), revision(mesh->revision) {
    for (const Vertex& vertex : mesh->vertices) box.Add(vertex.position);
    // If the farthest corner is at (100, 0, 0), each box grows by about 0.001.
    const float seam = 1e-5f * Length(Max(-box.min, box.max));  // keeps rounding from opening gaps between the boxes
    const auto corner = [&](std::size_t i) { return mesh->vertices[mesh->indices[i]].position; };
    for (std::size_t i = 0; i + 2 < mesh->indices.size(); i += 3) {
      const Triangle triangle{corner(i), corner(i + 1), corner(i + 2)};
      // Without area there is no normal to report.
      if (triangle.Across() == Vec3{}) continue;
      // The item is the index the triangle gets in the next line.
      tree.Insert(triangle.Box().Grown(seam), BoxTree::Item(triangles.size()));
      triangles.push_back(triangle);
    }
  }
};

struct KnownMeshes {
  std::map<const Mesh*, std::weak_ptr<const MeshTriangles>> byMesh;

  std::shared_ptr<const MeshTriangles> Get(std::shared_ptr<const Mesh> mesh) {
    auto& known = byMesh[mesh.get()];
    std::shared_ptr<const MeshTriangles> triangles = known.lock();
    if (triangles && triangles->revision == mesh->revision) return triangles;
    known = triangles = std::make_shared<MeshTriangles>(std::move(mesh));
    // Has to wait until the new triangles are stored, or the entry just made would count as
    // expired and be erased.
    std::erase_if(byMesh, [](const auto& entry) { return entry.second.expired(); });
    return triangles;
  }
};

class MeshSurface final : public Surface {
public:
  MeshSurface(std::shared_ptr<const MeshTriangles> from, Vec3 scale) : from_(std::move(from)), scale_(scale) {
    // Unscaled divides by the scale, so it must not be 0.
    for (int i = 0; i < 3; ++i)
      if (scale_[i] == 0) scale_[i] = 1e-6f;
    mirrored_ = scale_.x * scale_.y * scale_.z < 0;
  }

  Bounds Box() const override { return Ordered(Scale(from_->box.min, scale_), Scale(from_->box.max, scale_)); }

  // Tests the ray in the unscaled space of the mesh; distances along the ray stay the same.
  std::optional<Contact> Cast(const Ray& ray, float limit) const override {
    // The direction isn't normalized again. With scale 2 it has length 0.5, and 4 units along the
    // ray are 2 in the mesh, where the point really is.
    const Ray inside{Unscaled(ray.origin), Unscaled(ray.direction)};
    constexpr BoxTree::Item kNone = ~0u;
    BoxTree::Item best = kNone;
    from_->tree.Along(RayTest(inside), limit, [&](BoxTree::Item item, float enter) {
      const float distance = std::max(physics::Cast(from_->triangles[item], inside), enter);
      // On a tie the lower index wins, so the order of the visits doesn't matter. As kNone is the
      // highest number, a hit exactly at the first limit counts, too.
      if (distance < limit || (distance == limit && item < best)) {
        limit = distance;
        best = item;
      }
    });
    if (best == kNone) return {};
    // Normals are divided by the scale, not multiplied, to stay perpendicular to the surface.
    return Contact{limit, Unit(Unscaled(Unit(from_->triangles[best].Across())))};
  }

protected:
  void Collect(const Bounds& area, std::vector<Triangle>& found) const override {
    from_->tree.Touching(Ordered(Unscaled(area.min), Unscaled(area.max)), [&](BoxTree::Item item) {
      const Triangle& t = from_->triangles[item];
      found.push_back({Scale(t.a, scale_), Scale(t.b, scale_), Scale(t.c, scale_)});
      // Mirroring reverses the order of the corners; the swap restores it.
      if (mirrored_) std::swap(found.back().b, found.back().c);
    });
  }

private:
  static Bounds Ordered(Vec3 a, Vec3 b) { return {Min(a, b), Max(a, b)}; }
  Vec3 Unscaled(Vec3 v) const { return {v.x / scale_.x, v.y / scale_.y, v.z / scale_.z}; }

  std::shared_ptr<const MeshTriangles> from_;
  Vec3 scale_;
  bool mirrored_ = false;
};

}  // namespace

std::shared_ptr<const Shape> MeshShape(std::shared_ptr<const Mesh> mesh, Vec3 scale) {
  return std::make_shared<MeshSurface>(Module<KnownMeshes>().Get(std::move(mesh)), scale);
}

}  // namespace engine::physics
