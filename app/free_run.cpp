#include "app/free_run.h"

#include "core/stage/StageSubsystem.h"
#include "platform/updates/CDNManager.h"
#include "state/lobby/GuideDatas.h"

void FirstStep::ReplaceLogin() {
  if (!Ins().take) return;
  StageSubsystem::LoginStage().SetStageEvent({.EnterStageEvent = [](StageType) {
    GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;  // the guide for new players needs the lobby
    CDNManager::Ins().Init([] { Ins().take(); }, {}, true);
    CDNManager::Ins().SceneLoadFinished();  // there is no login scene
  }});
  StageSubsystem::DepotStage().SetStageEvent(
      {.EnterStageEvent = [](StageType) { engine::Engine::Current().quit = true; }});
}
