/*
 * Answers how high the ground is and which way it faces, and gives physics its shape. Terrain
 * turns a world point into fractions of width and depth; TerrainData finds the grid square through
 * Place and interpolates between stored heights. Enabled terrains stand in a shared list in the
 * order of enabling, and Active returns its front.
 */
#include "engine/terrain.h"

#include "engine/engine.h"
#include "engine/physics/shape.h"

#include <algorithm>

namespace engine {
namespace {

struct Terrains {
  std::vector<Terrain*> running;
};

// A position on the grid: the lower corner of its square, and the offset within the square.
struct Place {
  int x, z;
  float dx, dz;
  Place(const TerrainData& data, float u, float v) {
    const auto part = [](float t) { return t > 0 ? std::min(t, 1.0f) : 0.0f; };  // 0 if it isn't a number
    const float cells = float(data.Cells()), fx = part(u) * cells, fz = part(v) * cells;
    // The far edge belongs to the last square: with 4 cells and u = 1, fx is 4, x becomes 3 and dx
    // 1, so that x + 1 is still a stored height.
    x = std::min(int(fx), data.Cells() - 1);
    z = std::min(int(fz), data.Cells() - 1);
    dx = fx - float(x);
    dz = fz - float(z);
  }
};

}  // namespace

float TerrainData::Height(float u, float v) const {
  const Place at(*this, u, v);
  const auto height = [&](int x, int z) { return float(At(at.x + x, at.z + z)); };
  const float low = height(0, 0), high = height(1, 1);
  // Picks the triangle by its third corner. With heights 0 at low, 10 at (1, 0) and 30 at high, dx
  // 0.5 and dz 0.25 give 0.5 * 10 + 0.25 * 20 = 10. On the diagonal both formulas agree, so there
  // is no step.
  const float corner = at.dx > at.dz ? height(1, 0) : height(0, 1);
  const float rise = at.dx > at.dz ? at.dx * (corner - low) + at.dz * (high - corner)
                                   : at.dz * (corner - low) + at.dx * (high - corner);
  return (low + rise) * Step().y;
}

Vec3 TerrainData::Normal(int x, int z) const {
  const int west = std::max(x - 1, 0), east = std::min(x + 1, Cells());
  const int south = std::max(z - 1, 0), north = std::min(z + 1, Cells());
  const Vec3 alongX = Point(east, z) - Point(west, z), alongZ = Point(x, north) - Point(x, south);
  // Z cross X points up; the other order would turn the normals into the ground.
  return physics::Unit(Cross(alongZ, alongX));
}

Vec3 TerrainData::Normal(float u, float v) const {
  const Place at(*this, u, v);
  const Vec3 south = Lerp(Normal(at.x, at.z), Normal(at.x + 1, at.z), at.dx);
  const Vec3 north = Lerp(Normal(at.x, at.z + 1), Normal(at.x + 1, at.z + 1), at.dx);
  return physics::Unit(Lerp(south, north, at.dz));
}

// ---- Terrain, the component

Vec2 Terrain::Fractions(Vec3 world) const {
  // Leaves out the node's rotation and scale, as Place and MakeShape do.
  const Vec3 local = world - Node().Position();
  return {local.x / data_->size.x, local.z / data_->size.z};
}

float Terrain::Height(Vec3 world) const {
  if (!data_) return 0;
  const Vec2 at = Fractions(world);
  return data_->Height(at.x, at.y);
}

Vec3 Terrain::Normal(Vec3 world) const {
  if (!data_) return kUp;
  const Vec2 at = Fractions(world);
  return data_->Normal(at.x, at.y);
}

Ref<Terrain> Terrain::Active() {
  const auto& running = Module<Terrains>().running;
  return running.empty() ? nullptr : running.front();
}

void Terrain::OnEnable() {
  Collider::OnEnable();
  Module<Terrains>().running.push_back(this);
}

void Terrain::OnDisable() {
  std::erase(Module<Terrains>().running, this);
  Collider::OnDisable();
}

Pose Terrain::Place() const { return {Node().Position(), {}}; }

std::shared_ptr<const physics::Shape> Terrain::MakeShape(Vec3) const {
  return data_ ? physics::TerrainShape(data_) : nullptr;
}

}  // namespace engine
