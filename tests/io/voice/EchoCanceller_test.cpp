/*
 * Simulates a room whose loudspeakers leak into the microphone and measures what EchoCanceller
 * leaves of the echo and of the player's own voice. Sound passes in pieces of kSoundPiece samples:
 * RoomEcho adds the echo to heard, then Clean removes it in place with the played piece as its
 * reference. One test lets the two sides speak in turn, the other at the same time.
 */
#include "io/voice/EchoCanceller.h"

#include "tests/rig/Speech.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <span>

namespace {

class EchoOf : public testing::TestWithParam<double> {};

// The friend's voice comes out of the loudspeakers, then the player answers.
TEST_P(EchoOf, LoudspeakersVanishesAndTheVoiceStays) {
  const auto other = Speech(6, 1), own = Speech(3, 2);
  RoomEcho room(0.35f, GetParam(), 7);
  EchoCanceller echo;
  std::vector<float> microphone, cleaned;
  for (std::size_t at = 0; at < 9 * kSoundSecond; at += kSoundPiece) {
    std::vector<float> played(kSoundPiece), heard(kSoundPiece);
    if (at < other.size())
      std::copy_n(other.begin() + std::ptrdiff_t(at), kSoundPiece, played.begin());
    else
      std::copy_n(own.begin() + std::ptrdiff_t(at - other.size()), kSoundPiece, heard.begin());
    room.Carry(played, heard);
    // Copied before Clean changes heard, to compare both recordings later.
    microphone.insert(microphone.end(), heard.begin(), heard.end());
    echo.Clean(heard, played);
    cleaned.insert(cleaned.end(), heard.begin(), heard.end());
  }
  const double before = Decibels(microphone, 2 * kSoundSecond, 6 * kSoundSecond),
               after = Decibels(cleaned, 2 * kSoundSecond, 6 * kSoundSecond);
  RecordProperty("dB", std::to_string(before) + " " + std::to_string(after));
  // The first two seconds are left out, for the canceller to learn the room. 35 dB less is about a
  // 56th of the amplitude.
  EXPECT_LT(after, before - 35);
  EXPECT_NEAR(Decibels(cleaned, 7 * kSoundSecond, 9 * kSoundSecond),
              Decibels(microphone, 7 * kSoundSecond, 9 * kSoundSecond), 4);
}

// The delays of a headset, whose device plays one block of 21 ms after the other, up to a television.
INSTANTIATE_TEST_SUITE_P(Delays, EchoOf, testing::Values(0.03, 0.06, 0.12));

// How much of a voice is left within a sound, which has it a little later.
double DecibelsOf(const std::vector<float>& voice, const std::vector<float>& sound, std::size_t from, std::size_t to) {
  constexpr std::size_t kLatest = kSoundSecond / 50, kEvery = 11;  // samples
  double most = 0;
  for (std::size_t late = 0; late < kLatest; ++late) {
    double alike = 0, all = 1e-12;
    for (std::size_t i = from; i < to; i += kEvery) {
      alike += double(voice[i - late]) * double(sound[i]);
      all += double(voice[i - late]) * double(voice[i - late]);
    }
    most = std::max(most, alike / all);
  }
  return 20 * std::log10(most + 1e-6);
}

TEST(EchoCanceller, LeavesTheVoiceOfAPlayerWhoInterruptsOthers) {
  constexpr std::size_t kEnd = 10 * kSoundSecond;
  const auto other = Speech(10, 1), own = Speech(10, 2);
  for (const float loud : {0.1f, 0.35f}) {
    RoomEcho room(loud, 0.06, 7);
    EchoCanceller echo;
    std::vector<float> cleaned;
    for (std::size_t at = 0; at < kEnd; at += kSoundPiece) {
      const std::vector<float> played(other.begin() + std::ptrdiff_t(at),
                                      other.begin() + std::ptrdiff_t(at + kSoundPiece));
      std::vector<float> heard(kSoundPiece);
      // own is read at the same position as the recording, so that DecibelsOf can compare the two
      // sample by sample.
      if (at >= 4 * kSoundSecond) std::copy_n(own.begin() + std::ptrdiff_t(at), kSoundPiece, heard.begin());
      room.Carry(played, heard);
      echo.Clean(heard, played);
      cleaned.insert(cleaned.end(), heard.begin(), heard.end());
    }
    EXPECT_GT(DecibelsOf(own, cleaned, 5 * kSoundSecond, kEnd), -9) << "with an echo of " << loud;
  }
}

}  // namespace
