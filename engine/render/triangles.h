#pragma once

#include "engine/render/frame_list.h"

#include <array>

namespace engine {

// Adds a square picture to the frame's triangles. The corners run clockwise from the bottom left.
inline void AddQuad(FrameList& frame, const std::array<Vec3, 4>& corners, std::uint32_t color) {
  constexpr std::array<Vec2, 4> kUv{Vec2{0, 0}, Vec2{0, 1}, Vec2{1, 1}, Vec2{1, 0}};
  const auto first = std::uint32_t(frame.vertices.size());
  for (std::size_t i = 0; i < 4; ++i) frame.vertices.push_back({corners[i], kUp, kUv[i], {}, color});
  for (const std::uint32_t i : {0, 1, 2, 0, 2, 3}) frame.indices.push_back(first + i);
}

}  // namespace engine
