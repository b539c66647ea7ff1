/*
 * Plays clips of a constant level and reads the mixed samples back with Pull, so that a volume can
 * be told from a single number. A block holds left and right samples in turn. Where no block is
 * pulled, the engine's steps move the sounds on. The tests cover which voice gives way, limiting,
 * fading, distance, pitch and pauses, partly through AudioSource components and partly on the
 * mixer directly.
 */
#include "engine/audio/source.h"
#include "engine/engine.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

struct Sounds : testing::Test {
  Engine engine;
  Mixer& mixer = Module<Mixer>();
  std::shared_ptr<SoundClip> Clip(int samples, float level = 0.5f) {
    auto clip = std::make_shared<SoundClip>();
    clip->samples.assign(std::size_t(samples), level);
    return clip;
  }
};

TEST_F(Sounds, EndInTimeWithoutADevice) {
  // 4800 samples last 0.1 seconds, so the voice still plays at 0.05 and is over at 0.11.
  const auto voice = mixer.Play(Clip(4800), false, {1, 1});
  const auto looping = mixer.Play(Clip(100), true, {1, 1});
  engine.Step(0.05);
  EXPECT_TRUE(mixer.Playing(voice));
  engine.Step(0.06);
  EXPECT_FALSE(mixer.Playing(voice));
  EXPECT_TRUE(mixer.Playing(looping));
  EXPECT_FALSE(mixer.Play(nullptr, false, {1, 1}));
}

TEST_F(Sounds, MixWithoutOverflowAndTheQuietestGivesWay) {
  const auto quiet = mixer.Play(Clip(48000), true, {0.1f, 0.1f});
  // One voice more than there is room for, so the quietest has to go.
  for (int i = 0; i < Mixer::kVoices; ++i) mixer.Play(Clip(48000), true, {1, 0});
  EXPECT_FALSE(mixer.Playing(quiet));
  std::array<float, 64> block;
  mixer.Pull(block);
  // The left levels of 0.5 add up to far more than 1, yet the output stops at 1. The right side
  // was turned off.
  EXPECT_EQ(block[0], 1);
  EXPECT_EQ(block[1], 0);
}

TEST_F(Sounds, OfABusyBattleDontEndTheMusic) {
  // At volume 0 this is the quietest voice, but the sounds below play once and must not push out a
  // looping one.
  const auto music = mixer.Play(Clip(48000), true, {0, 0});  // the player has turned it down
  for (int i = 0; i < 2 * Mixer::kVoices; ++i) mixer.Play(Clip(48000), false, {1, 1});
  EXPECT_TRUE(mixer.Playing(music));
}

TEST_F(Sounds, ThatAreTooLoudKeepTheirShape) {
  const auto clip = Clip(48000, 1);
  // The samples alternate between 0.5 and 1. At volume 4 they would be 2 and 4; scaled down
  // together they are 0.5 and 1 again, while plain clipping would make both 1.
  for (std::size_t i = 0; i < clip->samples.size(); i += 2) clip->samples[i] = 0.5f;
  const auto voice = mixer.Play(clip, true, {4, 4});
  std::vector<float> block(2048);
  mixer.Pull(block);
  EXPECT_NEAR(block[2000], 0.5f, 0.01f);
  EXPECT_NEAR(block[2002], 1, 0.01f);
  mixer.Set(voice, {0.1f, 0.1f});
  // The gain recovers gradually, hence the many blocks before the level is measured.
  for (int i = 0; i < 200; ++i) mixer.Pull(block);
  EXPECT_NEAR(block[2002], 0.1f, 0.001f) << "the volume returns to normal";
}

TEST_F(Sounds, EndWithoutAClick) {
  mixer.Stop(mixer.Play(Clip(48000), true, {1, 1}));
  // A stopped voice no longer counts, though its fading end is still to be mixed: it starts near
  // the full 0.5 and is gone within one block.
  EXPECT_EQ(mixer.PlayingCount(), 0);
  std::vector<float> block(2048);
  mixer.Pull(block);
  EXPECT_GT(block.front(), 0.49f);
  EXPECT_LT(block.back(), 0.01f);
  mixer.Pull(block);
  EXPECT_EQ(block.front(), 0);
}

