#pragma once

#include "engine_gl/gpu_assets.h"
#include "engine_gl/programs.h"

#include <map>
#include <memory>

namespace engine {
struct PostSettings;
}

namespace engine::gl {

// Brings a camera's picture to its place, with the effects over it.
class Post {
public:
  explicit Post(GpuAssets& assets) : assets_(assets), soften_("soften", {}) {}

  // Where the camera draws first.
  GpuTarget& Picture(PixelSize size);
  // Draws that picture over a part of the target.
  void Show(const PostSettings& settings, float seconds, GpuTarget& target, const Viewport& viewport);

private:
  void Soften();
  Program& ProgramFor(const PostSettings& settings);

  GpuAssets& assets_;
  GpuTarget picture_, soft_;
  Program soften_;
  std::map<unsigned, std::unique_ptr<Program>> programs_;
  VertexArray empty_;
};

}  // namespace engine::gl
