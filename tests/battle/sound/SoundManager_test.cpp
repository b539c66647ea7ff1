/*
 * Steps a real game in slices of 30 ms and runs the sound manager's late update after each slice,
 * then looks at what is heard. The mixer tells how many voices sound now, while the children of
 * _RT_AudioSounds_ tell how many players exist, so the two together show whether finished players
 * are used again. Sounds that belong to an object are driven differently: repeated PlaySound and
 * StopSound calls move their volume step by step.
 */
#include "battle/sound/SoundManager.h"

#include "core/setting/GameSetting.h"
#include "engine/workers.h"
#include "resources/ResourceSubsystem.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

namespace {

using namespace engine;

class Sounds : public testing::Test {
protected:
  Sounds() { Module<Workers>().waits = true; }
  void Run(double seconds) {
    for (double passed = 0; passed < seconds; passed += 0.03) {
      game.Step(0.03);
      SoundManager::LateUpdateSoundPlayer();
    }
  }
  static int Voices() { return Module<Mixer>().PlayingCount(); }

  UiRig game{{Subsystem<ResourceSubsystem>("ResourceSubsystem")}};
};

TEST_F(Sounds, PlayEndAndGiveTheirPlayersBack) {
  SoundManager::PlayAudioSource("bump", {1, 2, 3});
  SoundManager::PlayAudioSource("Sounds/bump", {1, 2, 3});
  Run(0.2);
  EXPECT_EQ(Voices(), 2);
  Run(2.5);
  EXPECT_EQ(Voices(), 0);

  SoundManager::PlayAudioSource("bump", {});
  Run(0.2);
  EXPECT_EQ(Voices(), 1);
  // Three sounds have been played but two players exist: the third sound took one that had
  // finished.
  EXPECT_EQ(Find("_RT_AudioSounds_")->Children().size(), 2u);
}

TEST_F(Sounds, ThatAreMissingKeepNoPlayer) {
  for (int i = 0; i < 3; ++i) {
    SoundManager::PlayAudioSource("no_such_sound", {});
    Run(0.2);
  }
  EXPECT_EQ(Find("_RT_AudioSounds_")->Children().size(), 1u);
}

TEST_F(Sounds, OfThePlayersVolume) {
  SoundManager::PlayAudioSource("bump", {}, 0.5f);
  Run(0.1);
  const Ref<AudioSource> source = Find("_RT_AudioSounds_")->GetBelow<AudioSource>();
  // The volume asked for is multiplied by the sound setting, which is 0.35 until the line below
  // sets it to 1.
  EXPECT_FLOAT_EQ(source->volume, 0.5f * 0.35f);
  GameSetting::SoundVolume.Set(1);
  Run(0.03);
  EXPECT_FLOAT_EQ(source->volume, 0.5f);
}

TEST_F(Sounds, OfTheDisplayAreHeardFromEverywhere) {
  SoundManager::PlayFlat("bump");
  Run(0.1);
  const Ref<AudioSource> source = Find("_RT_AudioSounds_")->GetBelow<AudioSource>();
  EXPECT_EQ(source->spatial, 0);
  Run(2.5);
  SoundManager::PlayAudioSource("bump", {});
  Run(0.1);
  EXPECT_EQ(source->spatial, 1) << "the same player, used again";
}

TEST_F(Sounds, OfObjectsFadeAndEndWithThem) {
  const Ref<Node> vehicle = Node::New("Vehicle");
  const auto engineSound = SoundManager::CreateAudioSource("tank_idle", true, 0, vehicle);
  Run(0.2);
  SoundManager::PlaySound(engineSound, 0.5f, true);
  EXPECT_NEAR(engineSound->volume, 0.05f, 1e-4f);
  for (int i = 0; i < 3; ++i) SoundManager::PlaySound(engineSound, 0.5f, true);
  // The first call gave 0.05. After four, the fade has arrived at its goal, 0.5 times the setting
  // of 0.35, which is 0.175.
  EXPECT_FLOAT_EQ(engineSound->volume, 0.175f);
  EXPECT_EQ(Voices(), 1);

  SoundManager::StopSound(engineSound, true);
  EXPECT_TRUE(engineSound->Playing());
  for (int i = 0; i < 2; ++i) SoundManager::StopSound(engineSound, true);
  EXPECT_FALSE(engineSound->Playing());
  // Calls after the end must leave the volume at 0 and not push it below.
  for (int i = 0; i < 20; ++i) SoundManager::StopSound(engineSound, true);
  EXPECT_EQ(engineSound->volume, 0);

  SoundManager::PlaySound(engineSound, 1, false);
  Destroy(vehicle);
  Run(0.1);
  EXPECT_EQ(Voices(), 0);
}

}  // namespace
