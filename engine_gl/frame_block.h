#pragma once

#include "engine/render/frame_list.h"

namespace engine::gl {

// Frame data for all shaders, in the layout of `Frame` in shaders/frame.glsl.
struct FrameBlock {
  Mat4 viewProjection, toShadow;
  Vec4 eye, toSun;
  Vec4 sun, skyLight, groundLight;
  Vec4 skyTop, skyHorizon;
  Vec4 fog, fogRange;
  Vec4 lampPlace[4], lamp[4];
};

FrameBlock MakeFrameBlock(const FrameList& frame, const View& view, const View& sun);

// The sun's view of the surroundings of the shadow map's centre.
View SunView(const FrameList& frame, int mapSize);

}  // namespace engine::gl
