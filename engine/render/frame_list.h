#pragma once

#include "engine/assets/asset.h"
#include "engine/math/types.h"

#include <cstdint>
#include <memory>
#include <vector>

// The border between the engine and the display: one frame as plain data. `engine_gl` draws it and knows nothing else;
// headless runs and tests read it.
namespace engine {

enum class ClearMode : std::uint8_t { Sky, Color, Depth, Nothing };

struct PostSettings {  // 0 switches an effect off
  float bloom = 0, blur = 0, grey = 0, crack = 0, blood = 0, nightVision = 0;
  Color tint{1, 1, 1, 1};
  std::shared_ptr<const Texture> mask;
};

// One camera's picture.
struct View {
  Mat4 view, projection;
  Vec3 eye;
  std::shared_ptr<RenderTexture> target;  // null: the screen
  Rect viewport{0, 0, 1, 1};
  ClearMode clear = ClearMode::Sky;
  Color clearColor{0, 0, 0, 1};
  bool fog = true, shadows = true;
  PostSettings post;
  std::uint32_t firstItem = 0, itemCount = 0;  // its range of FrameList::items, in drawing order
};

struct DrawItem {
  std::shared_ptr<const Mesh> mesh;
  std::uint32_t part = 0;
  std::shared_ptr<const Material> material;
  std::shared_ptr<const Properties> extra;  // of this draw alone; overrides the material
  Mat4 matrix;
  std::uint32_t firstInstance = 0, instanceCount = 0;  // of FrameList::instances; none: `matrix` alone
  Bounds bounds;                                       // in the world
  std::uint8_t layer = 0;
  std::int16_t sortingLayer = 0, sortingOrder = 0;
  std::int16_t lightmap = -1;
  bool castsShadow = false, receivesShadow = true;
};

struct PointLight {
  Vec3 position;
  Color color;
  float range = 10;
};

enum class FogMode : std::uint8_t { None, Linear, Exponential };

// Light and air of a scene.
struct Surroundings {
  Vec3 sunDirection{0.4f, -0.8f, 0.45f};  // the way the light goes
  Color sun{1.0f, 0.95f, 0.85f, 1};
  Color ambientSky{0.55f, 0.62f, 0.72f, 1}, ambientGround{0.35f, 0.33f, 0.30f, 1};
  Color skyTop{0.36f, 0.56f, 0.80f, 1}, skyHorizon{0.78f, 0.85f, 0.88f, 1};
  FogMode fog = FogMode::Linear;
  Color fogColor{0.78f, 0.85f, 0.88f, 1};
  float fogStart = 150, fogEnd = 600, fogDensity = 0.002f;
  float shadowStrength = 0.6f, shadowDistance = 70;
  std::vector<std::shared_ptr<const Texture>> lightmaps;
};

struct FrameList {
  std::vector<View> views;  // in drawing order; those with a target first
  std::vector<DrawItem> items;
  std::vector<Mat4> instances;  // copied: their owners reuse their buffers within the frame
  std::vector<PointLight> lights;  // at most 4
  std::shared_ptr<const Surroundings> surroundings;
  Properties globals;
  Vec3 shadowCenter;  // what the one shadow map is around
  float time = 0;
  void Clear();
};

}  // namespace engine
