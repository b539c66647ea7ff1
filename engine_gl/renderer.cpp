/*
 * Turns a frame list into a finished picture in screen_, which ShowInWindow copies to the window
 * and ReadBack copies to memory. Draw first uploads everything that the frame shares: streamed
 * geometry, matrices and one uniform block per view. Then come the shadows, the views in their
 * order and the user interface. Each view draws opaque items, the sky and blended items, either
 * straight into its target or through the intermediate picture of Post. The drawing methods rely
 * on the uploads and on the framebuffer bound before them.
 */
#include "engine_gl/renderer.h"

#include "engine_gl/frame_block.h"

#include <algorithm>
#include <cstring>

namespace engine::gl {
namespace {

constexpr std::size_t kBlockStep = 1024;  // bytes for the frame block of each view; offsets must be multiples of 256
static_assert(sizeof(FrameBlock) <= kBlockStep);

constexpr std::uint32_t kFlushAfter = 6000;  // triangles

// Items without a mesh take their triangles from the frame's own geometry. This check must come
// before DrawOne, which indexes the mesh's parts unchecked.
bool Drawable(const DrawItem& item) { return item.material && (!item.mesh || item.part < item.mesh->parts.size()); }

// A matrix takes the four attributes 5 to 8, one per column. OpenGL ES 3.0 can't start at a later
// instance, so the pointers move instead: with matrices of 64 bytes, column 2 of matrix 3 begins
// at 3 * 64 + 2 * 16 = 224.
void PointAtMatrices(std::size_t first) {
  for (GLuint column = 0; column < 4; ++column) {
    const std::size_t offset = first * sizeof(Mat4) + column * sizeof(Vec4);
    glVertexAttribPointer(5 + column, 4, GL_FLOAT, GL_FALSE, sizeof(Mat4), reinterpret_cast<const void*>(offset));
  }
}

// Rounds the edges, not the sizes, so that neighbours meet without gap or overlap. In a width of
// 101, the left half covers 0 to 51 and the right half 51 to 101; rounding both widths would give
// 51 + 51 = 102.
Viewport PartOf(PixelSize whole, Rect part) {
  const auto pixels = [](float share, int length) { return int(share * float(length) + 0.5f); };
  const int x = pixels(part.x, whole.width), y = pixels(part.y, whole.height);
  return {x, y, {pixels(part.x + part.width, whole.width) - x, pixels(part.y + part.height, whole.height) - y}};
}

void Use(GpuTarget& target, const Viewport& part) {
  glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer.Id());
  glViewport(part.x, part.y, part.size.width, part.size.height);
  glScissor(part.x, part.y, part.size.width, part.size.height);
}

void Clear(const View& view) {
  if (view.clear == ClearMode::Nothing) return;
  // Clearing ignores the viewport, so the rectangle that Use has set for the scissor keeps it
  // inside this view.
  glEnable(GL_SCISSOR_TEST);
  // Clearing obeys the write masks, and earlier drawing may have left them off, as DrawSky does
  // with depth.
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  glDepthMask(GL_TRUE);
  glClearColor(view.clearColor.r, view.clearColor.g, view.clearColor.b, view.clearColor.a);
  // With ClearMode::Sky the old colours stay for now, since DrawSky paints wherever no opaque
  // object is.
  glClear(GL_DEPTH_BUFFER_BIT | (view.clear == ClearMode::Color ? GL_COLOR_BUFFER_BIT : 0));
  glDisable(GL_SCISSOR_TEST);
}

bool ClearsAll(const View& view) { return view.clear == ClearMode::Sky || view.clear == ClearMode::Color; }

// Whether a view clears the whole screen. Otherwise the last frame would remain visible.
bool CoversScreen(const FrameList& frame) {
  // One view has to do it alone. Two halves side by side don't count, which costs just one more
  // clear.
  return std::ranges::any_of(frame.views, [](const View& view) {
    return !view.target && ClearsAll(view) && view.viewport.width >= 1 && view.viewport.height >= 1;
  });
}

// Phones' graphics processors needn't load or store what is drawn over or no longer needed.
void Forget(GLenum what) { glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &what); }

void Blacken(GpuTarget& target) {
  glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer.Id());
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT);
}

}  // namespace

Renderer::Renderer() {
  glFrontFace(GL_CW);
  // Equal depth passes, so a second look can be drawn over the same triangles.
  glDepthFunc(GL_LEQUAL);
}

