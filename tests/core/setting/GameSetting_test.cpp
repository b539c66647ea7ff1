/*
 * Covers the stored player settings and what they do to rendering, sound and frame rate. Setters
 * store a choice, getters return what is in effect, and the two can differ where the quality
 * forbids an option. Some effects are there at once, while others, such as the picture's scale or
 * a repeated quality change, are checked after game.Step().
 */
#include "core/setting/GameSetting.h"

#include "core/Services.h"
#include "core/setting/GameQuality.h"
#include "engine/render/frame_list.h"
#include "engine/render/screen.h"
#include "engine/render/settings.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

namespace {

struct SettingTest : testing::Test {
  TestGame game;
  // Members are initialised in the order of declaration, so game has to stand before this
  // reference into the engine.
  engine::RenderSettings& render = engine::Module<engine::RenderSettings>();
};

TEST_F(SettingTest, StoredFlagsAreTrueOnlyForOne) {
  GamePrefs::SetIntValue("flag", 2);
  // The default true doesn't apply, because a value is stored, and 2 doesn't count as true.
  EXPECT_FALSE(GamePrefs::GetBoolValue("flag", true));
  EXPECT_TRUE(GamePrefs::GetBoolValue("none", true));
  GamePrefs::SetBoolValue("flag", true);
  EXPECT_EQ(GamePrefs::GetIntValue("flag"), 1);
}

TEST_F(SettingTest, FrameRateKeepsOldStoresAndLeavesTheCamera) {
  // Pairs of stored and read values: 1 reads as 60, while 0 and -5 read as 30. 45 is taken as it
  // is.
  constexpr std::pair<int, int> kStored[] = {{1, 60}, {0, 30}, {-5, 30}, {45, 45}};
  for (auto [stored, read] : kStored) {
    GamePrefs::SetIntValue("PrefsType_HighFPS", stored);
    EXPECT_EQ(GameSetting::HighFps(), read) << stored;
  }
  GameSetting::SetHighFps(59);
  EXPECT_EQ(GameSetting::CamRotateSpeed(), 0.4f);  // the player's own setting
  GameSetting::SetHighFps(60);
  EXPECT_EQ(GameSetting::GetCameraRotateFactor(2), 1.5f);  // at any frame rate
  GameManager::UpdateGameTargetFps(StageType_Arena);
  EXPECT_EQ(GameManager::TARGET_FPS(), 60);
  // The tutorial runs at 30 although the player's setting is still 60.
  GameManager::UpdateGameTargetFps(StageType_Guide);
  EXPECT_EQ(GameManager::TARGET_FPS(), 30);
}

TEST_F(SettingTest, VolumesAreDucked) {
  EXPECT_FLOAT_EQ(GameSetting::PlaySoundVolume(), 0.35f);
  GameSetting::VolumeRates::Ins().MusicVolumeRate = 0.5f;
  GameSetting::SetPlayVoiceSoundVolumeRate(1.5f);
  EXPECT_FLOAT_EQ(GameSetting::PlayMusicVolume(), 0.25f);
}

TEST_F(SettingTest, QualitySetsItsDefaults) {
  GameSetting::SetQuality(EQuality_High);
  EXPECT_TRUE(GameSetting::EnableBloomPostProcess());
  EXPECT_TRUE(GameSetting::EnableDynamicShadow());
  EXPECT_TRUE(render.shadows && render.fog);
  GameSetting::SetQuality(EQuality_Medium);
  // Medium doesn't allow bloom, so the getter stays false in spite of this call.
  GameSetting::SetEnableBloomPostProcess(true);
  EXPECT_FALSE(GameSetting::EnableBloomPostProcess());
  EXPECT_FALSE(render.shadows);
  // Shadows are off by default at Medium but can be switched on. At Low the same call has no
  // effect.
  GameSetting::SetEnableDynamicShadow(true);
  EXPECT_TRUE(render.shadows);
  GameSetting::SetQuality(EQuality_Low);
  GameSetting::SetEnableDynamicShadow(true);
  EXPECT_FALSE(GameSetting::EnableDynamicShadow() || render.shadows || render.fog);
  EXPECT_FALSE(GameSetting::ShowPlayerName());
  for (const auto& [shader, detail] : engine::Module<engine::ShaderGlobals>().maxDetail)
    EXPECT_EQ(detail, 201) << shader;

  GameSetting::SuggestShadows();  // for a graphics card
  GameSetting::SetQuality(EQuality_Medium);
  EXPECT_TRUE(GameSetting::ShowPlayerName() && GameSetting::ShowPlayerType());
  // Without the suggestion above, Medium had left the shadows off.
  EXPECT_TRUE(render.shadows);
}

TEST_F(SettingTest, HelicoptersSeeNoGrassAtAnyQuality) {
  bool grass = false;
  Services::Ins().ShowGrass = [&grass](bool shown) { grass = shown; };
  // The argument stands for the helicopter. It outlasts the change of quality below, until
  // ClearQualityCallback.
  GameSetting::UpdateGameSetting(true);
  GameSetting::SetQuality(EQuality_High);
  EXPECT_FALSE(grass);
  EXPECT_FLOAT_EQ(render.detail, 0.65f);
  GameSetting::ClearQualityCallback();  // the scene changes
  GameSetting::SetQuality(EQuality_Medium);
  EXPECT_TRUE(grass);
}

TEST_F(SettingTest, ListenersHearTheLastOfSeveralChanges) {
  std::string received;
  // Registered first, so that its exception would keep the second listener from hearing anything
  // if it weren't caught.
  GameSetting::AddQualityCallback([](EQuality) { throw std::runtime_error("broken"); });
  GameSetting::AddQualityCallback([&received](EQuality quality) { received += std::to_string(int(quality)); });
  GameSetting::SetQuality(EQuality_Medium);  // no change
  game.Step();
  EXPECT_EQ(received, "");
  for (EQuality quality : {EQuality_Low, EQuality_Medium, EQuality_High}) GameSetting::SetQuality(quality);
  // The first change is heard at once. The two after it wait for a step and merge, so Medium is
  // never heard and High adds "2".
  EXPECT_EQ(received, "0");
  game.Step();
  game.Step();
  EXPECT_EQ(received, "02");
}

TEST_F(SettingTest, PicturesShrinkWithTheOptionAndOnWideScreens) {
  struct Case {
    int width;
    EResolution resolution;
    float scale;
  };
  constexpr Case kCases[] = {
      {1280, EResolution_High, 1}, {1280, EResolution_Low, 0.65f}, {2400, EResolution_High, 0.9f}};
  for (const Case& c : kCases) {
    engine::Module<engine::Screen>().width = c.width;
    GameSetting::SetResolution(c.resolution);
    game.Step();
    EXPECT_FLOAT_EQ(render.scale, c.scale) << c.width;
  }
  GameSetting::SetHighFps(144);
  GameManager::InitGameScreen();
  // The wide screen gives 0.9, and 144 frames per second add the factor 0.65 of the low
  // resolution, although the stored resolution is still high.
  EXPECT_FLOAT_EQ(render.scale, 0.9f * 0.65f);
  GameSetting::SetHighFps(60);
  EXPECT_EQ(GameSetting::Resolution(), EResolution_High) << "the player's choice";
}

}  // namespace
