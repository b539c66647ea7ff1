#pragma once

#include "engine/component.h"
#include "ui/binding.h"

// For developers who look for slow frames: buttons that switch off what costs much to draw while the game runs. As long
// as they are shown, the length of each frame is recorded for a table.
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
