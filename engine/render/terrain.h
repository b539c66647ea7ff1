#pragma once

#include "engine/render/renderer.h"

#include <array>

namespace engine {

struct TerrainData;

// Draws the terrain on its node, in square pieces that are as coarse as their distance from the main camera allows.
//
// Without a material of its own it uses the shader "Terrain" with "_Splat", "_Layer0" … "_Layer3", and in "_Tiles" how
// often each layer's picture repeats. Texture coordinates run from 0 to 1 over the whole ground.
class TerrainRenderer : public Component {
public:
  static constexpr std::string_view kName = "TerrainRenderer";
  std::shared_ptr<Material> material;
  float pixelError = 50;  // at 25 the picture is off by one pixel at most
  static void Describe(auto& v) {
    v("material", &TerrainRenderer::material);
    v("pixelError", &TerrainRenderer::pixelError);
  }

  void OnLateUpdate() override;
  void OnDisable() override;

private:
  static constexpr int kLevels = 4;  // each has half the heights of the one before
  struct Piece {
    int x = 0, z = 0;                                         // its first height
    Bounds bounds;                                            // in the world
    std::array<float, kLevels> errors{};                      // metres by which a level is off
    std::array<std::shared_ptr<const Mesh>, kLevels> meshes;  // made when first shown
    Ref<MeshRenderer> renderer;
  };
  void Build();
  void Show(Piece& piece, int level);

  std::shared_ptr<const TerrainData> data_;
  std::vector<Piece> pieces_;
  Ref<engine::Node> ground_;  // holds the pieces
};

}  // namespace engine
