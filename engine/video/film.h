#pragma once

#include "engine/assets/asset.h"

#include <memory>
#include <vector>

namespace engine {

// A film file.
struct Film : Asset {
  static const AssetKind kKind;
  std::vector<std::uint8_t> bytes;
};

// Gives a film's pictures while it is watched.
class FilmReader {
public:
  explicit FilmReader(const Film& film);  // throws when it is none
  ~FilmReader();

  // The picture at this many seconds after the start: always the same texture, with new content. The time must only
  // increase.
  std::shared_ptr<const Texture> PictureAt(double time);
  bool Over() const;                               // the last requested picture is the film's last one
  std::shared_ptr<const SoundClip> Sound() const;  // of the whole film; null without any

private:
  struct Streams;
  std::unique_ptr<Streams> streams_;
};

}  // namespace engine
