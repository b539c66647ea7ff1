/*
 * Joins a context, with or without a window, to the renderer that draws in it. Draw lets the
 * renderer make the picture at the context's present size; only with a window does it go on to
 * show and swap it. ReadBack fetches pictures from the renderer in both cases.
 */
#include "engine_gl/display.h"

#include "engine/platform.h"
#include "engine_gl/renderer.h"

#include <GLES3/gl3.h>

namespace engine {
namespace {

std::string DriverText(GLenum name) {
  // OpenGL returns null if it can't answer, and a std::string must not be made from that.
  const auto* text = reinterpret_cast<const char*>(glGetString(name));
  return text ? text : "";
}

}  // namespace

std::unique_ptr<Display> Display::Headless(int width, int height) {
  // The constructor is private, so std::make_unique can't call it.
  return std::unique_ptr<Display>(new Display(MakeEglContext(width, height)));
}

std::unique_ptr<Display> Display::Window(int width, int height, const std::string& title) {
  return std::unique_ptr<Display>(new Display(MakeWindowContext(width, height, title)));
}

// The context must exist and be current before the renderer is made; the order of the members
// ensures it.
Display::Display(std::unique_ptr<GlContext> context)
    : context_(std::move(context)), renderer_(std::make_unique<gl::Renderer>()) {}
Display::~Display() = default;

void Display::Serve(Desktop& desktop) {
  context_->Serve(desktop);
  desktop.graphicsDevice = DriverText(GL_RENDERER);
  desktop.openGl = DriverText(GL_VERSION);
}

bool Display::Software() const {
  const std::string name = DriverText(GL_RENDERER);
  // Mesa's software drivers put more text around these names, so this searches within the name.
  return name.find("llvmpipe") != name.npos || name.find("softpipe") != name.npos;
}

int Display::Width() const { return context_->Size().width; }
int Display::Height() const { return context_->Size().height; }
std::size_t Display::AssetCount() const { return renderer_->Assets().Count(); }

void Display::Draw(const FrameList& frame) {
  renderer_->Draw(frame, context_->Size());
  if (!context_->HasWindow()) return;
  renderer_->ShowInWindow();
  context_->Swap();
}

std::shared_ptr<Texture> Display::ReadBack() { return renderer_->ReadBack(nullptr); }
std::shared_ptr<Texture> Display::ReadBack(const std::shared_ptr<const RenderTexture>& target) {
  return renderer_->ReadBack(target);
}

}  // namespace engine
