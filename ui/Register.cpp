#include "ui/Register.h"

#include "core/Services.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"
#include "ui/count/SelectControlConfirmUILogic.h"
#include "ui/currency/TrailingUILogic.h"
#include "ui/dialogs/BigDiaLogUILogic.h"
#include "ui/dialogs/CanvasDialogUILogic.h"
#include "ui/dialogs/CustomDialogUILogic.h"
#include "ui/dialogs/DialogCheckUILogic.h"
#include "ui/dialogs/DialogInputUILogic.h"
#include "ui/dialogs/DialogUILogic.h"
#include "ui/dialogs/RuleDescribeUILogic.h"
#include "ui/dialogs/TimeDialogUILogic.h"
#include "ui/language/RegisterTexts.h"
#include "ui/obtain/ObtainItemUILogic.h"
#include "ui/rewards/BoxPreviewUILogic.h"
#include "ui/rewards/RewardDropUILogic.h"
#include "ui/tips/OtherTipUILogic.h"
#include "ui/tips/TipUILogic.h"
#include "ui/toast/ToastUILogic.h"
#include "ui/waiting/WaitingUILogic.h"

class DepotMainUILogic;

namespace {

constexpr ScreenRow kScreens[] = {
    Add<RuleDescribeUILogic>(), Add<SelectControlConfirmUILogic>(), Add<BoxPreviewUILogic>(), Add<RewardDropUILogic>(),
    Add<DialogUILogic>(),       Add<CDNDialogUILogic>(), Add<DialogCheckUILogic>(),  Add<TimeDialogUILogic>(),
    Add<CustomDialogUILogic>(), Add<BigDiaLogUILogic>(), Add<CanvasDialogUILogic>(), Add<CanvasDialogExUILogic>(),
    Add<WaitingUILogic>(),      Add<WaitingExUILogic>(), Add<DialogInputUILogic>(),  Add<ToastUILogic>(),
    Add<TrailingUILogic>(),     Add<TipUILogic>(),       Add<OtherTipUILogic>(),     Add<ObtainItemUILogic>(),
    Add<LiteObtainItemUILogic>(),
};

DialogData DataOf(const Services::Dialog& dialog) {
  return {.Desc = dialog.text,
          .OKStr = dialog.ok,
          .OKCallback = dialog.onOk,
          .CancelStr = dialog.cancel,
          .CancelCallback = dialog.onCancel,
          .Title = dialog.title};
}

}  // namespace

std::span<const ScreenRow> UiScreens() { return kScreens; }

void RegisterUI() {
  RegisterTexts();
  Services& services = Services::Ins();
  services.Toast = [](const std::string& text) { UIHelper::ShowToast({text}); };
  services.PushDialog = [](const Services::Dialog& dialog) { UIHelper::PushDialog(DataOf(dialog)); };
  services.LoadingShowDialog = [](const Services::Dialog& dialog) { UIHelper::LoadingShowDialog(DataOf(dialog)); };
  services.IsLoading = UIHelper::IsLoading;
  services.LoadingClearDialog = UIHelper::LoadingClearDialog;
  services.LobbyMainVisible = [] { return UISubsystem::IsTop<DepotMainUILogic>(); };
  services.ShowWaitingOverlay = [](float delay) {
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
