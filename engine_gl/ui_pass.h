/*
 * Holds what drawing widgets needs between frames: one program and one set of buffers, refilled by
 * each Draw that has commands.
 */
#pragma once

#include "engine_gl/gpu_assets.h"
#include "engine_gl/programs.h"

namespace engine {
struct DrawList;
}

namespace engine::gl {

// Draws the widgets over a finished picture.
class UiPass {
public:
  explicit UiPass(GpuAssets& assets) : assets_(assets), program_("ui", {}) {}
  void Draw(const DrawList& list, GpuTarget& target);

private:
  void Upload(const DrawList& list);

  // Must outlive this pass.
  GpuAssets& assets_;
  Program program_;
  VertexArray array_;
  Buffer vertices_, indices_;
};

}  // namespace engine::gl
