#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace engine::gl {

enum class Blend : std::uint8_t { None, Alpha, Add, Unseen };  // Unseen: only its depth counts

enum LookFlag : std::uint8_t {
  kBothSides = 1,
  kBackSides = 2,     // only them
  kOverAll = 4,       // nothing hides it
  kHidesNothing = 8,  // writes no depth
  kOnGround = 16,     // lies on another surface and must not flicker with it (z-fighting)
  kBends = 32,        // shows what is behind it, out of place
};

// How a shader name of the game's materials is drawn.
struct Look {
  std::string_view name;
  std::string_view shader;   // in engine_gl/shaders
  std::string_view defines;  // separated by spaces
  Blend blend = Blend::None;
  int flags = 0;
  std::string_view then = {};  // a second look, drawn on top
};

std::span<const Look> AllLooks();

// An unknown name is plain scenery and one log line.
const Look& FindLook(std::string_view name);

}  // namespace engine::gl
