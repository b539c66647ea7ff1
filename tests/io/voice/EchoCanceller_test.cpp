#include "io/voice/EchoCanceller.h"

#include "tests/rig/Speech.h"

#include <gtest/gtest.h>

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
    microphone.insert(microphone.end(), heard.begin(), heard.end());
    echo.Clean(heard, played);
    cleaned.insert(cleaned.end(), heard.begin(), heard.end());
  }
  const double before = Decibels(microphone, 2 * kSoundSecond, 6 * kSoundSecond),
               after = Decibels(cleaned, 2 * kSoundSecond, 6 * kSoundSecond);
  RecordProperty("dB", std::to_string(before) + " " + std::to_string(after));
  EXPECT_LT(after, before - 35);
  EXPECT_NEAR(Decibels(cleaned, 7 * kSoundSecond, 9 * kSoundSecond),
              Decibels(microphone, 7 * kSoundSecond, 9 * kSoundSecond), 4);
}

// The delays of a headset up to a television.
INSTANTIATE_TEST_SUITE_P(Delays, EchoOf, testing::Values(0.01, 0.06, 0.12));

}  // namespace
