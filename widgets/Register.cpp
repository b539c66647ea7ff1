/*
 * Fills the function slots through which other layers reach the screens without naming a UI class.
 * Services takes the slots for toasts, dialogs, loading, the waiting overlay and navigation, and
 * ObtainEvents the two for obtained items. Some slots take a function as it is, while others need
 * a lambda that converts the arguments first.
 */
#include "widgets/Register.h"

#include "core/Services.h"
#include "resources/looks/Ink.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "ui/UISubsystem.h"
#include "ui/language/RegisterTexts.h"
#include "ui/waiting/WaitingUILogic.h"
#include "widgets/UIHelper.h"
#include "widgets/dialogs/DialogUILogic.h"
#include "widgets/dialogs/WaitingQuestions.h"
#include "widgets/obtain/ObtainQueue.h"

class DepotMainUILogic;

namespace {

DialogData DataOf(const Services::Dialog& dialog) {
  // Designated initializers must follow the order in which DialogData declares its fields, so a
  // field moved there has to move here too.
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
  services.Warn = [](const std::string& text) { UIHelper::ShowToast({text, UICommonUtil::Ink("bad")}); };
  services.ShowRefusal = UIHelper::ShowSvrReceiveErrorMsg;
  services.PushDialog = [](const Services::Dialog& dialog) { UIHelper::PushDialog(DataOf(dialog)); };
  services.LoadingShowDialog = [](const Services::Dialog& dialog) { UIHelper::LoadingShowDialog(DataOf(dialog)); };
  services.Explain = [](const std::string& title, const std::string& text) { UIHelper::ShowRuleDes({title, text}); };
  services.IsLoading = UIHelper::IsLoading;
  services.UpdateLoading = UIHelper::UpdateUIHelper;
  services.FunctionUnlocked = FunctionUnlockManager::QueryFunctionUnlockState;
  services.LoadingClearDialog = UIHelper::LoadingClearDialog;
  // A dialog above a loading screen disappears with its scene, and so do the questions that waited for an answer.
  services.ScreensCleared = [] {
    DialogUILogic::SetDialogVisible(DialogUILogic::kHidden);
    WaitingQuestions::Ins().Forget();
  };
  services.LobbyMainVisible = [] { return UISubsystem::IsTop<DepotMainUILogic>(); };
  services.ShowWaitingOverlay = [](float delay) {
    // The overlay may have to be created first, so the delay is captured by value for a callback
    // that can run after this function has returned.
    UISubsystem::GetUIPlugin<WaitingUILogic>([delay](const Ref<WaitingUILogic>& ui) {
      if (ui) ui->DelayShow(delay);
    });
  };
  services.HideWaitingOverlay = [] {
    // If there is no overlay, nothing has to be hidden, and none is requested just for that.
    if (const Ref<WaitingUILogic> ui = UISubsystem::GetUI<WaitingUILogic>()) ui->HideUI();
  };
  services.SyncServerFunctionSwitchState = UISubsystem::SyncServerFunctionSwitchState;
  services.RefreshScreens = UISubsystem::Reflesh;
  services.Back = UISubsystem::BackUIFrame;
  ObtainEvents& obtained = ObtainEvents::Ins();
  obtained.show = [](std::shared_ptr<ObtainItemData> items) {
    // An empty list opens no screen. The pointer itself must not be null.
    if (!items->ItemList.empty()) UIHelper::ShowObtainItem(std::move(items));
  };
  obtained.showBatch = ShowObtainItemUILogic;
}
