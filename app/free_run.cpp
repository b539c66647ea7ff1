#include "app/free_run.h"

#include "battle/stage/RunMapStageEvent.h"
#include "core/app/GameManager.h"
#include "core/stage/StageSubsystem.h"
#include "engine/log.h"

void LoginLeadsToFreeRun() {
  StageSubsystem::LoginStage().SetStageEvent({.EnterStageEvent = [](StageType) {
    GameManager::InitProtoDataManager([] {
      const std::string& map = StartMap::Ins().name;
      if (!RunMapStageEvent::Enter(map)) engine::LogError("There is no map {0}", map);
    });
  }});
  StageSubsystem::DepotStage().SetStageEvent({.EnterStageEvent = [](StageType) { engine::Engine::Current().quit = true; }});
}
