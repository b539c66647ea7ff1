/*
 * Finds the battle's root node by name, or creates it.
 */
#include "scene/BattleRoot.h"

Ref<engine::Node> BattleRoot() {
  constexpr const char* kRoot = "_ArenaGlobalObjects_";
  const Ref<engine::Node> found = engine::Find(kRoot);
  return found ? found : engine::Node::New(kRoot);
}
