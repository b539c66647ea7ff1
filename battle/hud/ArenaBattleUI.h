#pragma once

#include "ui/uibase.h"

namespace engine {
class Label;
}

// What lies over a running battle.
class ArenaBattleUI : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

protected:
  void OnUpdate(float DeltaTime) override;

private:
  void OnClickQuitRankMapButton(Ref<engine::Node>);

  Ref<engine::Node> mDownTimeBg, mKeysTips;
  Ref<engine::Label> mGameCountDown;
  int mCachedCountDownTime = 0;
};
