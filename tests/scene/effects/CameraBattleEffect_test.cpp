/*
 * Checks the full-screen effects of a battle by reading the settings that the cached camera passes
 * to post-processing. The fixture creates the effect and lets it run in; the tests then request
 * effects through static calls, step the game and look at the result. Requests take effect over
 * several frames, so most checks follow a Run().
 */
#include "scene/effects/CameraBattleEffect.h"

#include "core/setting/GameQuality.h"
#include "engine/render/camera.h"
#include "resources/ResourceSubsystem.h"
#include "scene/GameActor.h"
#include "scene/camera/CameraView.h"
#include "scene/effects/CameraEffectManager.h"
#include "tests/scene/SceneTest.h"

namespace {

struct ScreenEffects : SceneTest {
  ScreenEffects() : SceneTest({Subsystem<ResourceSubsystem>("ResourceSubsystem")}) {
    CameraBattleEffect::CreateCameraBattleEffect();
    Run(3);
  }
  void Run(double seconds) {
    // Run(1) makes 20 frames. The limit of 0.01 instead of 0 absorbs rounding errors of the
    // repeated subtraction, which could add a frame.
    for (; seconds > 0.01; seconds -= 0.05) game.Step(0.05);
  }
  static const engine::PostSettings& Post() { return GameActor::GetCachedCamera()->post; }
  static std::string Mask() {
    const auto picture = Post().inputs.Picture("_ScreenMaskTex");
    return picture ? picture->name : "";
  }
  static Ref<engine::Picture> Overlay() {
    const auto node = engine::Find("_CamKickoff_");
    return node ? node->Get<engine::Picture>() : nullptr;
  }
};

TEST_F(ScreenEffects, FollowTheBattle) {
  EXPECT_TRUE(Post().screen && Post().grading);
  EXPECT_FALSE(Post().grey || Post().blur > 0);
  const std::string frame = Mask();
  CameraView::Ins().bKickoffCamera = true;
  Run(0.05);
  EXPECT_NE(Mask(), frame);

  CameraEffectManager::EnableCameraGray();
  CameraEffectManager::EnableCameraBlur();
  Run(0.1);
  EXPECT_TRUE(Post().grey);
  EXPECT_LT(Post().inputs.Float("_Grey"), 1) << "the effect fades out";
  Run(1);
  EXPECT_EQ(Post().inputs.Float("_Grey"), 1);
  EXPECT_EQ(Post().blur, 1);
  CameraEffectManager::DisableCameraGray();
  Run(1);
  EXPECT_FALSE(Post().grey);

  CameraBattleEffect::UpdateBloodAlpha(3);
  CameraBattleEffect::SetScreenBloodTexture(std::make_shared<engine::Texture>());
  Run(0.05);
  // The requested 3 arrives as 1, so the strength is limited.
  EXPECT_EQ(Post().inputs.Float("_BloodAlpha"), 1);
}

TEST_F(ScreenEffects, GlassCracksForTwoSeconds) {
  int seen = 0;
  // Whether glass cracks is random, hence 40 attempts and a wide range for their number. A round
  // lasts 2.65 s: the second call comes after 1.85 s and is ignored, the crack is gone at 2.05 s,
  // and the next round starts late enough for a new one.
  for (int i = 0; i < 40; ++i) {
    CameraBattleEffect::ShowBrokenRandom();
    Run(0.05);
    const bool cracked = Post().glass;
    seen += cracked;
    Run(1.8);
    CameraBattleEffect::ShowBrokenRandom();  // too early for another one
    EXPECT_EQ(Post().glass, cracked);
    Run(0.2);
    EXPECT_FALSE(Post().glass);
    Run(0.6);
  }
  EXPECT_GT(seen, 20);
  EXPECT_LT(seen, 40);
}

TEST_F(ScreenEffects, LowQualityHasTheMaskAlone) {
  EXPECT_FALSE(Overlay());
  CameraEffectManager::EnableCameraGray();
  GameSetting::SetQuality(EQuality_Low);
  Run(0.05);
  EXPECT_FALSE(Post().Any());
  ASSERT_TRUE(Overlay());
  // The mask remains among the camera's inputs at low quality, but a picture on the screen shows
  // it.
  EXPECT_EQ(Overlay()->texture->name, Mask());
  GameSetting::SetQuality(EQuality_High);
  Run(0.05);
  EXPECT_FALSE(Overlay());
  // The grey requested before the change to low quality was only suspended and returns by itself.
  EXPECT_TRUE(Post().grey);

  CameraBattleEffect::Effect()->EnablePostProcess = false;
  Run(1);
  EXPECT_FALSE(Post().Any());
}

}  // namespace
