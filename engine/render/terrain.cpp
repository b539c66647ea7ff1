/*
 * Cuts the ground into square pieces and picks a detail level for each of them from its distance
 * to the main camera. Build makes a child node with one MeshRenderer a piece and measures how far
 * the coarser levels stray from the full heights. OnLateUpdate compares these errors with what the
 * distance allows, and Show hands over the mesh, made on first use. The pieces belong to data_;
 * when the terrain's data is another object, all are built anew.
 */
#include "engine/render/terrain.h"

#include "engine/engine.h"
#include "engine/render/camera.h"
#include "engine/render/terrain_mesh.h"

#include <algorithm>

namespace engine {
namespace {

constexpr int kCells = 32;  // grid squares along the edge of a piece

std::shared_ptr<Material> MaterialOf(const TerrainData& data) {
  auto material = std::make_shared<Material>();
  material->name = material->shader = "Terrain";
  material->queue = 2100;  // after the objects on it, which hide it
  const std::array<PropertyId, 4> pictures{"_Layer0", "_Layer1", "_Layer2", "_Layer3"};
  std::array<float, 4> repeats{1, 1, 1, 1};
  for (std::size_t i = 0; i < std::min(data.layers.size(), repeats.size()); ++i) {
    if (data.layers[i].picture) material->properties.Set(pictures[i], data.layers[i].picture);
    // A tile of 5 on ground 100 wide repeats 20 times.
    repeats[i] = data.layers[i].tile > 0 ? data.size.x / data.layers[i].tile : 1;
  }
  if (data.splat) material->properties.Set("_Splat", data.splat);
  material->properties.Set("_Tiles", Vec4{repeats[0], repeats[1], repeats[2], repeats[3]});
  return material;
}

// Clamps the point into the box first, so the distance is 0 inside it.
float DistanceTo(const Bounds& box, Vec3 point) { return Distance(Max(box.min, Min(box.max, point)), point); }

}  // namespace

void TerrainRenderer::Build() {
  pieces_.clear();
  DestroyNow(ground_);
  const Ref<Terrain> terrain = Node().Get<Terrain>();
  data_ = terrain ? terrain->Data() : nullptr;
  if (!data_) return;
  // The material is read only here: assigning another one shows at the next build.
  const auto paint = material ? material : MaterialOf(*data_);
  ground_ = engine::Node::New("Ground", &Node());
  const int cells = std::min(kCells, data_->Cells());
  for (int z = 0; z < data_->Cells(); z += cells)
    for (int x = 0; x < data_->Cells(); x += cells) {
      Piece& piece = pieces_.emplace_back();
      piece.x = x;
      piece.z = z;
      // Level 0 takes every height, so its error stays 0.
      for (int level = 1; level < kLevels; ++level)
        piece.errors[std::size_t(level)] = TerrainError(*data_, x, z, cells, std::min(1 << level, cells));
      piece.renderer = engine::Node::New("Piece", ground_)->Add<MeshRenderer>();
      piece.renderer->SetSharedMaterial(paint);
      piece.renderer->casting = ShadowCasting::Off;
      piece.renderer->lightmap = terrain->lightmap;
      piece.renderer->lightmapArea = terrain->lightmapArea;
      // The bounds below need a mesh, and the coarsest is the cheapest to make.
      Show(piece, kLevels - 1);
      piece.bounds = piece.renderer->WorldBounds();
    }
}

void TerrainRenderer::Show(Piece& piece, int level) {
  auto& mesh = piece.meshes[std::size_t(level)];
  const int cells = std::min(kCells, data_->Cells());
  if (!mesh)
    mesh = TerrainMesh(*data_, piece.x, piece.z, cells, std::min(1 << level, cells), piece.errors.back() + 0.2f);
  piece.renderer->mesh = mesh;
}

void TerrainRenderer::OnLateUpdate() {
  const Ref<Terrain> terrain = Node().Get<Terrain>();
  if ((terrain ? terrain->Data() : nullptr) != data_ || (data_ && !ground_)) Build();
  const Ref<Camera> camera = Camera::Main();
  if (!camera) return;
  // Allowed error in metres, per metre of distance.
  const float allowed = pixelError / 25 * 2 / (camera->PixelSize().y * camera->Projection()(1, 1));
  const Vec3 eye = camera->Node().Position();
  for (Piece& piece : pieces_) {
    const float most = allowed * DistanceTo(piece.bounds, eye);
    // Goes from coarse to fine until the error fits. If 0.2 m are allowed and the errors are 0,
    // 0.05, 0.15 and 0.6, level 2 is shown.
    int level = kLevels - 1;
    while (level > 0 && piece.errors[std::size_t(level)] > most) --level;
    Show(piece, level);
  }
}

void TerrainRenderer::OnDisable() {
  DestroyNow(ground_);
  pieces_.clear();
  // Makes the next OnLateUpdate see different data and build again once enabled.
  data_ = nullptr;
}

}  // namespace engine
