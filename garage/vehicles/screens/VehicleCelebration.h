#pragma once

#include "base/Tracked.h"
#include "engine/ui/label.h"
#include "ui/cells.h"

#include <functional>
#include <memory>
#include <string>

class UIParticleAnimator;

// A new vehicle, or one with a new rank, in the dark hall: lamps rise around it, and the camera turns around it once. A
// tap ends this.
class VehicleCelebration : public CellBase {
public:
  using CellBase::CellBase;
  struct Occasion {
    std::string praise{};
    std::string besides{};                                // what else the player has got
    std::string effect = "razi_fx_ui_shengjiechenggong";  // of data/ui/effects.txt
  };

  void LoadUI() override;
  // `then` is called at the end, unless another celebration replaces this one.
  void Start(const Occasion& occasion, std::function<void()> then);
  void End();
  bool Runs() const { return mThen != nullptr; }

private:
  void TurnCamera();

  Ref<engine::Label> mPraise, mBesides;
  std::function<void()> mThen;
  std::unique_ptr<UIParticleAnimator> mEffect;
  LifeSpan mTimers;
};
