#include "engine_gl/frame_block.h"

#include <algorithm>

namespace engine::gl {
namespace {

Vec4 With(Vec3 v, float w) { return {v.x, v.y, v.z, w}; }
Vec4 Of(Color c) { return {c.r, c.g, c.b, c.a}; }

}  // namespace

FrameBlock MakeFrameBlock(const FrameList& frame, const View& view) {
  const Surroundings& around = frame.surroundings;
  FrameBlock block;
  block.viewProjection = view.projection * view.view;
  block.eye = With(view.eye, frame.time);
  block.toSun = With(Normalize(-around.sunDirection), view.shadows ? frame.shadow.strength : 0);
  block.sun = Of(around.sun);
  block.skyLight = Of(around.ambientSky);
  block.groundLight = Of(around.ambientGround);
  block.skyTop = Of(around.skyTop);
  block.skyHorizon = Of(around.skyHorizon);

  const bool fog = view.fog && around.fog != FogMode::None;
  block.fog = {around.fogColor.r, around.fogColor.g, around.fogColor.b, fog ? 1.0f : 0.0f};
  const float length = std::max(around.fogEnd - around.fogStart, 0.01f);
  block.fogRange = {around.fogStart, 1 / length, around.fog == FogMode::Exponential ? around.fogDensity : 0, 0};

  for (std::size_t i = 0; i < std::min<std::size_t>(frame.lights.size(), 4); ++i) {
    const PointLight& light = frame.lights[i];
    block.lampPlace[i] = With(light.position, 1 / std::max(light.range * light.range, 0.01f));
    block.lamp[i] = Of(light.color);
  }
  return block;
}

}  // namespace engine::gl
