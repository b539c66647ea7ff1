#pragma once

#include "engine/assets/asset.h"

#include <memory>
#include <optional>
#include <span>
#include <vector>

// Clean solids with flat faces and bevelled edges, put together into one mesh. Whichever way an outline runs, faces
// look outwards.
namespace modelling {

using engine::Color;
using engine::Vec2;
using engine::Vec3;

// A closed line of corners. A solid is a row of rings with as many corners each.
using Ring = std::vector<Vec3>;

Ring Rectangle(float halfX, float halfZ);
Ring Circle(float radius, int sides);
Ring Cut(const Ring& ring, float by);     // each corner cut off
Ring Shrunk(const Ring& ring, float by);  // in its x–z plane
Ring Raised(Ring ring, float y);

class Solid {
public:
  // Sides between neighbouring rings, and the first and last one filled. `round`: light runs smoothly around. `spot`:
  // the one place of the texture that it shows.
  void Add(std::span<const Ring> rings, Color color, bool round = false, std::optional<Vec2> spot = {});
  // A face with any outline, seen from where it runs clockwise.
  void AddFace(std::span<const Vec3> corners, std::span<const Vec3> normals, std::span<const Vec2> uvs, Color color);
  void Add(const engine::Mesh& mesh);  // placed, too

  // What follows is turned and moved by this.
  engine::Mat4 place;
  // Metres that a texture covers; it is laid on each face from its main side.
  float tile = 4;

  bool Empty() const { return mesh_->vertices.empty(); }
  std::vector<std::uint32_t> pieces;     // start of each solid in the mesh's indices
  std::shared_ptr<engine::Mesh> Take();  // returns the mesh so far, and begins a new one

private:
  std::shared_ptr<engine::Mesh> mesh_ = std::make_shared<engine::Mesh>();
};

}  // namespace modelling
