/*
 * Sets up a flat map with ground, and helpers to plant trees and see which of their meshes is
 * visible. The constructor places the map's centre at size / 2, so that it spans 0 to size like
 * the ground, and steps once before a test adds anything. Trees get two renderers on separate
 * nodes, because levels of detail are switched through a node's layer.
 */
#pragma once

#include "engine/render/renderer.h"
#include "engine/terrain.h"
#include "scene/EnvorimentSetter.h"
#include "scene/GameActor.h"
#include "scene/camera/CameraView.h"
#include "scene/scenery/StaticDynamicMeshHolder.h"
#include "scene/scenery/StaticDynamicMeshManager.h"
#include "tests/scene/SceneTest.h"

// A flat square of ground with trees on it. The camera looks along +z.
struct SceneryTest : SceneTest {
  explicit SceneryTest(float size = 1000, std::vector<SubsystemRow> subsystems = {})
      : SceneTest(std::move(subsystems)) {
    Add("Envoriment", 0, {size / 2, 0, size / 2})->Add<EnvorimentSetter>()->MapSize = {size, size};
    const auto data = std::make_shared<engine::TerrainData>();
    data->side = 2;
    data->size = {size, 10, size};
    // Four zero heights, one per corner, make the ground flat.
    data->heights.resize(4);
    Add("Ground", GameActor::LAYER_TERRAIN)->Add<engine::Terrain>()->SetData(data);
    game.Step();
  }
  static std::shared_ptr<engine::Mesh> Box(engine::Vec3 min, engine::Vec3 max) {
    // The mesh has bounds but no vertices, which is enough for tests of distance, visibility and
    // sorting.
    const auto mesh = std::make_shared<engine::Mesh>();
    mesh->bounds = {min, max};
    return mesh;
  }
  Ref<engine::Node> AddTree(engine::Vec3 at, int id, int layer = GameActor::LAYER_FALL_DOWN_TREE) {
    const auto tree = Add("Tree", layer, at), far = engine::Node::New("Far", tree);
    const auto holder = tree->Add<StaticDynamicMeshHolder>();
    holder->ObjInstanceID = id;
    holder->LOD0Render = AddRenderer(*tree, fine);
    holder->LOD1Render = AddRenderer(*far, coarse);
    holder->LOD0Mesh = fine;
    holder->LOD1Mesh = coarse;
    return tree;
  }
  void Run(float seconds) {
    // The number of steps is rounded up: Run(0.5f) makes 16 steps, because 15 * 0.033 is still
    // below 0.5.
    for (float time = 0; time < seconds; time += 0.033f) game.Step(0.033);
  }
  // "0" if the tree's own mesh is visible, "1" for its simpler mesh, "" for none.
  static std::string Shown(const engine::Node& tree) {
    // Relies on the simpler mesh being on the first child. If both were visible, the result would
    // be "01".
    return std::string(tree.Layer() == GameActor::LAYER_INVISIBLE ? "" : "0") +
           (tree.Child(0)->Layer() == GameActor::LAYER_INVISIBLE ? "" : "1");
  }

  std::shared_ptr<engine::Mesh> fine = Box({-2, 0, -2}, {2, 8, 2}), coarse = Box({-2, 0, -2}, {2, 8, 2});
  std::shared_ptr<engine::Material> leaves = std::make_shared<engine::Material>();

private:
  Ref<engine::MeshRenderer> AddRenderer(engine::Node& node, const std::shared_ptr<engine::Mesh>& mesh) {
    const auto renderer = node.Add<engine::MeshRenderer>();
    renderer->mesh = mesh;
    renderer->SetSharedMaterial(leaves);
    return renderer;
  }
};
