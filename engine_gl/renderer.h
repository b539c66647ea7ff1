#pragma once

#include "engine/render/frame_list.h"
#include "engine_gl/gpu_assets.h"
#include "engine_gl/surfaces.h"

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
  // Neighbouring items that differ only in their place are drawn together.
  struct Batch {
    const DrawItem* item;
    std::uint32_t firstMatrix, count;
  };
  void UploadMatrices(const FrameList& frame);
  void UploadFrameBlocks(const FrameList& frame);
  void DrawView(const FrameList& frame, std::size_t index, PixelSize screen);
  void DrawBatches(const FrameList& frame, std::span<const Batch> batches);
  void DrawSky(const View& view);

  GpuAssets assets_;
  Surfaces surfaces_{assets_};
  GpuTarget screen_;
  GpuMesh stream_;  // geometry that is made anew in each frame
  Program sky_;
  VertexArray empty_;
  Buffer matrixBuffer_, frameBuffer_;
  std::vector<Mat4> matrices_;
  std::vector<Batch> batches_;
  std::vector<std::uint32_t> firstBatch_;  // of each view, and the end
};

}  // namespace engine::gl
