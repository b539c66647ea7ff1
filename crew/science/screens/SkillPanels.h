#pragma once

#include "ui/Screen.h"
#include "widgets/growth/CostView.h"
#include "widgets/skills/SkillText.h"
#include "widgets/tips/HeldTip.h"

#include <optional>

// The panels of the skills' screen (SkillMainUILogic.h).

// The selected skill: its effect, the effect of its next level, and the button to learn or upgrade it, which repeats
// while held.
class SkillUnlockUpLevelUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void Open(const StdScience& skill);
  void ReloadDatas() override;
  const StdScience* Skill() const { return mStdScience; }
  void Forget() { mStdScience = nullptr; }

private:
  void OnUpdate(float seconds) override;
  void OnPaid();
  void OnClickPressButton(Ref<engine::Node>, bool press) {
    constexpr float kLater = 0.5f;
    mHeld = press ? 0 : -1;
    if (!press) mRepeatsAfter = kLater;
    mAsked.reset();
  }
  void OnReceiveSkillError() { mHeld = -1; }

  const StdScience* mStdScience = nullptr;
  std::uint32_t mPage = 0;
  std::shared_ptr<SkillText> mText;
  std::shared_ptr<CostView> mCost;
  float mHeld = -1;            // seconds; below 0: not at all
  float mRepeatsAfter = 0.7f;  // seconds; the first time, the player may not know that it repeats
  int mShownLevel = -1;
  std::optional<int> mAsked;  // the level when the last request was sent, since the button is held
};

// Shown beside a skill while it is held, which doesn't pick the skill. A strategy's level comes from another place: its
// screen sets it.
class SkillPopBox : public HeldTip {
public:
  void LoadResource() override;
  void Open(const StdScience& skill, int level, const Ref<engine::Node>& beside);
  void HideUI() override;

private:
  static constexpr double kHold = 0.3;  // s
  std::shared_ptr<SkillText> mText;
};
