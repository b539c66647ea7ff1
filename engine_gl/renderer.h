#pragma once

#include "engine/render/frame_list.h"
#include "engine_gl/gpu_assets.h"
#include "engine_gl/post.h"
#include "engine_gl/shadow_map.h"
#include "engine_gl/surfaces.h"
#include "engine_gl/ui_pass.h"

#include <memory>
#include <vector>

namespace engine::gl {

// Draws frame lists into pictures of its own; the window's is a copy of the last one.
class Renderer {
public:
  Renderer();

  void Draw(const FrameList& frame, PixelSize screen);
  void ShowInWindow();
  std::shared_ptr<Texture> ReadBack(const std::shared_ptr<const RenderTexture>& target);  // null: the screen
  const GpuAssets& Assets() const { return assets_; }

private:
  void UploadMatrices(const FrameList& frame);
  void UploadFrameBlocks(const FrameList& frame, const View& sun);
  void UseFrameBlock(std::size_t view);
  void DrawShadows(const FrameList& frame);
  void DrawView(const FrameList& frame, std::size_t index);
  void DrawThings(const FrameList& frame, const View& view, GpuTarget& target);
  void DrawOne(const FrameList& frame, std::uint32_t index);
  void CopyBehind(GpuTarget& target);
  void DrawSky(const FrameList& frame, const View& view);

  GpuAssets assets_;
  Surfaces surfaces_{assets_};
  Post post_{assets_};
  UiPass ui_{assets_};
  ShadowMap shadowMap_;
  GpuTarget screen_;
  GpuTarget behind_;                   // copy of the picture, for objects that refract it
  GpuMesh stream_;                     // geometry that is rebuilt in each frame
  std::unique_ptr<Program> skies_[2];  // of colours, of a picture
  VertexArray empty_;
  Buffer matrixBuffer_, frameBuffer_;
  std::vector<Mat4> matrices_;                  // the frame's instances, then those of single items
  std::uint32_t waiting_ = 0;                   // triangles since the last flush
  std::vector<std::uint32_t> solid_, blended_;  // items of the view at work
  std::vector<std::uint32_t> firstMatrix_;      // by item
};

}  // namespace engine::gl
