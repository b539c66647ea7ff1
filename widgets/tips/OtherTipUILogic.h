#pragma once

#include "widgets/tips/HeldTip.h"

// Describes the item in an equipment slot, or a skill.
class OtherTipUILogic : public HeldTip {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // OtherTipData

private:
  Ref<engine::Label> mNameLebal, mDescLabel, mRankLabel, mUnlockLabel;
  Ref<engine::Picture> mWeaponIcon;
  Ref<engine::Sprite> mWeaponIconBG;
};
