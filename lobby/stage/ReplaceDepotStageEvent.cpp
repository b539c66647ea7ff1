/*
 * Switches halls by way of a temporary scene. Entering the stage loads that scene, and its result,
 * good or bad, leads to ReplaceDepotFinished, which enters the lobby again; the lobby's stage then
 * loads the hall.
 */
#include "lobby/stage/ReplaceDepotStageEvent.h"

#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "lobby/stage/DepotStageEvent.h"
#include "scene/SceneSubsystem.h"
#include "tables/hall_themes.h"
#include "widgets/UIHelper.h"

void ReplaceDepotStageEvent::RegisteReplaceStageEvent() {
  ReplaceDepotStageEvent* self = &engine::Module<ReplaceDepotStageEvent>();
  StageSubsystem::ReplaceDepotStage().SetStageEvent(
      {.EnterStageEvent = {self, &ReplaceDepotStageEvent::OnEnterReplaceStage},
       .LeaveStageEvent = {self, &ReplaceDepotStageEvent::OnLeaveReplaceStage}});
}

void ReplaceDepotStageEvent::OnEnterReplaceStage(StageType) {
  // Both handlers have to be in place before the switch below, which triggers their messages.
  RegisteStageEvent(MsgType_Scene, MsgCmd_Scene_Finished, [](const MessageObject&) { ReplaceDepotFinished(true); });
  RegisteStageEvent(MsgType_Scene, MsgCmd_Scene_Failded, [](const MessageObject&) { ReplaceDepotFinished(false); });
  SceneSubsystem::AsyncSwitchScene(SceneSubsystem::DepotReplaceTempSceneName, [] { UIHelper::ShowLoadingUI(); }, true);
}

void ReplaceDepotStageEvent::OnLeaveReplaceStage(StageType) { UnRegisteStageEvents(); }

void ReplaceDepotStageEvent::ReplaceDepotFinished(bool bNewDepot) {
  // If even the temporary scene fails, the lobby is entered with the first theme instead of the
  // chosen one.
  if (!bNewDepot) SceneSubsystem::SetDeportThemeID(kFirstHallTheme);
  DepotStageEvent::State::Ins().IsReplaceDepot = true;
  // Deferred, because this runs inside a message handler that leaving the stage unregisters. The
  // stage is checked again when the callback runs, since it may have changed by then.
  if (auto* timers = GameManager::GetSubsystem<TimerSubsystem>())
    timers->RegisteFrame([] {
      if (StageSubsystem::CurStateType() == StageType_ReplaceDepot)
        StageSubsystem::EnterDepotStage();  // not in a battle
    });
}
