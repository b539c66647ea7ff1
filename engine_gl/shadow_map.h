#pragma once

#include "engine_gl/handles.h"

namespace engine::gl {

// The sun's view of the scene as depths.
class ShadowMap {
public:
  static constexpr int kSize = 1024;

  void Bind();  // to draw into; emptied
  GLuint Texture() { return depth_.Id(); }

private:
  Framebuffer framebuffer_;
  TextureName depth_;
};

}  // namespace engine::gl
