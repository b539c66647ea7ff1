#include "engine_gl/frame_block.h"

#include <algorithm>

namespace engine::gl {
namespace {

Vec4 With(Vec3 v, float w) { return {v.x, v.y, v.z, w}; }
Vec4 Of(Color c, float strength = 1) { return {c.r * strength, c.g * strength, c.b * strength, c.a}; }

// Makes sun and sky together light level ground with about the brightness of its own colour.
constexpr float kSunShare = 0.66f;

// From clip space to texture coordinates and depth.
constexpr Mat4 kToTexture{{0.5f, 0, 0, 0, 0, 0.5f, 0, 0, 0, 0, 0.5f, 0, 0.5f, 0.5f, 0.5f, 1}};

}  // namespace

View SunView(const FrameList& frame, int mapSize) {
  // Objects outside the area cast shadows too.
  const float reach = std::max(frame.shadow.distance, 1.0f), depth = reach + 100;
  const Quat turn = LookRotation(frame.surroundings.sunDirection);
  // Moves by whole pixels only, or the edges of shadows would flicker while the centre moves.
  const float pixel = 2 * reach / float(mapSize);
  Vec3 center = Inverse(turn) * frame.shadow.center;
  center.x = std::floor(center.x / pixel) * pixel;
  center.y = std::floor(center.y / pixel) * pixel;
  View view;
  view.eye = turn * (center - Vec3{0, 0, depth});
  view.view = Inverse(Compose(view.eye, turn, {1, 1, -1}));
  view.projection = Orthographic(reach, 1, 0, 2 * depth);
  return view;
}

FrameBlock MakeFrameBlock(const FrameList& frame, const View& view, const View& sun) {
  const Surroundings& around = frame.surroundings;
  FrameBlock block;
  block.viewProjection = view.projection * view.view;
  block.toShadow = kToTexture * sun.projection * sun.view;
  block.eye = With(view.eye, frame.time);
  block.toSun = With(Normalize(-around.sunDirection), view.shadows ? frame.shadow.strength : 0);
  block.sun = Of(around.sun, kSunShare);
  block.skyLight = Of(around.ambientSky);
  block.groundLight = Of(around.ambientGround);
  block.skyTop = Of(around.skyTop);
  block.skyHorizon = Of(around.skyHorizon);

  const bool fog = view.fog && around.fog != FogMode::None;
  block.fog = {around.fogColor.r, around.fogColor.g, around.fogColor.b, fog ? 1.0f : 0.0f};
  const float length = std::max(around.fogEnd - around.fogStart, 0.01f);
  const std::size_t lamps = std::min<std::size_t>(frame.lights.size(), 4);
  block.fogRange = {around.fogStart, 1 / length, around.fog == FogMode::Exponential ? around.fogDensity : 0,
                    float(lamps)};

  for (std::size_t i = 0; i < lamps; ++i) {
    const PointLight& light = frame.lights[i];
    block.lampPlace[i] = With(light.position, 1 / std::max(light.range * light.range, 0.01f));
    block.lamp[i] = Of(light.color);
  }
  return block;
}

}  // namespace engine::gl
