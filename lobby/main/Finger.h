#pragma once

#include "resources/GamePathHelper.h"
#include "ui/motion/Effects.h"

#include <memory>

// Shows the player where they may tap next.
class Finger {
public:
  void PointAt(const Ref<engine::Node>& object) {  // null: hides the finger
    if (mAt == object) return;
    mAt = object;
    mEffect = object ? std::make_unique<UIParticleAnimator>(
                           GamePathHelper::GetUIParticlesPath("razi_ui_shouzhi_dianjikaishi"), object)
                     : nullptr;
  }

private:
  Ref<engine::Node> mAt;
  std::unique_ptr<UIParticleAnimator> mEffect;
};
