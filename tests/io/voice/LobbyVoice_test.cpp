/*
 * Checks that a voice from LobbyVoice leaves other sounds audible, and how it treats a microphone
 * that fails or vanishes. The first test measures the mixer's output; the second replaces the
 * microphone's functions with lambdas over opened, lost and exists, so that each step sets a
 * state, lets time pass with wait and counts the openings.
 */
#include "io/voice/LobbyVoice.h"

#include "engine/audio/microphone.h"
#include "engine/audio/mixer.h"
#include "engine/engine.h"
#include "tests/rig/PlayerRig.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

namespace {

// These four bytes become samples of 100,000, for which the mixer would turn everything else down.
TEST(LobbyVoice, CantSilenceOtherSounds) {
  PlayerRig game;
  LobbyVoice voice({});
  voice.JoinChannel("team", "", 7);
  voice.Joined({.user = 7, .muted = true});
  engine::Mixer& mixer = engine::Module<engine::Mixer>();
  const auto other = std::make_shared<engine::LiveSound>();
  mixer.PlayLive(other);
  const auto heard = [&mixer](std::size_t samples) {
    std::vector<float> stereo(2 * samples);
    mixer.Pull(stereo);
    return std::ranges::max(stereo);
  };
  PROTO_VOICE::TSM_VOICE_SOUND piece{.user = 8};
  for (const int byte : {0xB0, 0x61, 0xFF, 0x21}) piece.sound.push_back(std::uint8_t(byte));
  voice.PlayVoice(piece);
  // Pulled while other is still empty, so this sound can only come from the voice.
  EXPECT_GT(heard(engine::Mixer::kRate / 5), 0);
  other->Add(std::vector<float>(engine::Mixer::kRate / 50, 0.5f));
  EXPECT_GT(heard(engine::Mixer::kRate / 50), 0.2f);
}

// The sound server restarts, or a headset is plugged in again.
TEST(LobbyVoice, OpensALostMicrophoneAgain) {
  PlayerRig game;
  int opened = 0;
  bool lost = false, exists = true;
  std::shared_ptr<engine::LiveSound> recorded;
  auto& microphone = engine::Module<engine::Microphone>();
  microphone.open = [&](auto said) {
    ++opened;
    lost = false;
    // Keeps the sound that LobbyVoice passes in, so that isHeard can speak into it.
    return recorded = said;
  };
  microphone.lost = [&](const auto&) { return lost; };
  microphone.exists = [&] { return exists; };
  LobbyVoice voice({});
  voice.JoinChannel("team", "", 7);
  voice.Joined({.user = 7, .muted = true});
  ASSERT_TRUE(voice.MuteLocalAudioStream(false));
  // Lets five seconds pass and returns the openings since the start of the test, not just the new
  // ones.
  const auto wait = [&] {
    for (int i = 0; i < 50; ++i) {
      voice.Update();
      game.Step(0.1);
    }
    return opened;
  };
  const auto isHeard = [&] {
    std::vector<float> tone(engine::Mixer::kRate / 10);
    for (std::size_t i = 0; i < tone.size(); ++i) tone[i] = std::sin(float(i) / 20);
    recorded->Add(tone);
    voice.Update();
    return bool(game.Sent<PROTO_VOICE::TCM_VOICE_SOUND>());
  };
  EXPECT_EQ(wait(), 1) << "one that delivers nothing isn't lost";
  EXPECT_TRUE(isHeard());
  exists = false;
  EXPECT_FALSE(isHeard()) << "sound servers record the loudspeakers instead";
  EXPECT_EQ(wait(), 1) << "closing it could wait for ever";
  exists = true;
  // The same recording goes on: the 2 expected after the loss leaves no room for another opening
  // here.
  wait();
  EXPECT_TRUE(isHeard());
  lost = true;
  EXPECT_EQ(wait(), 2);
  lost = true;
  voice.MuteLocalAudioStream(true);
  // While muted, a lost microphone isn't opened again.
  EXPECT_EQ(wait(), 2);
}

}  // namespace
