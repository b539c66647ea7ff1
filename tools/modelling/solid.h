#pragma once

#include "engine/assets/asset.h"

#include <memory>
#include <optional>
#include <span>
#include <vector>

// Solids with flat faces and bevelled edges, combined into one mesh. Faces always point outwards, whatever the
// direction of the outline.
namespace modelling {

using engine::Color;
using engine::Vec2;
using engine::Vec3;

// A closed line of corners. A solid is a sequence of rings with equally many corners.
using Ring = std::vector<Vec3>;

Ring Rectangle(float halfX, float halfZ);
Ring Circle(float radius, int sides);
Ring Cut(const Ring& ring, float by);     // with bevelled corners
Ring Shrunk(const Ring& ring, float by);  // inset in its x–z plane
Ring Raised(Ring ring, float y);

class Solid {
public:
  // Adds a solid with sides between neighbouring rings, closed by the first and last ring. `round`: smooth normals
  // around it. `spot`: uses only this point of the texture. `open`: without the face at the first ring.
  void Add(std::span<const Ring> rings, Color color, bool round = false, std::optional<Vec2> spot = {},
           bool open = false);
  // A face with any outline, visible from the side from which it runs clockwise.
  void AddFace(std::span<const Vec3> corners, std::span<const Vec3> normals, std::span<const Vec2> uvs, Color color);
  void Add(const engine::Mesh& mesh);  // also transformed by `place`

  // The transformation of all solids that follow.
  engine::Mat4 place;
  // The size of a texture in metres. It is projected onto each face along its main axis.
  float tile = 4;
  Vec2 uv2;  // the second texture coordinates of all faces that follow

  bool Empty() const { return mesh_->vertices.empty(); }
  std::vector<std::uint32_t> pieces;     // start of each solid in the mesh's indices
  std::shared_ptr<engine::Mesh> Take();  // returns the mesh so far, and begins a new one

private:
  std::shared_ptr<engine::Mesh> mesh_ = std::make_shared<engine::Mesh>();
};

}  // namespace modelling
