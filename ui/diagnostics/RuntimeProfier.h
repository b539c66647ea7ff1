#pragma once

#include "engine/component.h"
#include "ui/binding.h"

// Finds slow frames: buttons that switch off expensive parts of the picture while the game runs. While they are shown,
// the length of each frame is recorded.
class RuntimeProfier final : public engine::Component, private UIBinding {
public:
  static constexpr std::string_view kName = "RuntimeProfier";
  static void RegisterCommand();
  static void Toggle();

  void OnUpdate() override;
  void OnDestroy() override;

private:
  void Bind();
  Ref<engine::Node> BindingRoot() const override { return Ref<engine::Node>(&Node()); }
};
