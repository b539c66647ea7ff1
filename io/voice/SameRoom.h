#pragma once

#include <complex>
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <vector>

// Who sits in the same room is heard without the game. If it played their voice as well, they would hear themselves out
// of theirs neighbour's loudspeakers, and again through both microphones. Such a player is known by this: the own
// microphone has heard what they say before it comes over the line. A few seconds of talk are enough to find out, also
// while loudspeakers play.
//
// All pieces are 20 ms, mono at 48 kHz.
class SameRoom {
public:
  SameRoom();
  ~SameRoom();
  void Hear(std::span<const float> piece);  // the own microphone, without pause
  // What one of the others says. `number` counts on while they are silent.
  void Compare(std::uint32_t user, std::uint32_t number, std::span<const float> piece);
  bool Sits(std::uint32_t user) const {  // here, as far as one knows by now
    const auto other = others_.find(user);
    return other != others_.end() && other->second.here;
  }

private:
  using Waves = std::vector<std::complex<float>>;
  struct Other {
    std::vector<float> said;
    std::uint32_t number = 0;
    std::int64_t offset = 0;   // from their numbers to the microphone's, for what came fastest
    int fresh = 0, looks = 0;  // pieces since the last look; looks since the offset changed
    Waves delays{};            // how well both fit, by how much earlier the microphone heard it
    bool here = false;
  };
  struct Transforms;
  float Look(Other& other, std::span<const float> heard) const;

  std::vector<float> heard_;
  std::int64_t count_ = 0;  // pieces that the microphone has heard
  std::map<std::uint32_t, Other> others_;
  std::unique_ptr<Transforms> transforms_;
};
