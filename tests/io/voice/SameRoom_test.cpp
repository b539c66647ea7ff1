#include "io/voice/SameRoom.h"

#include "tests/rig/Speech.h"

#include <gtest/gtest.h>

namespace {

constexpr std::uint32_t kNeighbour = 8;

// A player speaks into their own microphone, and over the network, which adds a tenth of a second and plays them
// loudly. The local microphone picks up the loudspeakers, but the voice itself only if both are in the same room.
class Neighbours : public testing::Test {
protected:
  void Talk(double seconds, bool here) {
    const auto speech = Speech(seconds, 1);
    for (std::size_t at = 0; at < speech.size(); at += kSoundPiece) {
      std::vector<float> said(speech.begin() + std::ptrdiff_t(at), speech.begin() + std::ptrdiff_t(at + kSoundPiece)),
          heard(kSoundPiece);
      for (float& sample : heard) sample = float(noise() % 1000) * 1e-6f;
      if (here) mouth.Carry(said, heard);
      line.push_back(std::move(said));
      std::vector<float> arrives(kSoundPiece);
      if (line.size() > 5) arrives = line[line.size() - 6];
      loudspeakers.Carry(room.Contains(kNeighbour) ? std::vector<float>(kSoundPiece) : arrives, heard);
      room.AddMicrophone(heard);
      room.Compare(kNeighbour, ++number, arrives);
    }
  }
  RoomEcho mouth{0.12f, 0.006, 1}, loudspeakers{0.3f, 0.06, 2};
  std::vector<std::vector<float>> line;
  std::uint32_t number = 0;
  std::minstd_rand noise;
  SameRoom room;
};

TEST_F(Neighbours, AreKnownByTheirVoice) {
  Talk(6, false);
  EXPECT_FALSE(room.Contains(kNeighbour));
  Talk(8, true);
  EXPECT_TRUE(room.Contains(kNeighbour)) << "the neighbour has come into the room";
  Talk(10, false);
  EXPECT_FALSE(room.Contains(kNeighbour)) << "the neighbour has left the room";
}

TEST_F(Neighbours, StayKnownWhileTheyAreSilentAndTheLineIsUneven) {
  Talk(6, true);
  EXPECT_TRUE(room.Contains(kNeighbour));
  number += 400;  // they were silent, and the player's microphone was closed
  Talk(0.5, true);
  EXPECT_TRUE(room.Contains(kNeighbour));
}

}  // namespace
