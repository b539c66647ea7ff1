#pragma once

#include "ui/uibase.h"

#include <string>
#include <vector>

// Who destroyed the player's vehicle, who helped, and the damage by each weapon since it last respawned.
class ArenaDeadInfoUI {
public:
  ArenaDeadInfoUI() = default;
  explicit ArenaDeadInfoUI(const Ref<engine::Node>& root) : mRoot(root) {}
  void ShowUI();
  void HideUI();
  void OnShowHideDetail();  // opens or closes the list of damage

private:
  void OpenList(bool open);
  void ShowDamages();
  void ShowDamage(std::size_t line, std::string icon, std::string name, std::uint32_t value);
  Ref<engine::Node> mRoot;
  std::vector<Ref<engine::Node>> mItems;
  bool mOpen = false;
};
