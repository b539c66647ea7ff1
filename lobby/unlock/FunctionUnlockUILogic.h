#pragma once

#include "ui/Screen.h"
#include "ui/motion/Effects.h"

#include <memory>
#include <vector>

struct StdFunctionOpen;

// Shows what a new rank opens: the button of each function appears in the middle of the screen and flies to its place.
// It closes itself, or with a tap.
class FunctionUnlockUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

  void PlayUnlockAnimation(std::vector<const StdFunctionOpen*> functions);

protected:
  void OnUpdate(float deltaTime) override;

private:
  enum class FunctionUnlockAnimationStateType { Preplay, Playing, Complete };
  void Skip();
  void PlayNextAnimation();
  void Fly(float deltaTime);
  void Land();
  void End(const StdFunctionOpen& function);

  std::vector<const StdFunctionOpen*> mFunctions;  // still to come; the first one is shown
  FunctionUnlockAnimationStateType mState{};
  bool mPlays = false;
  double mCame = 0;  // Clock::Now
  float mTimer = 0, mDistance = 0;
  Ref<engine::Node> mTarget, mFlying;  // its button, and what flies there
  engine::Vec3 mTargetScale;
  Ref<engine::Node> mCentre, mContent, mTitle;
  Ref<engine::Sprite> mBackground;
  float mBackgroundAlpha = 0;
  std::unique_ptr<UIParticleAnimator> mLit;  // the effect at the button that a function has reached
};
