// soundgen OUTPUT: generates the game's sounds.
#include "tools/soundgen/sounds.h"

#include <sndfile.h>
#include <cstdio>
#include <filesystem>
#include <span>
#include <stdexcept>
#include <string>

namespace {

using namespace soundgen;

// Writes one channel of 16-bit samples. The library converts from floats, for which full volume is
// 1.
void Write(const std::filesystem::path& file, const Samples& samples) {
  SF_INFO info{};
  info.samplerate = kRate;
  info.channels = 1;
  info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
  SNDFILE* out = sf_open(file.c_str(), SFM_WRITE, &info);
  if (!out) throw std::runtime_error("can't write " + file.string());
  const bool whole = sf_write_float(out, samples.data(), sf_count_t(samples.size())) == sf_count_t(samples.size());
  // The file is closed first, even after an incomplete write, so the handle is released before the
  // exception. Closing can fail too, as when the last data can't be stored.
  if (sf_close(out) != 0 || !whole) throw std::runtime_error("can't write " + file.string());
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 2) throw std::runtime_error("usage: soundgen OUTPUT");
  const std::filesystem::path folder = std::filesystem::path(arguments[1]) / "Sounds";
  std::filesystem::create_directories(folder);
  for (const std::span<const Sound> sounds :
       {EngineSounds(), BattleSounds(), GroundSounds(), ScreenSounds(), MusicSounds()})
    for (const Sound& sound : sounds) {
      Samples samples = sound.make();
      // The loudness is set on the finished sound, before its ends are softened. A loop keeps its
      // ends, because the last sample has to lead into the first.
      Loudness(samples, sound.loud);
      if (sound.end == End::Stops) SoftEnds(samples);
      Write(folder / (std::string(sound.name) + ".wav"), samples);
    }
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "soundgen: %s\n", error.what());
  return 1;
}
