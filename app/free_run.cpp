#include "app/free_run.h"

#include "core/app/GameManager.h"
#include "core/stage/StageSubsystem.h"

void LoginLeadsToFreeRun() {
  StageSubsystem::LoginStage().SetStageEvent(
      {.EnterStageEvent = [](StageType) { GameManager::InitProtoDataManager([] { FirstStep::Ins().take(); }); }});
  StageSubsystem::DepotStage().SetStageEvent(
      {.EnterStageEvent = [](StageType) { engine::Engine::Current().quit = true; }});
}