void Renderer::Draw(const FrameList& frame, PixelSize screen) {
  assets_.Sweep();
  screen_.Resize(screen);
  const View sun = SunView(frame, ShadowMap::kSize);
  if (!frame.indices.empty()) Upload(frame.vertices, frame.indices, stream_);
  // DrawOne needs these matrices, so this comes before the shadows as well as the views.
  UploadMatrices(frame);
  UploadFrameBlocks(frame, sun);
  if (frame.shadow.strength > 0) DrawShadows(frame);
  if (!CoversScreen(frame)) Blacken(screen_);
  // Later views draw over earlier ones. A view that fills a render texture must come before those
  // that show it, or they show its previous picture.
  for (std::size_t i = 0; i < frame.views.size(); ++i) DrawView(frame, i);
  ui_.Draw(frame.ui, screen_);
  // Forget acts on the framebuffer that is bound. The depth can go because ShowInWindow and
  // ReadBack take only colours.
  glBindFramebuffer(GL_FRAMEBUFFER, screen_.framebuffer.Id());
  Forget(GL_DEPTH_ATTACHMENT);
}

// ---- Renderer: uploading the frame's data

void Renderer::UploadMatrices(const FrameList& frame) {
  matrices_ = frame.instances;
  firstMatrix_.clear();
  for (const DrawItem& item : frame.items) {
    // There is one entry per item, drawable or not, so that indices match those of frame.items.
    // Single items get a place behind all instances: with 10 instances, the first single item gets
    // 10 and the next 11, while an instanced item keeps its own firstInstance.
    firstMatrix_.push_back(item.instanceCount ? item.firstInstance : std::uint32_t(matrices_.size()));
    if (!item.instanceCount) matrices_.push_back(item.matrix);
  }
  glBindBuffer(GL_ARRAY_BUFFER, matrixBuffer_.Id());
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(matrices_.size() * sizeof(Mat4)), matrices_.data(), GL_STREAM_DRAW);
}

// One block for each view, then the sun's.
void Renderer::UploadFrameBlocks(const FrameList& frame, const View& sun) {
  // Three views need 4 * 1024 = 4096 bytes, and the sun's block starts at 3072.
  std::vector<std::byte> bytes((frame.views.size() + 1) * kBlockStep);
  for (std::size_t i = 0; i <= frame.views.size(); ++i) {
    const FrameBlock block = MakeFrameBlock(frame, i < frame.views.size() ? frame.views[i] : sun, sun);
    std::memcpy(&bytes[i * kBlockStep], &block, sizeof block);
  }
  glBindBuffer(GL_UNIFORM_BUFFER, frameBuffer_.Id());
  glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(bytes.size()), bytes.data(), GL_STREAM_DRAW);
}

void Renderer::UseFrameBlock(std::size_t view) {
  glBindBufferRange(GL_UNIFORM_BUFFER, 0, frameBuffer_.Id(), GLintptr(view * kBlockStep), sizeof(FrameBlock));
}

// ---- Renderer: drawing views

void Renderer::DrawShadows(const FrameList& frame) {
  shadowMap_.Bind();
  // The index after the last view is the sun's block.
  UseFrameBlock(frame.views.size());
  surfaces_.Begin(frame, Surfaces::Pass::Depth, 0);
  for (std::uint32_t i = frame.shadow.firstItem; i < frame.shadow.firstItem + frame.shadow.itemCount; ++i)
    if (Drawable(frame.items[i])) DrawOne(frame, i);
}

void Renderer::DrawView(const FrameList& frame, std::size_t index) {
  const View& view = frame.views[index];
  GpuTarget& target = view.target ? assets_.Target(view.target) : screen_;
  const Viewport part = PartOf(target.size, view.viewport);
  UseFrameBlock(index);

  // Post effects and reduced resolutions need an intermediate picture. Views over another camera's picture go without.
  const float scale = view.target ? 1 : frame.scale;
  // Views that don't clear need what is already in the target, and Post::Show would replace it.
  if (!ClearsAll(view) || (!view.post.Any() && scale >= 1)) {
    Use(target, part);
    // Invalidating affects the whole attachment, so a view that fills only a part would lose its
    // neighbours' pictures.
    if (ClearsAll(view) && part.size == target.size) Forget(GL_COLOR_ATTACHMENT0);
    DrawThings(frame, view, target);
    return;
  }
  // At a scale of 0.5, a part of 1920 x 1080 is drawn at 960 x 540, and Show stretches it to the
  // full part.
  const PixelSize size{int(float(part.size.width) * scale), int(float(part.size.height) * scale)};
  GpuTarget& picture = post_.Picture(size);
  Use(picture, {0, 0, picture.size});
  Forget(GL_COLOR_ATTACHMENT0);
  DrawThings(frame, view, picture);
  // Must happen before Show, which binds another framebuffer.
  Forget(GL_DEPTH_ATTACHMENT);
  post_.Show(view.post, frame.time, target, part);
}

