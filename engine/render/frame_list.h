#pragma once

#include "engine/assets/asset.h"
#include "engine/math/types.h"
#include "engine/ui/draw_list.h"

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

// The interface between the engine and the display: one frame as plain data. `engine_gl` draws it and uses nothing
// else; headless runs and tests read it.
namespace engine {

enum class ClearMode : std::uint8_t { Sky, Color, Depth, Nothing };

// Effects over a camera's whole picture, all in one pass. What they read comes by name: "_BrokenTex", "_BrokenValue",
// "_ScreenMaskTex", "_BloodTex", "_BloodAlpha", "_NoiseTex", …
struct PostSettings {
  float bloom = 0, blur = 0;  // strength, 0 … 1
  bool grading = false, grey = false, glass = false, screen = false, nightVision = false;
  Properties inputs;
  bool Any() const { return bloom > 0 || blur > 0 || grading || grey || glass || screen || nightVision; }
};

// One camera's picture.
struct View {
  Mat4 view, projection;
  Vec3 eye;
  std::shared_ptr<const RenderTexture> target;  // null: the screen
  Rect viewport{0, 0, 1, 1};
  ClearMode clear = ClearMode::Sky;
  Color clearColor{0, 0, 0, 1};
  bool fog = true, shadows = true;
  PostSettings post;
  std::uint32_t firstItem = 0, itemCount = 0;  // its range of FrameList::items, in drawing order
};

// Either a part of a mesh, or, without a mesh, triangles of FrameList::indices with vertices in world space.
struct DrawItem {
  std::shared_ptr<const Mesh> mesh;
  std::uint32_t part = 0;
  std::uint32_t firstIndex = 0, indexCount = 0;  // without a mesh
  std::shared_ptr<const Material> material;
  std::shared_ptr<const Properties> extra;  // of this draw alone; overrides the material
  Mat4 matrix;
  std::uint32_t firstInstance = 0, instanceCount = 0;  // of FrameList::instances; none: `matrix` alone
  Bounds bounds;                                       // in the world, of all instances
  std::uint8_t layer = 0;
  std::int16_t sortingLayer = 0, sortingOrder = 0;
  std::int16_t lightmap = -1;     // of Surroundings::lightmaps
  Vec4 lightmapArea{1, 1, 0, 0};  // scale x, y, offset x, y of the second texture coordinates
  bool receivesShadow = true;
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
  std::shared_ptr<const Material> sky;  // instead of the two colours; its "_MainTex" wraps around the horizon
  FogMode fog = FogMode::Linear;
  Color fogColor{0.78f, 0.85f, 0.88f, 1};
  float fogStart = 150, fogEnd = 600, fogDensity = 0.002f;
  std::vector<std::shared_ptr<const Texture>> lightmaps;
  static void Describe(auto& v) {
    v("sunDirection", &Surroundings::sunDirection);
    v("sun", &Surroundings::sun);
    v("ambientSky", &Surroundings::ambientSky);
    v("ambientGround", &Surroundings::ambientGround);
    v("skyTop", &Surroundings::skyTop);
    v("skyHorizon", &Surroundings::skyHorizon);
    v("sky", &Surroundings::sky);
    v("fog", &Surroundings::fog);
    v("fogColor", &Surroundings::fogColor);
    v("fogStart", &Surroundings::fogStart);
    v("fogEnd", &Surroundings::fogEnd);
    v("fogDensity", &Surroundings::fogDensity);
    v("lightmaps", &Surroundings::lightmaps);
  }
};

// The one shadow map: the sun's, hard-edged, around a point.
struct ShadowMap {
  Vec3 center;
  float distance = 70;                         // from the centre to its sides, metres
  float strength = 0;                          // 0: this frame has none
  std::uint32_t firstItem = 0, itemCount = 0;  // what casts, seen by a camera or not; a range of FrameList::items
};

// What every shader sees.
struct ShaderGlobals {
  Properties properties;                        // "_GameTime", "_TreeAlpha", …
  std::set<std::string, std::less<>> keywords;  // switched on for all materials
  // By shader. Up to 250 it leaves out specular light and reflections.
  std::map<std::string, int, std::less<>> maxDetail;
};

struct FrameList {
  std::vector<View> views;  // in drawing order; those with a target first
  std::vector<DrawItem> items;
  std::vector<Mat4> instances;         // copied: their owners reuse their buffers within the frame
  std::vector<Vertex> vertices;        // of particles, lines and trails, rebuilt in each frame
  std::vector<std::uint32_t> indices;  // into `vertices`
  std::vector<PointLight> lights;      // at most 4
  Surroundings surroundings;
  ShadowMap shadow;
  ShaderGlobals globals;
  DrawList ui;  // drawn last, at the screen's full size
  float time = 0;
  float scale = 1;  // the screen's pictures are drawn this much smaller, then stretched
  void Clear();     // keeps the memory, and the widgets, which have a list of their own
};

}  // namespace engine
