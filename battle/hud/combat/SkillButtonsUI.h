#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/combat/SkillButton.h"

#include <array>

// The player's weapons and abilities, the trigger, and the button that reloads.
class SkillButtonsUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void OnShow(bool shown) override;
  void ObeyHands(float seconds);
  const SkillButton* Aiming() const;  // the button of the ability that is being aimed; null if there is none

private:
  void PlaceSlots();
  void FitBetweenCorners();
  void OnTrigger();
  void UpdateReload();
  void UpdateCancel();
  void UpdateTip();
  void OnCkickRegainBullets();
  void OnPressCancelButton();

  std::array<std::unique_ptr<SkillButton>, 8> mSkillButtons;
  Ref<engine::Node> mRegainBulletButton, mCancelButton, mAimTip, mSkillTip;
  Ref<engine::Sprite> mReloadIcon;
  Ref<engine::Label> mAimText, mSkillName, mSkillCD, mSkillDes;
  Ref<engine::UIAnchor> mSlots;
  Ref<engine::Widget> mSigns;  // in the corner at the right
  bool mPlaced = false;
};
