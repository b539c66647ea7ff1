#include "app/free_run.h"

#include "core/app/GameManager.h"
#include "core/stage/StageSubsystem.h"
#include "lobby/GuideDatas.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "ui/language/StringMessageLoc.h"

void LoginLeadsToFreeRun() {
  StageSubsystem::LoginStage().SetStageEvent({.EnterStageEvent = [](StageType) {
    GuideDatas::Ins().ServerSyncGuideStep = FunctionGuideSubsystem::kEnd;  // new players are guided by the lobby
    GameManager::InitProtoDataManager([] { StringMessageLoc::InitLoc([] { FirstStep::Ins().take(); }); });
  }});
  StageSubsystem::DepotStage().SetStageEvent(
      {.EnterStageEvent = [](StageType) { engine::Engine::Current().quit = true; }});
}
