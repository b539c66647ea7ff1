#pragma once

#include <memory>
#include <stdexcept>
#include <string>

namespace engine {

struct Desktop;
class Input;

// Rendering is impossible here; the text tells the player why, and what helps.
struct DisplayError : std::runtime_error {
  using std::runtime_error::runtime_error;
};
struct NoDesktop : DisplayError {  // to open a window on
  using DisplayError::DisplayError;
};

struct PixelSize {
  int width = 0, height = 0;
  friend bool operator==(PixelSize, PixelSize) = default;
};

// An OpenGL ES 3.0 context, current on the thread that made it.
class GlContext {
public:
  virtual ~GlContext() = default;
  virtual PixelSize Size() const = 0;               // of the picture
  virtual bool HasWindow() const { return false; }  // then framebuffer 0 is what players see
  virtual void Swap() {}
  virtual void PumpEvents(Input&) {}
  virtual bool Closed() const { return false; }
  virtual bool Minimised() const { return false; }
  virtual void Serve(Desktop&) {}
};

// Draws into framebuffers of its own and needs no window system.
std::unique_ptr<GlContext> MakeEglContext(int width, int height);

std::unique_ptr<GlContext> MakeWindowContext(int width, int height, const std::string& title);

}  // namespace engine
