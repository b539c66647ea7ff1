/*
 * Checks that the device's own thread plays a clip to its end, since the test itself never
 * advances the mixer.
 */
#include "engine_gl/sound_device.h"

#include "engine/audio/mixer.h"
#include "engine/engine.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

using namespace engine;

TEST(SoundDevice, PlaysOnItsOwnThread) {
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  Engine engine;
  Mixer& mixer = engine.Get<Mixer>();
  SoundDevice device(mixer);
  auto clip = std::make_shared<SoundClip>();
  clip->samples.resize(4800);
  const Mixer::Voice voice = mixer.Play(clip, false, {1, 1});
  // Waits 4 seconds at most, so a stuck device fails instead of hanging.
  for (int i = 0; i < 200 && mixer.Playing(voice); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(20));
  EXPECT_FALSE(mixer.Playing(voice));
}
