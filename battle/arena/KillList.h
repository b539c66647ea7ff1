#pragma once

#include "battle/arena/GameArenaManager.h"

// Whether a battle tells who has destroyed whom. Races and the tower don't.
inline bool ListsKills() { return !GameArenaManager::IsPveRaceMode() && !GameArenaManager::IsPataBattleMode(); }
