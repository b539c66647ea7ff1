#pragma once

#include "ui/binding.h"

// The way out of the tutorial battle: a button and a key, either of which must be pressed twice, from its first
// picture to its last. It has a canvas of its own, since the battle's controls come and go.
class GuideSkipUI final : public Tracked, public UIBinding {
public:
  GuideSkipUI();
  ~GuideSkipUI() override;
  void Update();

private:
  Ref<engine::Node> BindingRoot() const override { return mRoot; }
  static void Skip();
  void Ask();

  Ref<engine::Node> mRoot;
  double mAskedUntil = 0;  // Clock: the second press counts until then
};
