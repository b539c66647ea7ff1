#pragma once

#include "battle/arena/GameArenaManager.h"
#include "core/stage/StageSubsystem.h"
#include "widgets/UIHelper.h"

// Whether the current game has loaded its battle on a server.
inline bool InBattle() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  return StageSubsystem::CurStateType() == StageType_Arena && arena && arena->IsGameReady() && !UIHelper::IsLoading();
}
