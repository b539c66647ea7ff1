#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "tables/enums.h"

#include <cstdint>
#include <map>
#include <vector>

struct StdFunctionOpen;

// Which functions of the game (FunctionType) a military rank opens. Those without a row in StdFunctionOpen always are.
//
// Features of a new rank stay locked until the player has seen the rank (lobby/ranks) and how its features are
// unlocked: one after the other their buttons fly to their places (FunctionUnlockUILogic.h). Players who log in again
// meanwhile find them unlocked.
struct FunctionUnlocks : LoginDatas<FunctionUnlocks> {
  std::map<std::int32_t, bool> FunctionUnlockStateList;                                   // of those that a rank opens
  std::map<std::int32_t, bool> FunctionRedPointStateList;                                 // requested so far
  std::vector<const StdFunctionOpen*> PreUnlockFunctionList, GuidePreUnlockFunctionList;  // the second after the guide
  VoidFunctionCallback UnlockCompleteHandler;  // everything that a rank unlocks has been shown
};

namespace FunctionUnlockManager {

void Init(std::int32_t level);  // the player's; when they have logged in
void Clear();

bool FunctionSatisfyUnlockLevel(std::int32_t function, std::uint32_t roleLevel);
bool QueryFunctionUnlockState(std::int32_t function);  // for the player
void SetFunctionUnlockState(std::int32_t function, bool state);

// A red dot marks a new function until it is first opened.
bool QueryRedPointState(FunctionType function);
void OpenFunction(FunctionType function);
void MarkNew(std::int32_t function);

// After a promotion, for each rank in turn. lobby/unlock/NewFunctions.h shows what it unlocks.
void StartCheckUnlock(std::int32_t level, bool guideIsComplete);

bool CelebratesRanks();  // until all new ranks have been shown, and what they unlock

}  // namespace FunctionUnlockManager
