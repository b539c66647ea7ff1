#pragma once

#include "resources/GamePathHelper.h"
#include "ui/UISubsystem.h"
#include "ui/motion/Effects.h"

#include <memory>

class DepotMainUILogic;

// Shows the player where they may tap next on the main screen, unless a window covers it.
class Finger {
public:
  void PointAt(Ref<engine::Node> object) {  // null: hides the finger
    if (!UISubsystem::IsTop<DepotMainUILogic>()) object = nullptr;
    if (mAt == object) return;
    mAt = object;
    mEffect = object ? UIHelper::PointAt(object, GamePathHelper::GetUIParticlesPath("razi_ui_shouzhi_dianjikaishi"))
                     : nullptr;
  }

private:
  Ref<engine::Node> mAt;
  std::unique_ptr<UIParticleAnimator> mEffect;
};
