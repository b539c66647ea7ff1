/*
 * Gives scene tests a running game in which the components of the engine, scene, lobby and social
 * code are registered. A test picks the subsystems it needs, then opens a real map or adds bare
 * nodes, and steps the game itself.
 */
#pragma once

#include "battle/nodegraph/SpawnPoint.h"
#include "engine/components.h"
#include "engine/scene.h"
#include "engine/workers.h"
#include "lobby/Register.h"
#include "scene/Register.h"
#include "social/Register.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

// A game with all components. Loads finish within the frame in which they begin.
struct SceneTest : testing::Test {
  explicit SceneTest(std::vector<SubsystemRow> subsystems = {}) : game(std::move(subsystems)) {
    engine::RegisterEngineComponents();
    RegisterScene();
    RegisterLobby();
    RegisterSocial();
    engine::RegisterComponent<SpawnPoint>();
    // A test that wants loads to overlap with frames has to clear this flag itself.
    engine::Module<engine::Workers>().waits = true;
  }
  void Open(const char* scene) {
    // Only starts the load; the scene appears during one of the next frames. The limit of 1000
    // frames turns a map that never appears into an error instead of an endless loop.
    engine::LoadScene(scene, engine::LoadMode::Single);
    for (int frame = 0; !engine::FindScene(scene); ++frame) {
      if (frame == 1000) throw std::runtime_error(std::string(scene) + " doesn't load. Has game_data been built?");
      game.Step();
    }
    // One more frame with the scene in place, before the test looks at it.
    game.Step();
  }
  static Ref<engine::Node> Add(const char* name, int layer, engine::Vec3 at = {}) {
    const auto node = engine::Node::New(name);
    node->SetLayer(layer);
    node->SetPosition(at);
    return node;
  }

  TestGame game;
};
