/*
 * Checks the preview that draws a vehicle into a texture for the lobby's screens. CreateRTT()
 * takes over the cached camera, Update() keeps it set up, and DestroyClearUp() hands it back. The
 * tests read drawn pixels, compare the camera before and after a preview, and follow the global
 * shadow switch.
 */
#include "scene/preview/RTVehicleController.h"

#include "core/setting/GameQuality.h"
#include "engine/render/build_list.h"
#include "engine/render/settings.h"
#include "engine/ui/widget.h"
#include "engine_gl/display.h"
#include "tests/scene/LobbyTest.h"

namespace {

constexpr int kMask = 1 << GameActor::LAYER_PREVIEW;

struct Preview : LobbyTest {
  engine::Camera& Camera() { return *GameActor::GetCachedCamera(); }
  RTVehicleController view;
};

TEST_F(Preview, ShowsTheVehicleAloneInAScreen) {
  AddBox({0, 3, 0}, engine::kOne, sketch::Paint({1, 0, 0, 1}))->SetLayer(GameActor::LAYER_PREVIEW);
  view.CreateRTT(64, 64, kMask);
  // The widget covers 400 x 400 around the middle of a 1334 x 750 screen. Hence (667, 375) shows
  // the red box and (20, 20) lies outside.
  const auto widget = engine::Node::New("Vehicle", ui.canvas)->Add<engine::Picture>();
  widget->size = {400, 400};
  widget->SetTexture(view.RTRenderTexture());
  ui.Step();

  const auto display = engine::Display::Headless(1334, 750);
  display->Draw(engine::CurrentFrame());
  const auto pixel = [](const engine::Texture& picture, int x, int y) {
    return &picture.pixels[std::size_t((y * picture.width + x) * 4)];
  };
  const auto texture = display->ReadBack(view.RTRenderTexture());
  EXPECT_EQ(pixel(*texture, 32, 32)[3], 255);
  EXPECT_EQ(pixel(*texture, 2, 2)[3], 0) << "transparent, so that the screen is visible behind it";
  const auto screen = display->ReadBack();
  EXPECT_GT(pixel(*screen, 667, 375)[0], 100);
  EXPECT_EQ(pixel(*screen, 20, 20)[0], 0);
}

TEST_F(Preview, GivesTheCameraBackAsItWas) {
  // A call without a preview is allowed. The values set next are those that the camera must get
  // back.
  view.DestroyClearUp();
  Camera().clear = engine::ClearMode::Sky;
  Camera().background = {0, 0, 1, 1};
  const int mask = Camera().mask;
  const engine::Vec3 place = eye->Position();

  view.CreateRTT(64, 32, kMask);
  const auto texture = view.RTRenderTexture();
  // While a texture exists, another call changes neither the texture nor the mask, as the check
  // after Update() shows.
  view.CreateRTT(128, 128, 1);
  EXPECT_EQ(view.RTRenderTexture(), texture);
  eye->SetPosition({5, 5, 5});
  Camera().mask = -1;
  // Sets the preview's mask again after other code has changed it.
  view.Update();
  EXPECT_EQ(Camera().mask, kMask);

  view.DestroyClearUp();
  EXPECT_FALSE(view.RTRenderTexture());
  // Without a preview, an update must not take the camera again.
  view.Update();
  EXPECT_FALSE(Camera().target);
  EXPECT_EQ(Camera().mask, mask);
  EXPECT_EQ(Camera().clear, engine::ClearMode::Sky);
  EXPECT_EQ(Camera().background, (engine::Color{0, 0, 1, 1}));
  EXPECT_EQ(eye->Position(), place);

  view.CreateRTT(64, 32, kMask);
  // The controller outlives its camera here, so both following calls have to cope with a camera
  // that is gone.
  engine::DestroyNow(eye);  // destroyed with its scene
  view.Update();
  view.DestroyClearUp();
  EXPECT_FALSE(Camera().target);
}

TEST_F(Preview, HasShadowsUnlessGraphicsAreLow) {
  // A reference to the live switch, so each check reads its current value.
  const bool& shadows = engine::Module<engine::RenderSettings>().shadows;
  const struct {
    EQuality quality;
    // The second case matters most: shadows that the player switched off at medium quality appear
    // during the preview and vanish with it. At low quality they stay off.
    bool chosen, during;
  } cases[] = {{EQuality_Low, false, false}, {EQuality_Medium, false, true}, {EQuality_Medium, true, true}};
  for (const auto& [quality, chosen, during] : cases) {
    GameSetting::SetQuality(quality);
    GameSetting::SetEnableDynamicShadow(chosen);
    GameSetting::UpdateGameQuality();
    view.CreateRTT(64, 64, kMask);
    EXPECT_EQ(shadows, during);
    EXPECT_EQ(GameSetting::EnableDynamicShadow(), chosen) << "the player's setting doesn't change";
    view.DestroyClearUp();
    EXPECT_EQ(shadows, chosen);
  }
}

}  // namespace
