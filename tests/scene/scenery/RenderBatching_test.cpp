/*
 * Checks three ways of making many small renderers cheaper to draw: merging their meshes, giving
 * similar ones a common sorting order and moving materials to another queue. The fixture hangs
 * parts with one shared triangle below a root node. Each test adds a component to such nodes and
 * steps the game, since the work is done in a step and not when the component is added. Values set
 * between the two therefore still count.
 */
#include "scene/scenery/RenderBatching.h"

#include "core/stage/StageSubsystem.h"
#include "engine/node.h"
#include "engine/physics/query.h"
#include "engine/render/renderer.h"
#include "tests/scene/SceneTest.h"

namespace {

using engine::MeshRenderer;
using engine::Node;
using engine::Vec3;

struct Batching : SceneTest {
  Batching() : SceneTest({Subsystem<StageSubsystem>("StageSubsystem")}) {
    // The fourth vertex lies far outside the triangle, so if it were merged too, both the vertex
    // count and the bounds would show it.
    for (const Vec3 at : {Vec3{}, {0, 0, 1}, {1, 0, 0}, {9, 9, 9}})  // the last vertex is unused
      triangle->vertices.emplace_back().position = at;
    triangle->indices = {0, 1, 2};
    triangle->Finish();
    stone->name = "Stone";
    wood->name = "Wood";
  }
  Ref<Node> AddPart(const std::shared_ptr<engine::Material>& material, Vec3 at, Ref<Node> parent = {}) {
    const auto node = Node::New("Part", parent ? parent : root);
    // The position is in world space, so a root that is moved or scaled changes the size of a part
    // but not its place.
    node->SetPosition(at);
    const auto renderer = node->Add<MeshRenderer>();
    renderer->mesh = triangle;
    renderer->SetSharedMaterial(material);
    return node;
  }
  Ref<Node> root = Node::New("Root");
  std::shared_ptr<engine::Mesh> triangle = std::make_shared<engine::Mesh>();
  std::shared_ptr<engine::Material> stone = std::make_shared<engine::Material>(),
                                    wood = std::make_shared<engine::Material>();
};

TEST_F(Batching, MergesMeshesOfOneMaterial) {
  root->SetPosition({5, 0, 0});
  root->SetLocalScale({2, 2, 2});
  for (float x : {0, 1, 2}) AddPart(stone, {x, 0, 0});
  const auto solid = AddPart(wood, {7, 0, 0}), hidden = AddPart(wood, {8, 0, 0});
  solid->Add<engine::BoxCollider>();
  hidden->SetActive(false);
  root->Add<MeshBatcher>();
  game.Step();
  game.Step();

  // The three stone parts are gone. The solid part stays for its collider and loses just its
  // renderer, which went into the wood mesh; the hidden part is left as it was.
  ASSERT_EQ(root->Children().size(), 4u) << "two merged meshes, the solid one and the hidden one";
  EXPECT_TRUE(solid);
  EXPECT_FALSE(solid->Get<MeshRenderer>());
  EXPECT_TRUE(hidden->Get<MeshRenderer>());
  std::vector<Ref<Node>> merged;
  engine::FindAllBelow(*root, "_MeshBatcher_", merged);
  ASSERT_EQ(merged.size(), 2u);
  const auto all = merged[0]->Get<MeshRenderer>();
  EXPECT_EQ(all->SharedMaterial(), stone);
  EXPECT_EQ(all->mesh->vertices.size(), 9u);
  EXPECT_EQ(all->mesh->indices.size(), 9u);
  EXPECT_EQ(all->WorldBounds().min, (Vec3{0, 0, 0}));
  // The last stone part is at x = 2 and its triangle is 1 long, doubled by the root's scale: 2 + 1
  // * 2 = 4. Along z it is 0 + 1 * 2 = 2.
  EXPECT_EQ(all->WorldBounds().max, (Vec3{4, 0, 2})) << "same positions and sizes as before";
}

TEST_F(Batching, GroupsSimilarMeshes) {
  const auto a = AddPart(stone, {}), b = AddPart(wood, {}), c = AddPart(stone, {});
  root->Add<OptimizedRenderBatch>();
  // Now b differs from the others in its lightmap as well as in its material.
  b->Get<MeshRenderer>()->lightmap = 0;
  game.Step();
  const auto order = [](const Ref<Node>& node) { return node->Get<MeshRenderer>()->sortingOrder; };
  EXPECT_EQ(order(a), order(c));
  EXPECT_NE(order(a), order(b));
  EXPECT_EQ(a->Get<MeshRenderer>()->casting, engine::ShadowCasting::Off);
  EXPECT_TRUE(a->Get<MeshRenderer>()->receivesShadow);

  const auto sorted = Node::New()->Add<RenderSortOptimized>();
  game.Step();
  EXPECT_FALSE(sorted->Enabled());
}

TEST_F(Batching, DrawsAtAnotherTime) {
  const auto part = AddPart(stone, {});
  part->Get<MeshRenderer>()->materials.push_back(wood);
  const auto queue = part->Add<RenderQueueOptimize>();
  queue->mQueue = 2500;
  // Materials with these names keep their queue, so wood stays at 2000 while stone's slot gets
  // 2500.
  queue->mFiltrationNames = {"Wood"};
  game.Step();
  const auto& materials = part->Get<MeshRenderer>()->materials;
  EXPECT_EQ(materials[0]->queue, 2500);
  EXPECT_EQ(materials[1]->queue, 2000);
  // The slot must therefore hold a material of its own by now, not the shared stone.
  EXPECT_EQ(stone->queue, 2000) << "other renderers use this material, too";
}

}  // namespace
