#pragma once

#include "core/state/RunDatas.h"
#include "tables/enums.h"
#include "ui/uibase.h"

struct MessageObject;

// Covers every change of the scene, on the canvas of the loading scene. It follows the scene's events; `UIHelper` opens
// and closes it. Before a battle it also carries the screen that presents the players.
class LoadingUILogic : public UIBase {
public:
  // Code that leads to another stage gives up if that takes too long, with a timer that the end of loading stops.
  static constexpr int MAX_TIME_OUT_ID = 2147473648;
  static constexpr double MAX_TIME_OUT_TIME = 90;  // seconds
  // The steps that it took, for the report of that. The next loading screen restarts.
  static std::string& LogStr();
  static std::string Report();  // these steps, and the state of the connections

  void Init(Ref<UIBase> Owner, Ref<engine::Node> canvas, OnDelegateCloseUI CloseUI) override;
  bool IsBaseUI() const override { return true; }
  void HideUI() override;
  void LoadResource() override;
  void ReloadDatas() override;
  void UpdateTipMsg();

protected:
  void OnUpdate(float DeltaTime) override;
  void OnDestory() override { LogStr().clear(); }

private:
  void OnUpdateSceneProcess(const MessageObject& Msg);
  void OnSceneLoadFinished(const MessageObject& Msg);
  void OnUpdateSceneResPreLoadProcess(const MessageObject& Msg);
  void UpdateLoadingBar(float progress);
  void CreateConstomAreanloading(EBattleMode battleMode, EMatchMode matchMode);

  Ref<engine::Slider> progressBar_;
  Ref<engine::Label> progressValue_, tipMsg_;
  float progress_ = 0, targetProgress_ = 0;
  bool isArena_ = false;          // it leads into a battle
  bool resPreLoadStart_ = false;  // the scene is loaded; the progress of the next part starts at 0
};
