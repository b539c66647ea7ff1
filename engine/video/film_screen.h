#pragma once

#include "base/Callback.h"
#include "engine/audio/mixer.h"
#include "engine/video/film.h"

#include <optional>
#include <string>

namespace engine {

enum class FilmEnd : std::uint8_t { ByInput, Alone };  // what ends a film before its own end

// A film over the whole screen: Module<FilmScreen>(). Meanwhile everything else stands still and is silent.
class FilmScreen {
public:
  ~FilmScreen() { Stop(); }

  bool watched = false;  // somebody sits before the screen. Who plays by themselves passes films over

  // By its path among the assets. The end is told in any case, at once when there is no such film, and may start
  // another.
  void Play(const std::string& path, FilmEnd endedBy, float volume, VoidFunctionCallback onEnd);
  bool Plays() const { return film_.has_value(); }
  // Instead of a frame of the engine. False: no film plays, and the engine goes on.
  bool Step(double delta);

private:
  void Show(std::shared_ptr<const Texture> picture);
  void Stop();

  std::optional<FilmReader> film_;
  FilmEnd endedBy_ = FilmEnd::Alone;
  VoidFunctionCallback onEnd_;
  double time_ = 0;  // s
  bool pressed_ = false;
};

}  // namespace engine
