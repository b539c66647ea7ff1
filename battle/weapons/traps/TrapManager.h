#pragma once

#include "engine/math/types.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

// All traps that the server has placed on the map. A row of StdTrap defines the kind: a bullet (mines, crates, boxes),
// or a lasting effect around a place (TrapKinds.cpp).
namespace TrapManager {

void CreateRemoteMine(PROTO_ARENA_LOGIC::TTrap Mine);
void DestoryRemoteMine(std::uint32_t MineID);
void DestoryRemoteMines();                // after a reconnection: the server sends them again
void ClearRemoteMines();                  // the battle's end
void UpdateMineManager(float DeltaTime);  // each frame

}  // namespace TrapManager
