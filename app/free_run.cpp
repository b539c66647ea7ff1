#include "app/free_run.h"

#include "core/app/GameManager.h"
#include "core/stage/StageSubsystem.h"
#include "ui/language/StringMessageLoc.h"

void LoginLeadsToFreeRun() {
  StageSubsystem::LoginStage().SetStageEvent({.EnterStageEvent = [](StageType) {
    GameManager::InitProtoDataManager([] { StringMessageLoc::InitLoc([] { FirstStep::Ins().take(); }); });
  }});
  StageSubsystem::DepotStage().SetStageEvent(
      {.EnterStageEvent = [](StageType) { engine::Engine::Current().quit = true; }});
}
