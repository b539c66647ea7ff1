#pragma once

#include "engine/render/frame_list.h"
#include "engine_gl/context.h"

#include <memory>
#include <string>

namespace engine {

class Input;

namespace gl {
class Renderer;
}

// What players see: a window, or a picture in memory that `ReadBack` gives. There is one at a time.
//
//   auto display = Display::Window(1280, 720, "Tank battle");  // or Display::Headless(1280, 720)
//   while (!display->Closed()) {
//     display->PumpEvents(engine::Module<Input>());
//     …                                                       // a step fills the frame list
//     display->Draw(frame);
//   }
class Display {
public:
  // Both throw a DisplayError whose text the player can act on.
  static std::unique_ptr<Display> Headless(int width, int height);
  static std::unique_ptr<Display> Window(int width, int height, const std::string& title);
  ~Display();

  void Draw(const FrameList& frame);    // and shows it, if there is a window
  std::shared_ptr<Texture> ReadBack();  // the last picture drawn
  std::shared_ptr<Texture> ReadBack(const std::shared_ptr<const RenderTexture>& target);

  void Serve(Desktop& desktop);  // while the window lives
  void PumpEvents(Input& input) { context_->PumpEvents(input); }
  bool Closed() const { return context_->Closed(); }
  bool Minimised() const { return context_->Minimised(); }  // the picture isn't visible
  bool Software() const;                                    // the processor draws, not a graphics card
  int Width() const;
  int Height() const;
  std::size_t AssetCount() const;  // meshes and textures that it holds at the moment

private:
  explicit Display(std::unique_ptr<GlContext> context);
  std::unique_ptr<GlContext> context_;
  std::unique_ptr<gl::Renderer> renderer_;  // before the context goes
};

}  // namespace engine
