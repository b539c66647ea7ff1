#pragma once

#include "ui/uibase.h"

struct MessageObject;

// Covers every change of the scene, on the canvas of the loading scene. It follows the scene's events; `UIHelper` opens
// and closes it.
class LoadingUILogic : public UIBase {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> canvas, OnDelegateCloseUI CloseUI) override;
  bool IsBaseUI() const override { return true; }
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void LoadResource() override;
  void ReloadDatas() override;
  void UpdateTipMsg() {}

protected:
  void OnUpdate(float DeltaTime) override;

private:
  void OnUpdateSceneProcess(const MessageObject& Msg);
  void OnSceneLoadFinished(const MessageObject& Msg);
  void OnUpdateSceneResPreLoadProcess(const MessageObject& Msg);
  void UpdateLoadingBar(float progress);

  Ref<engine::Slider> mProgressBar;
  Ref<engine::Label> mProgressText, mProgressValue;
  float mProgress = 0, mTargetProgress = 0;
  bool bResPreLoadStart = false;  // the scene is there; what follows counts from 0 again
};
