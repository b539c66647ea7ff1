#pragma once

#include "engine/math/types.h"

namespace modelling {
class Output;
}

// One texture for all plants, and its parts in texture coordinates.
namespace mapgen::leaves {

constexpr engine::Rect kFoliage{0.02f, 0.08f, 0.46f, 0.9f};  // the outside of a crown
constexpr engine::Rect kTwig{0.5f, 0.5f, 0.5f, 0.5f};        // a loose bunch of leaves, growing upwards
constexpr engine::Rect kBranch{0.5f, 0, 0.5f, 0.5f};         // hanging needles
constexpr engine::Vec2 kPlain{0.01f, 0.02f};                 // bark and stone

// Converts a point in a part, from 0 to 1, to texture coordinates.
constexpr engine::Vec2 InPart(engine::Rect part, engine::Vec2 at) {
  return {part.x + part.width * engine::Clamp01(at.x), part.y + part.height * engine::Clamp01(at.y)};
}

void Write(const modelling::Output& out);

}  // namespace mapgen::leaves
