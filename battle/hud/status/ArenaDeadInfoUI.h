#pragma once

#include "ui/uibase.h"

#include <vector>

// Who destroyed the player's vehicle, who helped, and the damage by each weapon.
class ArenaDeadInfoUI {
public:
  ArenaDeadInfoUI() = default;
  explicit ArenaDeadInfoUI(const Ref<engine::Node>& root) : mRoot(root) {}
  void ShowUI();
  void HideUI();

private:
  void ShowDamages();
  Ref<engine::Node> mRoot;
  std::vector<Ref<engine::Node>> mItems;
};
