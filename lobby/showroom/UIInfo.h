#pragma once

#include "engine/ui/widget.h"

// A widget that darkens with the lobby's scene.
struct UIInfo {
  explicit UIInfo(const Ref<engine::Widget>& W) : Widget(W), OrignalColor(W->color) {}

  // 0: nearly black, 1: as it was.
  void LerpColor(float DeltaT) const {
    if (Widget) Widget->color = engine::Lerp({0.1f, 0.1f, 0.1f, OrignalColor.a}, OrignalColor, DeltaT);
  }

  Ref<engine::Widget> Widget;
  engine::Color OrignalColor;
};
