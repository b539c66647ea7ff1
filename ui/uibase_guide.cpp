/*
 * Runs the steps of the function guide on a screen as a chain of two methods. SetFunctionGuide
 * checks the id and then hands the step to FunctionGuideSubsystem, merely records it, or schedules
 * EnterGuide after a delay. EnterGuide shows the step and leads on by calling SetFunctionGuide
 * with nextGuideId, either from a timer or when the conversation closes. LastGuideStep remembers
 * the step for a later QuitGuide.
 */
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "lobby/GuideDatas.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/guide/GuideDialogData.h"
#include "lobby/guide/MaskData.h"
#include "resources/ResourceSubsystem.h"
#include "tables/rows_guide.h"
#include "ui/UIHelper.h"
#include "ui/uibase.h"

// A step of the function guide: the mask keeps touches away, after a delay the step is entered, and it shows a mask
// around its target or a conversation. The screens that take part aim the mask and bind the target.

namespace {
void OpenInput() { ResourceSubsystem::UpdateCanTriggerEvent(true); }
}  // namespace

MaskData UIBase::GuideMaskData(const StdFunctionGuideStep*) { return {}; }

void UIBase::SetFunctionGuide(int guideId, bool bSkipAdapter, bool bNeedGuideManageProcess) {
  if (guideId < 1 || !EnabelFunctionGuide() || FunctionGuideSubsystem::IsFunctionGuideFinish()) return;
  const StdFunctionGuideStep* step = FunctionGuideSubsystem::GetFunctionGuideStep(std::uint32_t(guideId));
  const bool locatable = FunctionGuideSubsystem::CanUseCompoentCheck(step);
  if (locatable && bNeedGuideManageProcess) {
    UIHelper::ShowMask({});
    if (auto* guide = GameManager::GetSubsystem<FunctionGuideSubsystem>()) guide->SetFunctionGuide(guideId);
    return;
  }
  // The earlier step is quit even if the new id has no row. LastGuideStep is null until a step was
  // recorded, so overrides of QuitGuide must accept null.
  QuitGuide(LastGuideStep);
  if (!step) return UIHelper::HidMask();
  if (bSkipAdapter) {
    LastGuideStep = step;
    return;
  }
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Fun_Guide, MsgCmd_Fun_Step_Update, step->id));
  UIHelper::ShowMask({});
  float factor = 1;
  // A begin_delay_time of 2 becomes 0.6 seconds for a locatable step without use_time_trigger, and
  // stays 2 for one that isn't locatable.
  if (locatable) factor = step->use_time_trigger ? FunctionGuideSubsystem::FpsFactor() : 0.3f;
  After(factor * step->begin_delay_time, [this, step] {
    EnterGuide(step, step->OpenMask);
    LastGuideStep = step;
  });
}

void UIBase::EnterGuide(const StdFunctionGuideStep* GStep, bool bShowMask) {
  if (!GStep) return;
  ResourceSubsystem::UpdateCanTriggerEvent(false);
  GuideDatas& progress = GuideDatas::Ins();
  progress.ServerSyncGuideStep = std::uint32_t(GStep->id);
  progress.CacehNextGuideStep = std::uint32_t(GStep->nextGuideId);
  if (FunctionGuideSubsystem::IsFunctionGuideFinish()) {
    UIHelper::HidMask();
    return OpenInput();
  }
  if (bShowMask) UIHelper::ShowMask(GuideMaskData(GStep), OpenInput);
  constexpr int kDialogue = 1;
  // autoNextStep wins over etype: a dialogue step that has it set opens no conversation here.
  if (GStep->autoNextStep) {
    OpenInput();
    After(FunctionGuideSubsystem::FpsFactor() * GStep->end_delay_time,
          [this, GStep] { SetFunctionGuide(GStep->nextGuideId, false, true); });
  } else if (GStep->etype == kDialogue) {
    const VoidFunctionCallback closed{*this, [this, GStep] {
                                        // SetFunctionGuide returns early for an id of 0 and would
                                        // not quit this step, so the end of the chain calls
                                        // QuitGuide directly.
                                        if (GStep->nextGuideId)
                                          SetFunctionGuide(GStep->nextGuideId, false, true);
                                        else
                                          QuitGuide(GStep);
                                      }};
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
