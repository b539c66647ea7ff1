#pragma once

#include "engine/render/frame_list.h"

#include <array>
#include <span>

// Triangles that are made anew for each view. Seen from the eye, front faces run clockwise.
namespace engine {

// A square picture; its corners start at the bottom left.
void AddQuad(FrameList& frame, const std::array<Vec3, 4>& corners, std::uint32_t color);

struct RibbonPoint {
  Vec3 position;
  float width = 1;
  Color color;
};

// A band along the points that turns its face to `eye`, or, with `facing`, against that direction. Texture coordinates
// run from 0 to 1 along it.
void AddRibbon(FrameList& frame, std::span<const RibbonPoint> points, Vec3 eye, const Vec3* facing = nullptr);
Bounds RibbonBounds(std::span<const RibbonPoint> points);

}  // namespace engine