// The target must be bound already, with its viewport and scissor set by Use; it is passed on only
// for CopyBehind.
void Renderer::DrawThings(const FrameList& frame, const View& view, GpuTarget& target) {
  Clear(view);
  const GLuint shadows = view.shadows && frame.shadow.strength > 0 ? shadowMap_.Texture() : 0;
  solid_.clear();
  blended_.clear();
  for (std::uint32_t i = view.firstItem; i < view.firstItem + view.itemCount; ++i)
    if (Drawable(frame.items[i]))
      (surfaces_.LookOf(frame.items[i]).blend == Blend::None ? solid_ : blended_).push_back(i);

  surfaces_.Begin(frame, Surfaces::Pass::Picture, shadows);
  for (const std::uint32_t item : solid_) DrawOne(frame, item);
  if (view.clear == ClearMode::Sky) {  // after the opaque objects, since it is visible only where there are none
    DrawSky(frame, view);
    // The sky has changed the program, the vertex array and the blend, cull and depth state, so
    // the surfaces start anew.
    surfaces_.Begin(frame, Surfaces::Pass::Picture, shadows);
  }
  // Blended objects come last, whatever their queue, since they need the finished picture behind them.
  bool copied = false;
  for (const std::uint32_t item : blended_) {
    // One copy serves the whole view. It holds what was drawn before the first bending item, so a
    // later one doesn't show blended items drawn in between.
    if (!copied && surfaces_.LookOf(frame.items[item]).flags & kBends) {
      copied = true;
      CopyBehind(target);
    }
    DrawOne(frame, item);
  }
  // The binding of the index buffer belongs to the vertex array, so a later upload could otherwise
  // change the last mesh's.
  glBindVertexArray(0);
}

void Renderer::DrawOne(const FrameList& frame, std::uint32_t index) {
  const DrawItem& item = frame.items[index];
  const SubMesh range = item.mesh ? item.mesh->parts[item.part] : SubMesh{item.firstIndex, item.indexCount, {}};
  glBindVertexArray((item.mesh ? assets_.Of(item.mesh) : stream_).array.Id());
  // glVertexAttribPointer records the buffer bound at that moment, and binding a vertex array
  // doesn't bring this binding back. It comes after Of, which may upload a mesh.
  glBindBuffer(GL_ARRAY_BUFFER, matrixBuffer_.Id());
  PointAtMatrices(firstMatrix_[index]);
  const std::uint32_t times = std::max(item.instanceCount, 1u);
  // Draws the same triangles once per round, until Prepare says there are no more.
  for (int round = 0; surfaces_.Prepare(item, round); ++round) {
    glDrawElementsInstanced(GL_TRIANGLES, GLsizei(range.count), GL_UNSIGNED_INT,
                            reinterpret_cast<const void*>(range.first * sizeof(std::uint32_t)), GLsizei(times));
    // Counts across items and views. 3000 indices drawn 7 times are 7000 triangles, which is
    // enough for a flush.
    waiting_ += range.count / 3 * times;
  }
  // The software renderer prepares triangles on this thread and fills them on others: flushing lets those start early.
  if (waiting_ > kFlushAfter) {
    glFlush();
    waiting_ = 0;
  }
}

// A shader can't reliably read the picture it is drawing into, so bending items read this copy of
// its colours.
void Renderer::CopyBehind(GpuTarget& target) {
  behind_.Resize(target.size);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, target.framebuffer.Id());
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, behind_.framebuffer.Id());
  const auto [width, height] = target.size;
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  // The remaining blended items go to the target again, not into the copy.
  glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer.Id());
  surfaces_.SetBehind(behind_.color.Id());
}

void Renderer::DrawSky(const FrameList& frame, const View& view) {
  const Material* material = frame.surroundings.sky.get();
  // Two programs, each made on first use: 1 with the material's picture, 0 without a material.
  std::unique_ptr<Program>& sky = skies_[material ? 1 : 0];
  if (!sky)
    sky = std::make_unique<Program>("sky", material ? std::vector<std::string>{"PICTURE"} : std::vector<std::string>{});
  sky->Use();
  for (const Input& input : sky->Inputs()) SetInput(input, material->properties.Find(input.property), assets_);
  const Mat4 fromClip = Inverse(view.projection * view.view);
  glUniformMatrix4fv(sky->Place("uFromClip"), 1, GL_FALSE, fromClip.m.data());
  glDisable(GL_BLEND);
  glDisable(GL_CULL_FACE);
  glEnable(GL_DEPTH_TEST);
  // The depth test keeps the sky behind opaque objects. Writing no depth leaves theirs as it is
  // for the blended items that follow.
  glDepthMask(GL_FALSE);
  glBindVertexArray(empty_.Id());
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

// ---- Renderer: the finished picture

void Renderer::ShowInWindow() {
  glBindFramebuffer(GL_READ_FRAMEBUFFER, screen_.framebuffer.Id());
  // Framebuffer 0 is the window's. The copy is pixel for pixel, so screen_ should have the
  // window's size in pixels.
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  const auto [width, height] = screen_.size;
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

// Without a target it reads the screen. Rows come from the bottom up, 4 bytes per pixel, and the
// call waits until the graphics processor has finished drawing them.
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
