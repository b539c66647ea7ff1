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

private:
  void PlaceSlots();
  void StandClear();
  void BindTrigger();
  void UpdateReload();
  void UpdateCancel();
  void UpdateTip();
  void OnCkickRegainBullets(Ref<engine::Node>);
  void OnPressCancelButton(Ref<engine::Node>);
  BattleSkillBase* CanceledSkill() const;  // one that aims first, and does it now

  std::array<std::unique_ptr<SkillButton>, 7> mSkillButtons;
  Ref<engine::Node> mRegainBulletButton, mCancelButton, mSkillTip;
  Ref<engine::Sprite> mReloadIcon;
  Ref<engine::Label> mSkillName, mSkillCD, mSkillDes;
  Ref<engine::UIAnchor> mSlots;
  bool mPlaced = false;
};
