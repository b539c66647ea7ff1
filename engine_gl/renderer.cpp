#include "engine_gl/renderer.h"

#include "engine_gl/frame_block.h"

#include <algorithm>

namespace engine::gl {
namespace {

constexpr std::size_t kBlockStep = 1024;  // from one view's frame block to the next; offsets must be multiples of 256
static_assert(sizeof(FrameBlock) <= kBlockStep);

void PointAtMatrices(std::size_t first) {
  for (GLuint column = 0; column < 4; ++column) {
    const std::size_t offset = first * sizeof(Mat4) + column * sizeof(Vec4);
    glVertexAttribPointer(5 + column, 4, GL_FLOAT, GL_FALSE, sizeof(Mat4), reinterpret_cast<const void*>(offset));
  }
}

bool DrawnTogether(const DrawItem& a, const DrawItem& b) {
  return a.mesh && a.mesh == b.mesh && a.part == b.part && a.material == b.material && a.extra == b.extra &&
         a.lightmap == b.lightmap;
}

}  // namespace

Renderer::Renderer() : sky_("sky", {}) {
  glFrontFace(GL_CW);
  glDepthFunc(GL_LEQUAL);
}

void Renderer::Draw(const FrameList& frame, PixelSize screen) {
  screen_.Resize(screen);
  assets_.Sweep();
  if (!frame.indices.empty()) Upload(frame.vertices, frame.indices, stream_);
  UploadMatrices(frame);
  UploadFrameBlocks(frame);
  for (std::size_t i = 0; i < frame.views.size(); ++i) DrawView(frame, i, screen);
}

void Renderer::UploadMatrices(const FrameList& frame) {
  matrices_.clear();
  batches_.clear();
  firstBatch_.clear();
  for (const View& view : frame.views) {
    firstBatch_.push_back(std::uint32_t(batches_.size()));
    for (const DrawItem& item : std::span(frame.items).subspan(view.firstItem, view.itemCount)) {
      if (item.mesh && item.part >= item.mesh->parts.size()) continue;
      const bool joins = batches_.size() > firstBatch_.back() && DrawnTogether(*batches_.back().item, item);
      if (!joins) batches_.push_back({&item, std::uint32_t(matrices_.size()), 0});
      if (item.instanceCount) {
        const auto instances = std::span(frame.instances).subspan(item.firstInstance, item.instanceCount);
        matrices_.insert(matrices_.end(), instances.begin(), instances.end());
      } else {
        matrices_.push_back(item.matrix);
      }
      batches_.back().count = std::uint32_t(matrices_.size()) - batches_.back().firstMatrix;
    }
  }
  firstBatch_.push_back(std::uint32_t(batches_.size()));
  glBindBuffer(GL_ARRAY_BUFFER, matrixBuffer_.Id());
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(matrices_.size() * sizeof(Mat4)), matrices_.data(), GL_STREAM_DRAW);
}

void Renderer::UploadFrameBlocks(const FrameList& frame) {
  std::vector<std::byte> bytes(frame.views.size() * kBlockStep);
  for (std::size_t i = 0; i < frame.views.size(); ++i) {
    const FrameBlock block = MakeFrameBlock(frame, frame.views[i]);
    std::memcpy(&bytes[i * kBlockStep], &block, sizeof block);
  }
  glBindBuffer(GL_UNIFORM_BUFFER, frameBuffer_.Id());
  glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(bytes.size()), bytes.data(), GL_STREAM_DRAW);
}

void Renderer::DrawView(const FrameList& frame, std::size_t index, PixelSize) {
  const View& view = frame.views[index];
  GpuTarget& target = view.target ? assets_.Target(view.target) : screen_;
  glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer.Id());
  const auto pixels = [](float part, int whole) { return GLint(part * float(whole) + 0.5f); };
  const GLint x = pixels(view.viewport.x, target.size.width), y = pixels(view.viewport.y, target.size.height);
  const GLsizei width = pixels(view.viewport.x + view.viewport.width, target.size.width) - x;
  const GLsizei height = pixels(view.viewport.y + view.viewport.height, target.size.height) - y;
  glViewport(x, y, width, height);
  glScissor(x, y, width, height);
  glEnable(GL_SCISSOR_TEST);
  if (view.clear != ClearMode::Nothing) {
    glDepthMask(GL_TRUE);
    glClearColor(view.clearColor.r, view.clearColor.g, view.clearColor.b, view.clearColor.a);
    glClear(GL_DEPTH_BUFFER_BIT | (view.clear == ClearMode::Color ? GL_COLOR_BUFFER_BIT : 0));
  }
  glBindBufferRange(GL_UNIFORM_BUFFER, 0, frameBuffer_.Id(), GLintptr(index * kBlockStep), sizeof(FrameBlock));

  const auto batches = std::span(batches_).subspan(firstBatch_[index], firstBatch_[index + 1] - firstBatch_[index]);
  const auto solid = std::ranges::find_if(
      batches, [](const Batch& batch) { return batch.item->material && batch.item->material->queue >= 3000; });
  DrawBatches(frame, {batches.begin(), solid});
  if (view.clear == ClearMode::Sky) DrawSky(view);  // only where nothing solid stands
  DrawBatches(frame, {solid, batches.end()});
  glDisable(GL_SCISSOR_TEST);
}

void Renderer::DrawBatches(const FrameList& frame, std::span<const Batch> batches) {
  surfaces_.Begin(frame.globals);
  for (const Batch& batch : batches) {
    const DrawItem& item = *batch.item;
    surfaces_.Set(item.material.get(), item.extra.get());
    GpuMesh& mesh = item.mesh ? assets_.Of(item.mesh) : stream_;
    glBindVertexArray(mesh.array.Id());
    glBindBuffer(GL_ARRAY_BUFFER, matrixBuffer_.Id());
    PointAtMatrices(batch.firstMatrix);
    const std::uint32_t first = item.mesh ? item.mesh->parts[item.part].first : item.firstIndex;
    const std::uint32_t count = item.mesh ? item.mesh->parts[item.part].count : item.indexCount;
    glDrawElementsInstanced(GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_INT,
                            reinterpret_cast<const void*>(first * sizeof(std::uint32_t)), GLsizei(batch.count));
  }
  glBindVertexArray(0);
}

void Renderer::DrawSky(const View& view) {
  sky_.Use();
  const Mat4 fromClip = Inverse(view.projection * view.view);
  glUniformMatrix4fv(sky_.Place("uFromClip"), 1, GL_FALSE, fromClip.m.data());
  glDisable(GL_BLEND);
  glDisable(GL_CULL_FACE);
  glEnable(GL_DEPTH_TEST);
  glDepthMask(GL_FALSE);
  glBindVertexArray(empty_.Id());
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

void Renderer::ShowInWindow() {
  glBindFramebuffer(GL_READ_FRAMEBUFFER, screen_.framebuffer.Id());
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  const auto [width, height] = screen_.size;
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

std::shared_ptr<Texture> Renderer::ReadBack(const std::shared_ptr<const RenderTexture>& target) {
  GpuTarget& from = target ? assets_.Target(target) : screen_;
  auto picture = std::make_shared<Texture>();
  picture->width = from.size.width;
  picture->height = from.size.height;
  picture->pixels.resize(std::size_t(picture->width) * std::size_t(picture->height) * 4);
  glBindFramebuffer(GL_FRAMEBUFFER, from.framebuffer.Id());
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(0, 0, picture->width, picture->height, GL_RGBA, GL_UNSIGNED_BYTE, picture->pixels.data());
  return picture;
}

}  // namespace engine::gl