TEST_F(Sounds, WaitForTheirClip) {
  Ref<AudioSource> late = Node::New("shell")->Add<AudioSource>();
  // There is no clip yet, but the wish to play is kept until one is set.
  late->Play();
  engine.Step(0.01);
  EXPECT_FALSE(late->Playing());
  late->clip = Clip(48000);
  engine.Step(0.01);
  EXPECT_TRUE(late->Playing());
}

TEST_F(Sounds, GetSofterWithDistanceAndComeFromTheirSide) {
  Node::New("ears")->Add<AudioListener>();
  Ref<AudioSource> source = Node::New("gun")->Add<AudioSource>();
  source->clip = Clip(48000);
  source->loop = true;
  source->Node().SetPosition({10, 0, 0});
  source->Play();
  engine.Step(0.01);
  std::array<float, 64> block;
  mixer.Pull(block);
  mixer.Pull(block);
  // The level of 0.5 at a distance of 10 gives 0.05 on the right, where the source is.
  EXPECT_NEAR(block[1], 0.05f, 1e-4);
  EXPECT_LT(block[0], block[1]);
  source->Node().SetActive(false);
  EXPECT_EQ(mixer.PlayingCount(), 0);
}

// And so the sound ends earlier.
TEST_F(Sounds, ApproachingSoundsAreHigher) {
  Node::New("ears")->Add<AudioListener>();
  const auto seconds = [&](float speed) {
    Ref<AudioSource> shell = Node::New("shell")->Add<AudioSource>();
    shell->clip = Clip(48000);
    shell->Node().SetPosition({0, 0, 100});
    shell->Play();
    int frames = 0;
    for (; shell->Playing(); ++frames) {
      // A step is 1/50 second, so speed 60 brings the shell 1.2 closer each frame.
      shell->Node().SetPosition({0, 0, 100 - speed * float(frames) / 50});
      engine.Step(0.02);
    }
    return frames / 50.0;
  };
  const double still = seconds(0);
  EXPECT_NEAR(still, 1, 0.03);
  EXPECT_LT(seconds(60), still - 0.08);
  // A negative speed moves it away: the pitch drops and the sound lasts longer.
  EXPECT_GT(seconds(-60), still + 0.08);
}

TEST_F(Sounds, AreNotCutByAPause) {
  const auto chime = mixer.Play(Clip(4800), false, {1, 1}), music = mixer.Play(Clip(48000), true, {0.5f, 0.5f});
  mixer.paused = true;
  engine.Step(0.01);
  const auto later = mixer.Play(Clip(4800), false, {1, 1});
  mixer.TakeDevice(true);
  // As many frames as the chime has samples, so this block uses it up and the next one is silent.
  std::vector<float> block(2 * 4800);
  mixer.Pull(block);
  // The music would add 0.25 and the later sound another 0.5. Both are held back, but still count
  // as playing below.
  EXPECT_EQ(block[0], 0.5f) << "only the chime";
  mixer.Pull(block);
  EXPECT_EQ(block[0], 0);
  EXPECT_FALSE(mixer.Playing(chime));
  EXPECT_TRUE(mixer.Playing(music) && mixer.Playing(later));
}

TEST_F(Sounds, WaitWhileOneIsPlayedAlone) {
  const auto other = mixer.Play(Clip(48000, 0.25f), false, {1, 1});
  mixer.paused = true;
  engine.Step(0.01);
  mixer.TakeDevice(true);
  std::array<float, 64> block;
  // 40 samples outlast the first block of 32 frames and end in the second. At volume 0.5 their
  // level is 0.25.
  mixer.PlayAlone(Clip(40), 0.5f);
  mixer.Pull(block);
  EXPECT_EQ(block[0], 0.25f);
  mixer.Pull(block);
  EXPECT_EQ(block[63], 0) << "the others wait for EndAlone, not for the end of the sound";
  mixer.paused = false;
  mixer.EndAlone();
  engine.Step(0.01);
  mixer.Pull(block);
  // Now it's the other sound, at its own level of 0.25.
  EXPECT_EQ(block[0], 0.25f);
  EXPECT_TRUE(mixer.Playing(other));
}

}  // namespace
}  // namespace engine
