/*
 * Picks the dialog class for a question and opens it through UISubsystem. While a loading screen
 * is up, callers that ask for it are diverted to LoadingShowDialog, which shows the question
 * outside that stack.
 */
#include "core/stage/StageSubsystem.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"

class CDNDialogUILogic;
class CanvasDialogExUILogic;
class CanvasDialogUILogic;
class DialogCheckUILogic;
class DialogUILogic;

namespace {

// A title outranks everything else, and the extended look counts only in the arena.
const ScreenType& DialogFor(const DialogData& data, bool extended) {
  if (!data.Title.empty()) return kScreenType<CDNDialogUILogic>;
  if (StageSubsystem::CurStateType() != StageType_Arena) return kScreenType<DialogUILogic>;
  return extended ? kScreenType<CanvasDialogExUILogic> : kScreenType<CanvasDialogUILogic>;
}

}  // namespace

void UIHelper::ShowDialog(DialogData Data, bool _IsMathLoading, bool _IsDialogEx) {
  if (_IsMathLoading && IsLoading()) return LoadingShowDialog(std::move(Data));
  // Chosen before Data moves into the callback.
  const ScreenType& type = DialogFor(Data, _IsDialogEx);
  UISubsystem::GetUIPlugin(type, [&type, data = std::move(Data)](const Ref<UIBase>& ui) {
    // One that is about to leave the stack would take the new question with it.
    if (UISubsystem::IsClosing(ui))
      UISubsystem::PushUIPlugin(type, {}, data);
    else if (ui)
      ui->ShowUI(data);
  });
}

void UIHelper::PushDialog(DialogData Data, bool _IsMathLoading, Opened UICallback) {
  if (_IsMathLoading && IsLoading()) return LoadingShowDialog(std::move(Data));
  // Read before the call, since Data may be moved from before the other arguments are evaluated.
  const bool titled = !Data.Title.empty();
  UISubsystem::PushUIPlugin(titled ? kScreenType<CDNDialogUILogic> : kScreenType<DialogUILogic>, std::move(UICallback),
                            std::move(Data));
}

void UIHelper::PushCheckDialog(DialogCheckParam param) {
  UISubsystem::PushUIPlugin<DialogCheckUILogic>(nullptr, std::move(param));
}
