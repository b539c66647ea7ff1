#pragma once

namespace engine {

// The size in pixels of what players see: Module<Screen>(). The window sets it, and so may a test.
struct Screen {
  int width = 1280, height = 720;
  float Aspect() const { return height > 0 ? float(width) / float(height) : 1; }
};

}  // namespace engine
