/*
 * Checks which items a frame holds, in which order, and what each one carries. The fixture puts
 * renderers in front of or behind a camera at the origin that looks along +z, steps the engine
 * once, and reads the material names back from the frame's only view. Items refer to ranges of
 * shared arrays: views and the shadow map index into items, and items index into instances. Each
 * step builds a new frame, so results have to be read before the next one.
 */
#include "engine/render/build_list.h"

#include "engine/engine.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/renderer.h"
#include "engine/render/settings.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace engine {
namespace {

using testing::ElementsAre;

// Opposite corners at -1 and 1 are enough for bounds 2 units wide. All parts reuse the same three
// indices, so they differ only in the material that the renderer gives them.
std::shared_ptr<Mesh> Box(int parts = 1) {
  auto mesh = std::make_shared<Mesh>();
  for (const Vec3 corner : {Vec3{-1, -1, -1}, {1, 1, 1}, {1, -1, 1}}) mesh->vertices.emplace_back().position = corner;
  mesh->indices = {0, 1, 2};
  for (int i = 0; i < parts; ++i) mesh->parts.push_back({0, 3, {}});
  mesh->Finish();
  return mesh;
}

// The name is what the tests compare. Two calls give two different materials even for the same
// name, so their items are not merged into instances.
std::shared_ptr<Material> Paint(std::string name, int queue = 2000) {
  auto material = std::make_shared<Material>();
  material->name = std::move(name);
  material->queue = queue;
  return material;
}

// The engine is declared first, because the camera node is created in it and has to go before it
// does.
struct FrameLists : testing::Test {
  Engine engine;
  Ref<Camera> camera = Node::New("camera")->Add<Camera>();
  std::shared_ptr<Mesh> box = Box();

