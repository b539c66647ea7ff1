#pragma once

#include "engine/engine.h"
#include "engine/node.h"
#include "engine/scene.h"
#include "engine/ui/widget.h"

#include <cstddef>

// The number of nodes in the scene, without those of screens. It grows if nodes aren't destroyed.
inline std::size_t CountSceneNodes() {
  const auto count = [](auto&& self, const engine::Node& node) -> std::size_t {
    std::size_t all = 1;
    for (const engine::Node* child : node.Children()) all += self(self, *child);
    return all;
  };
  std::size_t all = 0;
  for (const engine::Node* root : engine::Engine::Current().activeScene->roots)
    if (!root->Get<engine::Canvas>()) all += count(count, *root);
  return all;
}
