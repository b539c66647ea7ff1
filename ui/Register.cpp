/*
 * Fills the hooks of Services with functions of the UI, so that code which knows only Services can
 * reach toasts, dialogs, the waiting overlay and the screen stack. RegisterUI registers the texts
 * first and then assigns the hooks. Both dialog hooks pass through DataOf, which turns a
 * Services::Dialog into the DialogData that UIHelper takes.
 */
#include "ui/Register.h"

#include "core/Services.h"
#include "lobby/unlock/FunctionUnlockManager.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"
#include "ui/language/RegisterTexts.h"
#include "ui/waiting/WaitingUILogic.h"

class DepotMainUILogic;

namespace {

DialogData DataOf(const Services::Dialog& dialog) {
  return {.Desc = dialog.text,
          .OKStr = dialog.ok,
          .OKCallback = dialog.onOk,
          .CancelStr = dialog.cancel,
          .CancelCallback = dialog.onCancel,
          .Title = dialog.title};
}

}  // namespace

void RegisterUI() {
  RegisterTexts();
  Services& services = Services::Ins();
  services.Toast = [](const std::string& text) { UIHelper::ShowToast({text}); };
  services.PushDialog = [](const Services::Dialog& dialog) { UIHelper::PushDialog(DataOf(dialog)); };
  services.LoadingShowDialog = [](const Services::Dialog& dialog) { UIHelper::LoadingShowDialog(DataOf(dialog)); };
  services.IsLoading = UIHelper::IsLoading;
  services.FunctionUnlocked = FunctionUnlockManager::QueryFunctionUnlockState;
  services.LoadingClearDialog = UIHelper::LoadingClearDialog;
  services.LobbyMainVisible = [] { return UISubsystem::IsTop<DepotMainUILogic>(); };
  services.ShowWaitingOverlay = [](float delay) {
    // The delay is captured by value, because the callback may run after this hook has returned.
    // It can also receive null, and then no overlay is shown.
    UISubsystem::GetUIPlugin<WaitingUILogic>([delay](const Ref<WaitingUILogic>& ui) {
      if (ui) ui->DelayShow(delay);
    });
  };
  services.HideWaitingOverlay = [] {
    if (const Ref<WaitingUILogic> ui = UISubsystem::GetUI<WaitingUILogic>()) ui->HideUI();
  };
  services.SyncServerFunctionSwitchState = UISubsystem::SyncServerFunctionSwitchState;
  services.Back = UISubsystem::BackUIFrame;
}
