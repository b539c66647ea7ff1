#pragma once

#include <cstdint>
#include <vector>

struct StdFunctionOpen;

// Shows the functions that a new rank unlocks (state/lobby/unlock/FunctionUnlockManager.h).
namespace FunctionUnlockManager {

void RegisterCommand();

// The functions that the next ranks unlock: only those of the nearest rank.
std::vector<const StdFunctionOpen*> GetFunctionPrompt(std::int32_t level);

void CheckUnlockComplete(bool isSkipAnimation);  // after the last rank: shows the new functions
void GuideUnlockComplete(bool isSkipAnimation);  // shows those that waited for the guide's end
void UnlockAnimationComplete();                  // all new functions have been shown

}  // namespace FunctionUnlockManager
