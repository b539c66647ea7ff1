/*
 * Opens and closes the guide's screens for callers that know only UIHelper. The screens are asked
 * for by type, so their classes need only be declared here; each gets its data as a Param, and the
 * caller's callback runs once ShowUI has been called. A lobby conversation also switches event
 * triggering off when it is requested, and on again when the request for its screen is answered.
 */
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalConfig.h"
#include "resources/ResourceSubsystem.h"
#include "ui/UISubsystem.h"
#include "widgets/UIHelper.h"
#include "widgets/dialogs/GuideDialogData.h"
#include "widgets/dialogs/MaskData.h"

class CanvasGuideMainUILogic;
class GuideMainUILogic;
class GuideSkipExtUILogic;
class GuideSkipUILogic;
class MaskUILogic;

namespace {

void Show(const ScreenType& type, Param param, VoidFunctionCallback shown = {}) {
  UISubsystem::GetUIPlugin(type, [param = std::move(param), shown](const Ref<UIBase>& ui) {
    if (!ui) return;
    ui->ShowUI(param);
    // Runs after ShowUI, so whatever a caller unlocks in it stays locked until the screen has been
    // told to show.
    shown();
  });
}

void HideLoaded(const ScreenType& type) {
  if (const Ref<UIBase> ui = UISubsystem::GetUI(type)) ui->HideUI();
}

// Draws the conversation above the screen that is on top now.
void ShowLines(const GuideDialogParam& lines, const VoidFunctionCallback& shown) {
  if (StageSubsystem::IsGuideStage()) return Show(kScreenType<CanvasGuideMainUILogic>, lines, shown);
  const Ref<UIBase> top = UISubsystem::GetTopUI();
  // Read before the conversation's screen is requested, so it is the depth of the screen
  // underneath; 0 if there is none.
  const int depth = top ? top->GetUIPanelMaxDepth() : 0;
  UISubsystem::GetUIPlugin(kScreenType<GuideMainUILogic>, [=](const Ref<UIBase>& ui) {
    // Precedes the null test: ShowGuideDialog has switched events off, and without a screen they
    // would otherwise stay off.
    ResourceSubsystem::UpdateCanTriggerEvent(true);
    if (!ui) return;
    ui->ChangeUIPanelDepth(depth);
    ui->ShowUI(lines);
    shown();
  });
}

}  // namespace

void UIHelper::ShowMask(const MaskData& Data, VoidFunctionCallback ResLoadFinished) {
  Show(kScreenType<MaskUILogic>, Data, std::move(ResLoadFinished));
}
void UIHelper::HidMask() {
  UISubsystem::GetUIPlugin(kScreenType<MaskUILogic>, [](const Ref<UIBase>& ui) {
    if (ui) ui->HideUI();
  });
}

void UIHelper::ShowGuideSkip() {
  if (GlobalConfig::Ins().EnableSupportGuideSkip) Show(kScreenType<GuideSkipUILogic>, {});
}
void UIHelper::HidGuideSkip() { HideLoaded(kScreenType<GuideSkipUILogic>); }
void UIHelper::ShowGuideSkipExt(VoidFunctionCallback VFFunc) {
  // The callback itself is the Param; GuideSkipExtUILogic reads it back as a VoidFunctionCallback.
  Show(kScreenType<GuideSkipExtUILogic>, std::move(VFFunc));
}

void UIHelper::ShowGuideDialog(std::vector<GuideDialogData> Data, VoidFunctionCallback CloseCallback, float DelayTime,
                               VoidFunctionCallback ResLoadFinished) {
  constexpr float kAtOnce = 0.1f;
  // In the tutorial battle, "Skip" also works while the officer waits.
  if (!StageSubsystem::IsGuideStage()) ResourceSubsystem::UpdateCanTriggerEvent(false);
  const auto show = [lines = GuideDialogParam{std::move(Data), std::move(CloseCallback)}, ResLoadFinished] {
    ShowLines(lines, ResLoadFinished);
  };
  auto* timers = GameManager::GetSubsystem<TimerSubsystem>();
  // A delay of 0 or 0.1 s shows the lines directly, one of 0.5 s goes through the timer. Without a
  // timer subsystem they appear at once rather than not at all.
  if (DelayTime <= kAtOnce || !timers)
    show();
  else
    timers->RegisteTime(DelayTime, show);
}

void UIHelper::HideGuideDialog() {
  const bool canvas = StageSubsystem::IsGuideStage();
  const Ref<UIBase> ui =
      UISubsystem::GetUI(canvas ? kScreenType<CanvasGuideMainUILogic> : kScreenType<GuideMainUILogic>);
  if (!ui || !ui->IsVisible()) return;
  // Only the lobby's branch of ShowLines changes the depth. It is restored before HideUI, whose
  // callback may open the next conversation and set a new depth.
  if (!canvas) ui->RestoreUIPanelDepth();
  ui->HideUI();
}
