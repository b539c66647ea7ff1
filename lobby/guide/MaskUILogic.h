#pragma once

#include "ui/Screen.h"
#include "ui/motion/Effects.h"
#include "widgets/dialogs/MaskData.h"

#include <memory>

// Darkens all but the control that the guide points at, and keeps touches off the rest (MaskData).
class MaskUILogic : public Screen {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  bool IsBaseUI() const override { return true; }
  bool IsHidePreUI() const override { return false; }
  void ShowUI(const Param& param) override;
  void HideUI() override;

protected:
  void OnUpdate(float DeltaTime) override;

private:
  void Take(MaskData data);
  void Cover(bool covers);
  void FindTarget();
  void Surround();  // the hole follows its target
  void Put(std::string_view name, engine::Vec2 low, engine::Vec2 high);
  void OnTapped(Ref<engine::Node>);

  MaskData mData;
  bool mPoints = false;  // at something that the player should tap
  bool mCovers = true;   // false while something else is in front, which must answer
  float mInVain = 0;     // seconds in which that couldn't be tapped
  std::unique_ptr<UIParticleAnimator> mEffect;
};
