#pragma once

#include "ui/uibase.h"

// The lobby's main screen, as far as a player needs it to drive: who he is, what he has, and the ways on.
class DepotMainUILogic : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  bool IsBaseUI() const override { return true; }
  void ShowUI(const Param& param) override;
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnClickDrive(Ref<engine::Node>);
  void OnClickFight(Ref<engine::Node>);
  void OnClickOption(Ref<engine::Node>);
  void OnClickNotice(Ref<engine::Node>);

  Ref<engine::Button> mFightButton;
  Ref<engine::Label> mUserNameLabel, mRankLabel, mMoneyLabel;
};
