/*
 * Checks how scenery between the camera and its vehicle turns transparent and comes back. The
 * fixture places one tree with a wide crown, and the tests change its place or layer, the view or
 * the graphics quality, let a camera run for a while and read the tree's renderer. A faded tree
 * wears a different material, so comparing addresses shows whether the original is back. The run
 * times matter, since a fade takes several frames.
 */
#include "scene/camera/SceneryFade.h"

#include "core/setting/GameQuality.h"
#include "engine/physics/query.h"
#include "scene/camera/WatchCameraFallow.h"
#include "tests/scene/camera/CameraTest.h"

namespace {

struct Fade : CameraTest {
  Fade() {
    material->shader = "TarskWar/TreeLeaf";
    tree = Add("Tree", GameActor::LAYER_FALL_DOWN_TREE, {102, 0, 93});
    tree->Add<engine::BoxCollider>();
    const auto crown = std::make_shared<engine::Mesh>();
    // The crown reaches 2 m to each side. With the tree at x = 102 it covers 100 to 104 and
    // touches the line of sight at x = 100; with the tree at 106 it starts at 104 and leaves the
    // view free.
    crown->bounds = {{-2, 2, -2}, {2, 6, 2}};
    tree->Add<engine::MeshRenderer>()->SetSharedMaterial(material);
    tree->Get<engine::MeshRenderer>()->mesh = crown;
    camera.Setup(&vehicle);
    camera.ResetCameraFallow();
  }
  // The default of 1 makes a material without this property count as opaque.
  float Alpha() { return Look().properties.Float("_TreeAlpha", 1); }
  engine::Material& Look() { return *tree->Get<engine::MeshRenderer>()->SharedMaterial(); }

  std::shared_ptr<engine::Material> material = std::make_shared<engine::Material>();
  Ref<engine::Node> tree;
  CameraFallow camera;
};

TEST_F(Fade, TreesInTheWayBecomeTransparent) {
  tree->SetPosition({106, 0, 93});
  Run(camera, 0.6f);
  EXPECT_EQ(&Look(), material.get());
  tree->SetPosition({102, 0, 93});
  Run(camera, 0.25f);
  EXPECT_GT(Alpha(), 0) << "fades gradually";
  EXPECT_LT(Alpha(), 1);
  Run(camera, 0.5f);
  EXPECT_EQ(Alpha(), 0);
  EXPECT_EQ(Look().shader, "TarskWar/TreeTransparent");
  // The shared original must keep its shader, or everything else that uses it would change too.
  EXPECT_EQ(material->shader, "TarskWar/TreeLeaf");

  // A tree that comes back into the way while it fades in again keeps its original look.
  tree->SetPosition({106, 0, 93});
  // This is too short to finish fading in, so the tree returns to the way while it still wears the
  // replacement.
  Run(camera, 0.25f);
  tree->SetPosition({102, 0, 93});
  Run(camera, 0.6f);
  EXPECT_EQ(Alpha(), 0);
  tree->SetPosition({106, 0, 93});
  Run(camera, 0.7f);
  EXPECT_EQ(&Look(), material.get());
  EXPECT_EQ(SceneryFade::Ins().GetCachedCollisionObjsCount(), 0u);
}

// A lamp between the camera and the vehicle fades with its light, a crate beside the vehicle doesn't.
TEST_F(Fade, LampsInTheWayBecomeTransparent) {
  tree->SetLayer(GameActor::LAYER_DESTORY_WOOD);
  const auto light = engine::Node::New("Glow", tree)->Add<engine::MeshRenderer>();
  const auto sheet = std::make_shared<engine::Mesh>();
  sheet->bounds = {{-1, 5, -1}, {1, 6, 1}};
  light->mesh = sheet;
  SceneryFade::Ins().Restore(1);  // the camera has already seen it without a light
  tree->SetPosition({100.5f, -1, 93});
  Run(camera, 0.8f);
  EXPECT_EQ(Alpha(), 0);
  EXPECT_FALSE(light->Enabled());
  tree->SetPosition({100.5f, -3, 93});  // the camera looks down on it
  Run(camera, 0.8f);
  EXPECT_EQ(Alpha(), 0);
  tree->SetPosition({100.5f, -5, 99});
  // The scale shrinks the crown's heights from 2..6 to 0.8..2.4, so at y = -5 it ends at -2.6,
  // below the line of sight.
  tree->SetLocalScale({1, 0.4f, 1});
  Run(camera, 0.8f);
  EXPECT_EQ(&Look(), material.get());
  EXPECT_TRUE(light->Enabled());
}

TEST_F(Fade, TheThicketAroundAVehicleRemainsVisible) {
  tree->SetLayer(GameActor::LAYER_GRASS);
  Run(camera, 0.8f);
  // Grass stops at an eighth instead of 0. The fade has to land on this value exactly.
  EXPECT_EQ(Alpha(), 0.125f);
}

TEST_F(Fade, TreesVanishFromTheScopeView) {
  Run(camera, 0.5f);
  const auto seen = [&] { return tree->Get<engine::MeshRenderer>()->Enabled(); };
  EXPECT_TRUE(seen());
  // In the scope view the renderer itself is switched off, unlike in a fade, which leaves it
  // enabled.
  camera.KickOffCamera(true, true);
  Run(camera, 0.1f);
  EXPECT_FALSE(seen());
  camera.KickOffCamera(false, true);
  Run(camera, 0.1f);
  EXPECT_TRUE(seen());
}

TEST_F(Fade, TreesComeBackWhenASpectatorFliesAwayOrLooksFromAbove) {
  WatchCameraFallow spectator;
  spectator.Setup(&vehicle);
  Run(spectator, 0.8f);
  EXPECT_EQ(Alpha(), 0);
  spectator.SetWatchViewMode(EWatchViewMode::FreeView);
  Run(spectator, 0.5f);
  EXPECT_EQ(&Look(), material.get());
  spectator.SetWatchViewMode(EWatchViewMode::FallowView);
  Run(spectator, 0.8f);
  EXPECT_EQ(Alpha(), 0);
  spectator.TopViewWatchCamera(true);
  Run(spectator, 0.5f);
  EXPECT_EQ(&Look(), material.get());
}

TEST_F(Fade, NothingFadesAtLowGraphics) {
  Run(camera, 0.5f);
  GameSetting::SetQuality(EQuality_Low);
  Run(camera, 0.5f);
  EXPECT_EQ(&Look(), material.get());
  GameSetting::SetQuality(EQuality_Medium);
  Run(camera, 0.5f);
  EXPECT_EQ(Alpha(), 0);
}

}  // namespace
