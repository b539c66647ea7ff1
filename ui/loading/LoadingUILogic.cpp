/*
 * Shows how far a scene change has come. The scene's messages set mTargetProgress, and OnUpdate
 * moves mProgress towards it and draws the result, so the bar glides between messages. Loading and
 * preloading share one bar: the end of the first sets bResPreLoadStart, and the next preload
 * message starts the count again from 0.
 */
#include "ui/loading/LoadingUILogic.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/event/EventSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "engine/engine.h"
#include "engine/ui/layout.h"

#include <algorithm>
#include <utility>

void LoadingUILogic::Init(Ref<UIBase> Owner, Ref<engine::Node> canvas, OnDelegateCloseUI CloseUI) {
  EventSubsystem::RegisterEventFunc(MsgType_Scene, MsgCmd_Scene_Progress,
                                    {this, &LoadingUILogic::OnUpdateSceneProcess});
  EventSubsystem::RegisterEventFunc(MsgType_Scene, MsgCmd_Scene_Finished, {this, &LoadingUILogic::OnSceneLoadFinished});
  EventSubsystem::RegisterEventFunc(MsgType_Scene, MsgCmd_Scene_Res_PreLoadProgress,
                                    {this, &LoadingUILogic::OnUpdateSceneResPreLoadProcess});
  UIBase::Init(std::move(Owner), engine::Module<engine::Layouts>().Make("LoadingFrame", std::move(canvas)),
               std::move(CloseUI));
  // Made at once, but hidden until ShowUI.
  ActiveRoot(false);
}

void LoadingUILogic::LoadResource() {
  if (bInitUI()) return;
  need("ProgressBar", mProgressBar);
  need("ProgressValue", mProgressValue);
  need("TitleLabel").text("ID_Resrouce_Loading_Prograss1");
  bInitUI(true);
}

void LoadingUILogic::ShowUI(const Param&) {
  LoadResource();
  ReloadDatas();
  ActiveRoot(true);
}
void LoadingUILogic::ReloadDatas() { UpdateLoadingBar(0); }

void LoadingUILogic::HideUI() {
  ActiveRoot(false);
  UIBase::HideUI();
}

// ---- progress

void LoadingUILogic::OnUpdateSceneProcess(const MessageObject& Msg) {
  // A message without a float leaves the target as it was.
  if (const auto progress = Msg.Rec<float>()) mTargetProgress = *progress;
}
void LoadingUILogic::OnSceneLoadFinished(const MessageObject&) {
  UpdateLoadingBar(1);
  bResPreLoadStart = true;
}
void LoadingUILogic::OnUpdateSceneResPreLoadProcess(const MessageObject& Msg) {
  // The exchange clears the flag, so later preload messages move the target without emptying the
  // bar again.
  if (std::exchange(bResPreLoadStart, false)) UpdateLoadingBar(mProgress = 0);
  OnUpdateSceneProcess(Msg);
}

void LoadingUILogic::OnUpdate(float DeltaTime) {
  // Covers a share of the remaining way: 0.1 s from 0.2 towards 0.8 has a factor of 0.5 and gives
  // 0.5. The cap at 1 keeps frames over 0.2 s from overshooting.
  mProgress += (mTargetProgress - mProgress) * std::min(DeltaTime * 5, 1.0f);
  UpdateLoadingBar(mProgress);
}

void LoadingUILogic::UpdateLoadingBar(float progress) {
  UpdateValue(mProgressBar, progress);
  UpdateLabel(mProgressValue, Format("{0:0.0}%", progress * 100));
}
