#pragma once

#include "ui/uibase.h"

// Covers everything while the player waits for a server: it blocks touches at once, and after a delay it shows a ring.
class WaitingUILogic : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  void LoadResource() override;

  void DelayShow(float delay);  // seconds

protected:
  void OnUpdate(float DeltaTime) override;
  void OnDestory() override;

private:
  Ref<engine::Node> parentObj_;
  float timer_ = 0;
  bool isNew_ = false;
};

// Shows that the game is reconnecting.
class WaitingExUILogic : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

private:
  Ref<engine::Node> parentObj_;
};
