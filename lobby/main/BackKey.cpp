#include "core/stage/StageSubsystem.h"
#include "engine/ui/controls/drop_down.h"
#include "platform/SDKChannelManager.h"
#include "state/lobby/GuideDatas.h"
#include "ui/UISubsystem.h"
#include "widgets/dialogs/OkCancelDialog.h"
#include "widgets/people/PlayerOperateBox.h"

// The Back key closes an open menu, or else the innermost screen that has a function for it.

namespace {
template <class Menu> bool CloseMenu(const Ref<Menu>& menu) {
  if (menu) menu->Close();
  return bool(menu);
}
}  // namespace

void UISubsystem::BackUIFrame() {
  if (IsAnimationUI()) return;
  if (const Ref<OkCancelDialog> dialog = OkCancelDialog::InFront()) return dialog->OnCloseUI(nullptr);
  const StageType stage = StageSubsystem::CurStateType();
  // In the lobby, new players can't close the guide's lessons until they have finished them. In their battles the key
  // works as usual.
  const bool guided = (stage == StageType_Depot || stage == StageType_ReplaceDepot) && !GuideDatas::IsFinished();
  if (stage != StageType_Guide && !guided) return void(BackUI(true));
  const auto asked = RefCast<OkCancelDialog>(GetTopUI());  // the question that the key has opened
  asked ? asked->OnCloseUI(nullptr) : SDKChannelManager::Quit();
}

UISubsystem::E_BACK_UI_STATE UISubsystem::BackUI(bool NotUICloseIsQuit) {
  if (IsAnimationUI()) return E_BACK_UI_STATE::Animationing;
  if (CloseMenu(PlayerOperateBox::InFront()) || CloseMenu(engine::DropDown::InFront())) return E_BACK_UI_STATE::Succeed;
  Ref<UIBase> ui = GetTopUI();
  if (!ui) return E_BACK_UI_STATE::NotBackUI;
  while (ui->GetSubTopUI()) ui = ui->GetSubTopUI();
  while (ui && !ui->OnCloseUI) ui = ui->GetOwner();
  if (ui) {
    ui->OnCloseUI(nullptr);
    return E_BACK_UI_STATE::Succeed;
  }
  if (NotUICloseIsQuit) SDKChannelManager::Quit();
  return E_BACK_UI_STATE::NotBackUI;
}
