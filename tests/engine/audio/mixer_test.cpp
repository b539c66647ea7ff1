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
  const auto voice = mixer.Play(Clip(4800), false, 1, 1);
  const auto looping = mixer.Play(Clip(100), true, 1, 1);
  engine.Step(0.05);
  EXPECT_TRUE(mixer.Playing(voice));
  engine.Step(0.06);
  EXPECT_FALSE(mixer.Playing(voice));
  EXPECT_TRUE(mixer.Playing(looping));
  EXPECT_FALSE(mixer.Play(nullptr, false, 1, 1));
}

TEST_F(Sounds, MixWithoutOverflowAndTheQuietestGivesWay) {
  const auto quiet = mixer.Play(Clip(48000), true, 0.1f, 0.1f);
  for (int i = 0; i < Mixer::kVoices; ++i) mixer.Play(Clip(48000), true, 1, 0);
  EXPECT_FALSE(mixer.Playing(quiet));
  std::array<float, 64> block;
  mixer.Pull(block);
  EXPECT_EQ(block[0], 1);
  EXPECT_EQ(block[1], 0);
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
  EXPECT_NEAR(block[1], 0.05f, 1e-4);
  EXPECT_LT(block[0], block[1]);
  source->Node().SetActive(false);
  EXPECT_EQ(mixer.PlayingCount(), 0);
}

}  // namespace
}  // namespace engine
