/*
 * Makes an OpenGL ES 3.0 context without a window or any surface, on Mesa's surfaceless platform.
 * The constructor goes from display to configuration to context; Fail undoes what was done so far
 * and throws a DisplayError. As there is no surface to measure, Size returns the size that was
 * asked for.
 */
#include "engine_gl/context.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>

namespace engine {
namespace {

class GlContextEgl final : public GlContext {
public:
  explicit GlContextEgl(PixelSize size) : size_(size) {
    const auto platformDisplay =
        reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
    if (platformDisplay) display_ = platformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (display_ == EGL_NO_DISPLAY || !eglInitialize(display_, nullptr, nullptr)) Fail("there is no EGL driver");
    eglBindAPI(EGL_OPENGL_ES_API);
    // Surface type 0 accepts any configuration. By default EGL would look for those that can draw
    // to windows, which a surfaceless display need not have.
    const EGLint wanted[] = {EGL_SURFACE_TYPE, 0, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint count = 0;
    // The call succeeds even if nothing matches, with a count of 0.
    if (!eglChooseConfig(display_, wanted, &config, 1, &count) || !count) Fail("the driver has no OpenGL ES 3.0");
    const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 0, EGL_NONE};
    context_ = eglCreateContext(display_, config, EGL_NO_CONTEXT, version);
    if (context_ == EGL_NO_CONTEXT || !eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, context_))
      Fail("the driver can't make an OpenGL ES 3.0 context");
  }
  ~GlContextEgl() override { Close(); }

  PixelSize Size() const override { return size_; }

private:
  [[noreturn]] void Fail(const std::string& why) {
    // The destructor doesn't run for an object whose constructor throws.
    Close();
    throw DisplayError("Can't draw pictures off-screen: " + why + ". Please install libegl-mesa0 and libgl1-mesa-dri.");
  }
  void Close() {
    if (display_ == EGL_NO_DISPLAY) return;
    // A context that is current would outlive its destruction, so it is released first.
    eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    if (context_ != EGL_NO_CONTEXT) eglDestroyContext(display_, context_);
    display_ = EGL_NO_DISPLAY;  // not terminated: all contexts of the process share it
  }

  PixelSize size_;
  EGLDisplay display_ = EGL_NO_DISPLAY;
  EGLContext context_ = EGL_NO_CONTEXT;
};

}  // namespace

std::unique_ptr<GlContext> MakeEglContext(int width, int height) {
  return std::make_unique<GlContextEgl>(PixelSize{width, height});
}

}  // namespace engine
