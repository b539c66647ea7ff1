#pragma once

#include "engine/math/types.h"

namespace modelling {
class Output;
}

// One picture for all that grows; its parts, in texture coordinates.
namespace mapgen::leaves {

constexpr engine::Rect kFoliage{0.02f, 0.08f, 0.46f, 0.9f};  // a crown seen from outside
constexpr engine::Rect kTwig{0.5f, 0.5f, 0.5f, 0.5f};        // a loose bunch; grows from below
constexpr engine::Rect kBranch{0.5f, 0, 0.5f, 0.5f};         // needles hanging down
constexpr engine::Vec2 kPlain{0.01f, 0.02f};                 // bark and stone

// A point of a part, whose own coordinates run from 0 to 1.
constexpr engine::Vec2 InPart(engine::Rect part, engine::Vec2 at) {
  return {part.x + part.width * engine::Clamp01(at.x), part.y + part.height * engine::Clamp01(at.y)};
}

void Write(const modelling::Output& out);

}  // namespace mapgen::leaves
