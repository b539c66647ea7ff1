/*
 * Runs a lesson as a chain. SetFunctionGuide prepares a step and schedules EnterGuide, which shows
 * it; steps that continue by themselves and conversations then call SetFunctionGuide with the next
 * id. A step that wants a tap isn't continued here but through the mask, which calls
 * FunctionGuideSubsystem::Follow. LastGuideStep keeps the step that QuitGuide has to end before
 * another begins.
 */
#include "core/event/EventSubsystem.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/unlock/NewFunctions.h"
#include "resources/ResourceSubsystem.h"
#include "state/lobby/GuideDatas.h"
#include "tables/rows_guide.h"
#include "ui/uibase.h"
#include "widgets/UIHelper.h"
#include "widgets/dialogs/GuideDialogData.h"
#include "widgets/dialogs/MaskData.h"

// A step of the function guide: a mask blocks all touches. After a delay the step begins, with a mask around its target
// or a conversation.

namespace {
void OpenInput() { ResourceSubsystem::UpdateCanTriggerEvent(true); }
}  // namespace

MaskData UIBase::GuideMaskData(const StdFunctionGuideStep* GStep) {
  constexpr int kHardlySeen = 10;
  // A step with a mask_Alpha of 0 still gets a mask, with an alpha of 10 out of 255.
  return {GStep, FunctionGuideSubsystem::TargetOf(*GStep), GStep->mask_Alpha > 0 ? GStep->mask_Alpha : kHardlySeen,
          GStep->particle_effect_res};
}

void UIBase::SetFunctionGuide(int guideId, bool bSkipAdapter, bool bNeedGuideManageProcess) {
  // Ids below 1 are turned away before the cast, which would make 4294967295 of -1.
  if (guideId < 1 || !EnabelFunctionGuide() || GuideDatas::IsFinished()) return;
  const StdFunctionGuideStep* step = FunctionGuideSubsystem::GetFunctionGuideStep(std::uint32_t(guideId));
  const bool locatable = FunctionGuideSubsystem::CanUseCompoentCheck(step);
  if (locatable && bNeedGuideManageProcess) {
    UIHelper::ShowMask({});
    return FunctionGuideSubsystem::SetFunctionGuide(guideId);
  }
  QuitGuide(LastGuideStep);
  if (!step) return UIHelper::HidMask();
  // Only notes the step as the current one: no mask, no message and no EnterGuide.
  if (bSkipAdapter) {
    LastGuideStep = step;
    return;
  }
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Fun_Guide, MsgCmd_Fun_Step_Update, step->id));
  UIHelper::ShowMask({});
  float factor = 1;
  // With a begin_delay_time of 2, a step whose target can't be found waits 2 s, one with a
  // findable target 0.6 s, and one with use_time_trigger 2 s times FpsFactor.
  if (locatable) factor = step->use_time_trigger ? FunctionGuideSubsystem::FpsFactor() : 0.3f;
  After(factor * step->begin_delay_time, [this, step] {
    if (GuideDatas::IsFinished()) return;  // the player has left it meanwhile
    EnterGuide(step, step->OpenMask);
    LastGuideStep = step;
  });
}

void UIBase::EnterGuide(const StdFunctionGuideStep* GStep, bool bShowMask) {
  if (!GStep) return;
  ResourceSubsystem::UpdateCanTriggerEvent(false);
  GuideDatas::Ins().ServerSyncGuideStep = std::uint32_t(GStep->id);
  // Asked again after the step has been stored, so the answer can take it into account. Input was
  // switched off above and has to be opened before returning.
  if (GuideDatas::IsFinished()) {
    UIHelper::HidMask();
    UIHelper::HidGuideSkip();
    OpenInput();
    return FunctionUnlockManager::GuideUnlockComplete(false);
  }
  // Input opens only once the mask has been shown, so no tap reaches the uncovered screen before
  // that.
  if (bShowMask) UIHelper::ShowMask(GuideMaskData(GStep), OpenInput);
  constexpr int kDialogue = 1;
  // Tested before etype, so a step with autoNextStep doesn't open a conversation, even if its
  // etype is kDialogue.
  if (GStep->autoNextStep) {
    OpenInput();
    After(FunctionGuideSubsystem::FpsFactor() * GStep->end_delay_time,
          [this, GStep] { SetFunctionGuide(FunctionGuideSubsystem::NextStep(*GStep), false, true); });
  } else if (GStep->etype == kDialogue) {
    const VoidFunctionCallback closed{*this, [this, GStep] {
                                        // 0 means that no step follows, and the guide is left.
                                        if (const int next = FunctionGuideSubsystem::NextStep(*GStep))
                                          SetFunctionGuide(next, false, true);
                                        else
                                          QuitGuide(GStep);
                                      }};
    // The mask goes only when the conversation is up, so the screen below isn't open to taps in
    // between.
    UIHelper::ShowGuideDialog(GuideDialogDataHelper::GetGuideDialogData(GStep->dialogue_id), closed, 0, [] {
      UIHelper::HidMask();
      OpenInput();
    });
  }
  if (FunctionGuideSubsystem::IsShowSkip(std::uint32_t(GStep->id)))
    UIHelper::ShowGuideSkip();
  else
    UIHelper::HidGuideSkip();
}
