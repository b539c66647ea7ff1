/*
 * Chooses and opens dialogs for the rest of the game. ShowDialog puts its question into the dialog
 * at once, replacing the one there, whereas PushDialog lines it up in WaitingQuestions while
 * another is open or on its way. AskNext later sends the waiting ones through PushDialog again.
 * Where the caller allows it, a running loading screen takes the question instead.
 */
#include "base/Clock.h"
#include "core/stage/StageSubsystem.h"
#include "ui/UISubsystem.h"
#include "widgets/UIHelper.h"
#include "widgets/dialogs/WaitingQuestions.h"

class CDNDialogUILogic;
class CanvasDialogExUILogic;
class CanvasDialogUILogic;
class DialogCheckUILogic;
class DialogUILogic;

namespace {

const ScreenType& DialogFor(const DialogData& data, bool extended) {
  // A title decides first, even in the arena; the extended form matters only there.
  if (!data.Title.empty()) return kScreenType<CDNDialogUILogic>;
  if (StageSubsystem::CurStateType() != StageType_Arena) return kScreenType<DialogUILogic>;
  return extended ? kScreenType<CanvasDialogExUILogic> : kScreenType<CanvasDialogUILogic>;
}

// Whether the dialog shows a question that a new one would replace.
bool Asks(const ScreenType& type) {
  const Ref<UIBase> ui = UISubsystem::GetUI(type);
  if (!ui || UISubsystem::IsClosing(ui)) return false;
  return UISubsystem::IsExistUI(ui) ? ui == UISubsystem::GetTopUI() : ui->IsVisible();
}

}  // namespace

void UIHelper::ShowDialog(DialogData Data, bool _IsMathLoading, bool _IsDialogEx) {
  if (_IsMathLoading && IsLoading()) return LoadingShowDialog(std::move(Data));
  const ScreenType& type = DialogFor(Data, _IsDialogEx);
  UISubsystem::GetUIPlugin(type, [&type, data = std::move(Data)](const Ref<UIBase>& ui) {
    // A dialog that is just closing would take the new question with it, so that one is pushed again.
    if (UISubsystem::IsClosing(ui)) return UISubsystem::PushUIPlugin(type, {}, data);
    if (!ui) return;
    const Ref<UIBase> top = UISubsystem::GetTopUI();
    if (top && top != ui) ui->ChangeUIPanelDepth(top->GetUIPanelMaxDepth());  // above the lists of that screen, too
    // Read before ShowUI, so that the opening animation plays only when the dialog appears, not
    // when its text is replaced.
    const bool comes = !ui->IsVisible();
    ui->ShowUI(data);
    if (comes) ui->BeginShowAnimation();
  });
}

void UIHelper::HideDialog() {
  if (IsLoading()) return LoadingClearDialog();
  for (const ScreenType* type : {&kScreenType<DialogUILogic>, &kScreenType<CanvasDialogUILogic>})
    if (const Ref<UIBase> ui = UISubsystem::GetUI(*type); ui && ui->IsVisible()) UISubsystem::CloseUI(ui);
}

void UIHelper::PushDialog(DialogData Data, bool _IsMathLoading, Opened UICallback) {
  constexpr double kLongest = 3;  // seconds after which a dialog that hasn't opened is given up
  if (_IsMathLoading && IsLoading()) return LoadingShowDialog(std::move(Data));
  const ScreenType& type = Data.Title.empty() ? kScreenType<DialogUILogic> : kScreenType<CDNDialogUILogic>;
  auto& questions = WaitingQuestions::Ins();
  // Covers the time between a push and the dialog's opening. After a push at 100.0, a question at
  // 101.5 waits; at 103.2 the first is given up and no longer holds it back.
  const bool comes = questions.coming_ > 0 && Clock::Now() - questions.coming_ < kLongest;
  if (comes || Asks(type)) return questions.all.push_back({std::move(Data), std::move(UICallback)});
  questions.coming_ = Clock::Now();
  UISubsystem::PushUIPlugin(type, std::move(UICallback), std::move(Data));
}

void WaitingQuestions::AskNext() {
  // The list is emptied first because PushDialog may append to it during the loop. Of three
  // questions, the first is normally pushed and the other two line up again in their old order.
  for (Question& one : std::exchange(all, {})) UIHelper::PushDialog(std::move(one.data), true, std::move(one.opened));
}

void UIHelper::PushCheckDialog(DialogCheckParam param) {
  UISubsystem::PushUIPlugin<DialogCheckUILogic>(nullptr, std::move(param));
}
