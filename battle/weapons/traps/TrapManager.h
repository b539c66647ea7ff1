#pragma once

#include "engine/math/types.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

// All that the server has laid on the map. A row of StdTrap tells what it is: a bullet (mines, crates, boxes), or
// something that lasts around a place (TrapKinds.cpp).
namespace TrapManager {

void CreateRemoteMine(const PROTO_ARENA_LOGIC::TTrap& Mine);
void DestoryRemoteMine(std::uint32_t MineID);
void DestoryRemoteMines();                // the battle is joined again: the server tells them again
void ClearRemoteMines();                  // the battle's end
void UpdateMineManager(float DeltaTime);  // each frame

}  // namespace TrapManager
