/*
 * Drives the stage stack: the static Enter functions pick a stage object and switch to it or push
 * it, which runs the leave events of the stages already there and then the create and enter events
 * of the new one. The stage objects and the current type sit in a store for the whole run, so they
 * can be read without the subsystem, while the stack and the last type belong to the subsystem.
 */
#include "core/stage/StageSubsystem.h"

#include "base/Guard.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/state/RunDatas.h"

namespace {

struct Stages : RunDatas<Stages> {
  LoginStage login;
  IStage depot{StageType_Depot}, arena{StageType_Arena}, guide{StageType_Guide}, runMap{StageType_RunMap},
      replaceDepot{StageType_ReplaceDepot};
  StageType current = StageType_None;
};

void Push(IStage& stage) {
  if (auto* stages = GameManager::GetSubsystem<StageSubsystem>()) stages->PushStage(stage);
}
// Without the check, SwitchStage would take the active stage off the stack and then create and
// enter it a second time.
void SwitchUnlessActive(IStage& stage) {
  auto* stages = GameManager::GetSubsystem<StageSubsystem>();
  if (stages && stages->GetActivedStage() != &stage) stages->SwitchStage(stage);
}

}  // namespace

::LoginStage& StageSubsystem::LoginStage() { return Stages::Ins().login; }
IStage& StageSubsystem::DepotStage() { return Stages::Ins().depot; }
IStage& StageSubsystem::ArenaStage() { return Stages::Ins().arena; }
IStage& StageSubsystem::GuideStage() { return Stages::Ins().guide; }
IStage& StageSubsystem::RunMapStage() { return Stages::Ins().runMap; }
IStage& StageSubsystem::ReplaceDepotStage() { return Stages::Ins().replaceDepot; }
// Still names the old stage while leave events run, even though a switch has already taken that
// stage off the stack.
StageType StageSubsystem::CurStateType() { return Stages::Ins().current; }

void StageSubsystem::EnterLoginStage(bool IsFromBattleGuideFinished) {
  Services::Ins().LoadingClearDialog();
  auto* stages = GameManager::GetSubsystem<StageSubsystem>();
  if (!stages || stages->GetActivedStage() == &LoginStage()) return;
  // Set before the switch, because the create and enter events run inside it.
  LoginStage().IsFromBattleGuideFinished = IsFromBattleGuideFinished;
  stages->SwitchStage(LoginStage());
}
void StageSubsystem::EnterDepotStage() { SwitchUnlessActive(DepotStage()); }
void StageSubsystem::EnterArenaStage() { Push(ArenaStage()); }
void StageSubsystem::EnterGuideStage() { Push(GuideStage()); }
void StageSubsystem::EnterRunMapStage() { Push(RunMapStage()); }
void StageSubsystem::EnterReplaceDepotStage() { Push(ReplaceDepotStage()); }

void StageSubsystem::ProcessGuideMessage(std::uint32_t Command, Param Obj) {
  if (IsGuideStage()) EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Arean_Guide, Command, std::move(Obj)));
}

// Exceptions in a stage's events must not leave the stack half changed.
void StageSubsystem::Leave(IStage& stage, StageType next, bool destroy) {
  // Stages are left from the top down, so the lowest one left decides the final value: with Arena
  // over Depot, it ends as Depot.
  lastType_ = stage.GetStageType();
  if (destroy) Guard("DestoryStageEvent", [&] { stage.Events().DestoryStageEvent(next); });
  Guard("LeaveStageEvent", [&] { stage.Events().LeaveStageEvent(next); });
}

void StageSubsystem::Enter(IStage& stage) {
  // Changed before the events run, so that handlers asking for the current stage get the new one.
  Stages::Ins().current = stage.GetStageType();
  stages_.push_back(&stage);
  // A copy, because a create event that itself changes the stage would overwrite lastType_ before
  // the enter event gets it.
  const StageType last = lastType_;
  Guard("CreateStageEvent", [&] { stage.Events().CreateStageEvent(last); });
  Guard("EnterStageEvent", [&] { stage.Events().EnterStageEvent(last); });
  GameManager::UpdateGameTargetFps(CurStateType());
}

void StageSubsystem::SwitchStage(IStage& Stage) {
  while (!stages_.empty()) {
    IStage& top = *stages_.back();
    stages_.pop_back();
    if (&top != &Stage) Leave(top, Stage.GetStageType(), true);
  }
  Enter(Stage);
}

void StageSubsystem::PushStage(IStage& Stage) {
  // A copy, because an event that changes the stage would alter stages_ and invalidate the
  // iterators of this loop.
  const std::vector<IStage*> below = stages_;
  for (auto stage = below.rbegin(); stage != below.rend(); ++stage) Leave(**stage, Stage.GetStageType(), false);
  Enter(Stage);
}

void StageSubsystem::Update() {
  if (IStage* stage = GetActivedStage()) stage->Events().StageUpdateEvent();
}
void StageSubsystem::LateUpdate() {
  if (IStage* stage = GetActivedStage()) stage->Events().StageLateUpdateEvent();
}
void StageSubsystem::OnApplicationPause(bool pause) {
  if (IStage* stage = GetActivedStage()) stage->Events().StageApplicationPauseEvent(pause);
}
void StageSubsystem::OnApplicationFocus(bool focus) {
  if (IStage* stage = GetActivedStage()) stage->Events().StageApplicationFocusEvent(focus);
}
