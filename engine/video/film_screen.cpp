#include "engine/video/film_screen.h"

#include "base/Guard.h"
#include "engine/assets/store.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/log.h"
#include "engine/render/build_list.h"
#include "engine/render/screen.h"

namespace engine {

// Seconds at the start in which keys are ignored, since they were meant for the previous screen.
constexpr double kUnstoppable = 0.5;

void FilmScreen::Play(const std::string& path, FilmEnd endedBy, float volume, VoidFunctionCallback onEnd) {
  Stop();
  seen = false;
  if (!watched) return onEnd();
  const auto film = assets::Load<Film>(path);
  assets::Unload(path);  // films are rarely played twice
  try {
    if (film)
      film_.emplace(*film);
    else
      LogWarning("There is no film {0}", path);
  } catch (const std::exception& error) {
    ReportException(path, error.what());
  }
  if (!film_) return onEnd();
  endedBy_ = endedBy;
  onEnd_ = std::move(onEnd);
  time_ = 0;
  pressed_ = false;
  // Listens to the raw events, since the engine, which updates the game's input, is paused during films.
  // Alt is ignored: the player may switch to another window.
  Module<Input>().onEvent = [this](const std::string& event) {
    if (time_ > kUnstoppable && !event.starts_with("key alt")) pressed_ |= event.find(" down") != std::string::npos;
  };
  Module<Mixer>().PlayAlone(film_->Sound(), volume);
}

bool FilmScreen::Step(double delta) {
  if (!film_) return false;
  Show(film_->PictureAt(time_));
  time_ += delta;
  seen = film_->Over();
  if (seen || (endedBy_ == FilmEnd::ByInput && pressed_)) {
    Stop();
    Guard("FilmScreen", std::exchange(onEnd_, {}));
  }
  return true;
}

void FilmScreen::Stop() {
  if (!film_) return;
  film_.reset();
  Module<Mixer>().EndAlone();
  auto& input = Module<Input>();
  input.onEvent = {};
  input.LoseFocus();  // the input that ended the film must have no other effect
  input.GainFocus();
}

// Scales the picture so that it fills the screen, and cuts off the rest on both sides.
void FilmScreen::Show(std::shared_ptr<const Texture> picture) {
  auto& builder = Module<FrameBuilder>();
  builder.MakeWaiting();
  FrameList& frame = builder.frame;
  frame.Clear();
  frame.ui.Clear();
  View& black = frame.views.emplace_back();
  black.clear = ClearMode::Color;
  black.fog = black.shadows = false;
  const auto& screen = Module<Screen>();
  const float shape = float(screen.width) * float(picture->height) / (float(screen.height) * float(picture->width));
  const Vec2 half{std::max(1.0f, 1 / shape), std::max(1.0f, shape)};
  for (const Vec2 corner : {Vec2{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}) {
    UiVertex& vertex = frame.ui.vertices.emplace_back();
    vertex.position = {corner.x * half.x, corner.y * half.y};
    vertex.uv = {(corner.x + 1) / 2, (corner.y + 1) / 2};
    vertex.paint = UiPaint::Picture;
  }
  frame.ui.indices = {0, 1, 2, 0, 2, 3};
  UiCommand& quad = frame.ui.commands.emplace_back();
  quad.texture = std::move(picture);
  quad.count = 6;
}

}  // namespace engine
