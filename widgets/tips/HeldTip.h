#pragma once

#include "ui/uibase.h"
#include "widgets/tips/TipData.h"

// Base of the tooltips beside a widget, which are shown while a finger holds it. Open them with UISubsystem::ShowTip
// and ShowOtherTip, a moment after the touch: a click shows none.
class HeldTip : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  bool IsHidePreUI() const override { return false; }
  bool IsBaseUI() const override { return true; }
  void HideUI() override;

  // Places a tip beside its owner, in the tip's parent and inside the screen.
  static void Place(const Ref<engine::Node>& tip, const Ref<engine::Node>& owner, TipsType place);

protected:
  void OnUpdate(float DeltaTime) override;
  void Open(const Ref<engine::Node>& owner, TipsType place, double hold = 0.1);  // seconds until the tip appears

  Ref<engine::Node> mTipRoot;

private:
  Ref<engine::Node> mHeld;
  TipsType mPlace = TipsType::Tip_Auto;
  double mShowTime = 0;
};
