#pragma once

#include "engine/render/frame_list.h"

#include <array>
#include <span>

// Triangles that are rebuilt for each view. Seen from the eye, front faces run clockwise.
namespace engine {

// The vector from the viewer to a point.
inline Vec3 SightTo(const View& view, Vec3 point) {
  const bool parallel = view.projection(3, 3) == 1;  // orthographic
  return parallel ? Vec3{-view.view(2, 0), -view.view(2, 1), -view.view(2, 2)} : point - view.eye;
}

// A square picture; its corners start at the bottom left.
void AddQuad(FrameList& frame, const std::array<Vec3, 4>& corners, std::uint32_t color);

struct RibbonPoint {
  Vec3 position;
  float width = 1;
  Color color;
};

// A band along the points that turns its face to the viewer, or, with `facing`, against that direction. Texture
// coordinates run from 0 to 1 along it.
void AddRibbon(FrameList& frame, std::span<const RibbonPoint> points, const View& view, const Vec3* facing = nullptr);
Bounds RibbonBounds(std::span<const RibbonPoint> points);

}  // namespace engine