  // Without a mesh the renderer shares the fixture's box, which lets equal neighbours become
  // instances. The material is moved away last, since the node takes its name from it.
  Ref<MeshRenderer> Put(Vec3 at, std::shared_ptr<Material> material, std::shared_ptr<const Mesh> mesh = nullptr) {
    Ref<Node> node = Node::New(material->name);
    node->SetPosition(at);
    Ref<MeshRenderer> renderer = node->Add<MeshRenderer>();
    renderer->mesh = mesh ? mesh : box;
    renderer->SetSharedMaterial(std::move(material));
    return renderer;
  }
  // Materials of the only view, in drawing order.
  std::vector<std::string> Drawn() {
    // Each call advances the engine by one frame, so anything read from CurrentFrame() afterwards
    // belongs to this call. A frame without a view makes at(0) throw.
    engine.Step(0.1);
    std::vector<std::string> names;
    const View& view = CurrentFrame().views.at(0);
    for (std::uint32_t i = 0; i < view.itemCount; ++i)
      names.push_back(CurrentFrame().items[view.firstItem + i].material->name);
    return names;
  }
};

TEST_F(FrameLists, ContainWhatTheCameraSees) {
  Ref<MeshRenderer> tree = Put({0, 0, 20}, Paint("tree"));
  Module<FrameBuilder>().Watch(tree);
  Put({0, 0, -20}, Paint("behind"));
  Ref<MeshRenderer> asleep = Put({0, 0, 20}, Paint("asleep"));
  Module<FrameBuilder>().Watch(asleep);
  asleep->Node().SetActive(false);
  EXPECT_THAT(Drawn(), ElementsAre("tree"));
  EXPECT_TRUE(tree->Seen());
  EXPECT_FALSE(asleep->Seen());

  // Clears bit 19 of the mask, so a node on layer 19 drops out of the picture although it has not
  // moved.
  camera->mask = ~(1 << 19);
  tree->Node().SetLayer(19);
  EXPECT_THAT(Drawn(), ElementsAre());
  // Seen is checked only after a second frame without the tree, not right after the frame in which
  // it vanished.
  engine.Step(0.1);
  EXPECT_FALSE(tree->Seen());

  tree->Node().SetLayer(0);
  // Half a turn about y makes the camera look along -z, where "behind" stands at -20.
  camera->Node().SetEuler({0, 180, 0});
  EXPECT_THAT(Drawn(), ElementsAre("behind"));
  DestroyNow(&tree->Node());
  camera->Node().SetEuler({});
  EXPECT_THAT(Drawn(), ElementsAre());
}

TEST_F(FrameLists, AreOnlyBuiltOnRequest) {
  auto& builder = Module<FrameBuilder>();
  // With this flag a step leaves the frame empty, and the items are made when CurrentFrame() is
  // called. Seen has to be right even if nobody asks for the list.
  builder.waits = true;
  Ref<MeshRenderer> tree = Put({0, 0, 20}, Paint("tree", 1));
  builder.Watch(tree);
  const Mat4 place;
  for (int i = 0; i < 2; ++i) {
    // Handed in anew for each frame with a new material. If the first turn's instance were left
    // over, the list would hold three items and not two.
    DrawInstances(box, 0, Paint("handed in", 2), {&place, 1});
    engine.Step(0.1);
    EXPECT_TRUE(builder.frame.items.empty());
    EXPECT_TRUE(tree->Seen());
  }
  ASSERT_EQ(CurrentFrame().items.size(), 2u);
  EXPECT_EQ(CurrentFrame().items[0].material->name, "tree");
  EXPECT_EQ(CurrentFrame().items[1].material->name, "handed in");
  EXPECT_THAT(Drawn(), ElementsAre("tree"));
}

TEST_F(FrameLists, DrawByQueueThenSortingThenDistance) {
  Put({0, 0, 30}, Paint("glass far", 3000));
  Put({0, 0, 10}, Paint("glass near", 3000));
  Put({0, 0, 20}, Paint("glass middle", 3000));
  Put({0, 0, 40}, Paint("glass on top", 3000))->sortingLayer = 1;
  Put({0, 0, 50}, Paint("glass below", 3000))->sortingOrder = -1;
  Put({0, 0, 10}, Paint("ground", 2100));
  Put({0, 0, 10}, Paint("later"))->sortingOrder = 7;
  Put({0, 0, 10}, Paint("stone"));
  // Queue 2000 comes first, with sorting order 0 before 7, then 2100, then 3000. Within 3000 the
  // order -1 goes first and layer 1 last, whatever their distance; the rest run from far to near:
  // 30, 20, 10.
  EXPECT_THAT(Drawn(), ElementsAre("stone", "later", "ground", "glass below", "glass far", "glass middle", "glass near",
                                   "glass on top"));
}

TEST_F(FrameLists, DrawEqualNeighboursAsInstances) {
  const auto stone = Paint("stone"), wood = Paint("wood");
  for (int i = 0; i < 5; ++i) {
    Put({float(i), 0, 20}, stone);
    Put({float(i), 2, 20}, wood)->SetProperty("_Color", 1.0f);  // an individual colour
  }
  // The five stones share mesh, material and properties and become one item. Each wood has
  // properties of its own, which keeps its five items apart.
  EXPECT_THAT(Drawn(), ElementsAre("stone", "wood", "wood", "wood", "wood", "wood"));
  const DrawItem& stones = CurrentFrame().items[0];
  ASSERT_EQ(stones.instanceCount, 5u);
  float sum = 0;
  // Element (0, 3) is the x of the translation. The sum does not depend on the order of the
  // instances.
  for (std::uint32_t i = 0; i < 5; ++i) sum += CurrentFrame().instances[stones.firstInstance + i](0, 3);
  EXPECT_EQ(sum, 0 + 1 + 2 + 3 + 4);
  // Boxes reaching 1 unit around x = 0 to 4 span -1 to 5, which is 6 wide.
  EXPECT_EQ(stones.bounds.Size(), Vec3(6, 2, 2));
}

TEST_F(FrameLists, KeepInstancesForOneFrame) {
  std::vector<Mat4> grass(100);
  DrawInstances(box, 0, Paint("grass", 1900), grass, 17);
  // Emptied before the frame is built: DrawInstances must have copied the matrices, so callers may
  // reuse their array at once.
  grass.clear();
  EXPECT_THAT(Drawn(), ElementsAre("grass"));
  EXPECT_EQ(CurrentFrame().items[0].instanceCount, 100u);
  EXPECT_EQ(CurrentFrame().instances.size(), 100u);
  EXPECT_THAT(Drawn(), ElementsAre());
}

TEST_F(FrameLists, GiveEachPartItsMaterialAndTheRestTheLast) {
  Ref<MeshRenderer> tank = Put({0, 0, 20}, Paint("hull"), Box(3));
  // Two materials for three parts: the third part falls back to the last one.
  tank->materials.push_back(Paint("tracks"));
  EXPECT_THAT(Drawn(), ElementsAre("hull", "tracks", "tracks"));
  // The shared material is read first, because OwnMaterials() puts copies in its place, and
  // SharedMaterial() would then no longer give the original.
  const auto shared = tank->SharedMaterial(), own = tank->OwnMaterials().front();
  EXPECT_NE(own, shared);
  EXPECT_EQ(tank->OwnMaterials().front(), own) << "copied once";
  EXPECT_THAT(Drawn(), ElementsAre("hull (Instance)", "tracks (Instance)", "tracks (Instance)"));
}

TEST_F(FrameLists, KeepLastFramesPropertiesWhenARendererChangesThem) {
  Ref<MeshRenderer> track = Put({0, 0, 20}, Paint("track"));
  track->SetProperty("_Offset", 1.0f);
  Drawn();
  track->SetProperty("_Offset", 2.0f);
  // The built frame still holds 1 although the renderer already has 2. The item must not point at
  // properties that a later SetProperty changes.
  EXPECT_EQ(CurrentFrame().items[0].extra->Float("_Offset"), 1);
  Drawn();
  EXPECT_EQ(CurrentFrame().items[0].extra->Float("_Offset"), 2);
}

TEST_F(FrameLists, CastShadowsFromOutsideThePicture) {
  Ref<DirectionalLight> sun = Node::New("sun")->Add<DirectionalLight>();
  // A pitch of 90 degrees turns the light from +z to straight down, the (0, -1, 0) expected below.
  sun->Node().SetEuler({90, 0, 0});
  Put({0, 0, -20}, Paint("behind"));
  Put({0, 0, 20}, Paint("proxy"))->casting = ShadowCasting::Only;
  Put({0, 0, 20}, Paint("tree"))->casting = ShadowCasting::Off;
  Put({0, 0, 20}, Paint("smoke", 3000));
  Put({0, 0, 500}, Paint("far"));
  const auto cast = [] {
    std::vector<std::string> names;
    const ShadowMap& shadow = CurrentFrame().shadow;
    for (std::uint32_t i = 0; i < shadow.itemCount; ++i)
      names.push_back(CurrentFrame().items[shadow.firstItem + i].material->name);
    return names;
  };
  EXPECT_THAT(Drawn(), ElementsAre("tree", "far", "smoke"));
  // "behind" casts although it is out of view, and "proxy" casts without being drawn. "tree" has
  // casting switched off, "smoke" is in the transparent queue, and "far" is drawn but too distant
  // to cast.
  EXPECT_THAT(cast(), ElementsAre("behind", "proxy"));
  EXPECT_LT(Distance(CurrentFrame().surroundings.sunDirection, {0, -1, 0}), 1e-5f);

  Module<RenderSettings>().shadows = false;
  Drawn();
  EXPECT_THAT(cast(), ElementsAre());
  EXPECT_EQ(CurrentFrame().shadow.strength, 0);
}

TEST_F(FrameLists, LightWithTheFourLampsThatMatterMost) {
  // Six lamps in mixed order for four places. Those at 50 and 60 are dropped, and the rest are
  // listed from near to far.
  for (const float distance : {50, 10, 40, 20, 30, 60}) {
    Ref<Node> lamp = Node::New();
    lamp->SetPosition({0, 0, distance});
    lamp->Add<PointLightSource>();
  }
  Drawn();
  std::vector<float> distances;
  for (const PointLight& light : CurrentFrame().lights) distances.push_back(light.position.z);
  EXPECT_THAT(distances, ElementsAre(10, 20, 30, 40));
}

}  // namespace
}  // namespace engine
