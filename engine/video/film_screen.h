#pragma once

#include "base/Callback.h"
#include "engine/audio/mixer.h"
#include "engine/video/film.h"

#include <optional>
#include <string>

namespace engine {

enum class FilmEnd : std::uint8_t { ByInput, Alone };  // what ends a film before its own end

// A film over the whole screen: Module<FilmScreen>(). Meanwhile everything else is paused and silent.
class FilmScreen {
public:
  ~FilmScreen() { Stop(); }

  bool watched = false;  // a person is watching. Automatic runs skip films
  bool seen = false;     // the last film has run to its end

  // By its path among the assets. The callback always comes, at once if there is no such film, and may start another
  // one.
  void Play(const std::string& path, FilmEnd endedBy, float volume, VoidFunctionCallback onEnd);
  bool Plays() const { return film_.has_value(); }
  // Call it instead of a frame of the engine. False: no film is playing, and the engine continues.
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
