/*
 * Handles Back: BackUIFrame decides from the stage and the guide whether a screen may close or the
 * platform's quit is called, and BackUI walks the tree of screens to find the one to close.
 */
#include "core/stage/StageSubsystem.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "platform/SDKChannelManager.h"
#include "ui/UISubsystem.h"

// The Back key closes what is in front: the innermost screen that says how.

void UISubsystem::BackUIFrame() {
  if (IsAnimationUI()) return;
  const StageType stage = StageSubsystem::CurStateType();
  const bool closes =
      stage == StageType_Login || (stage != StageType_Guide && FunctionGuideSubsystem::IsFunctionGuideFinish());
  if (closes)
    BackUI(true);
  else
    SDKChannelManager::Quit();
}

UISubsystem::E_BACK_UI_STATE UISubsystem::BackUI(bool NotUICloseIsQuit) {
  if (IsAnimationUI()) return E_BACK_UI_STATE::Animationing;
  Ref<UIBase> ui = GetTopUI();
  if (!ui) return E_BACK_UI_STATE::NotBackUI;
  while (ui->GetSubTopUI()) ui = ui->GetSubTopUI();
  while (ui && !ui->OnCloseUI) ui = ui->GetOwner();
  // Null if neither the innermost screen nor one of its owners has OnCloseUI.
  if (ui) {
    ui->OnCloseUI(nullptr);
    return E_BACK_UI_STATE::Succeed;
  }
  if (NotUICloseIsQuit) SDKChannelManager::Quit();
  return E_BACK_UI_STATE::NotBackUI;
}
