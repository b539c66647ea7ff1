#pragma once

#include <complex>
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <vector>

// Players who sit in the same room hear each other directly. If the game played their voices as well, both microphones
// would pick them up again from the loudspeakers. This detects such players: the own microphone records what they say
// before it arrives over the network. A few seconds of speech are enough, also while loudspeakers play.
//
// All pieces are 20 ms, mono at 48 kHz.
class SameRoom {
public:
  SameRoom();
  ~SameRoom();
  void AddMicrophone(std::span<const float> piece);  // the own microphone, without pause
  // A voice packet of another player. `number` also counts their silent ones.
  void Compare(std::uint32_t user, std::uint32_t number, std::span<const float> piece);
  bool Contains(std::uint32_t user) const {  // in the same room, as far as is known yet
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
    Waves delays{};            // how well both match, for each delay
    bool here = false;
  };
  struct Transforms;
  float Look(Other& other, std::span<const float> heard) const;

  std::vector<float> heard_;
  std::int64_t count_ = 0;  // packets recorded by the own microphone
  std::map<std::uint32_t, Other> others_;
  std::unique_ptr<Transforms> transforms_;
};
