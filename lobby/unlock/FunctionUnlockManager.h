#pragma once

#include <cstdint>

// Which functions of the game (FunctionType) a military rank opens. Those without a row in StdFunctionOpen always are.
namespace FunctionUnlockManager {

bool FunctionSatisfyUnlockLevel(std::int32_t function, std::uint32_t roleLevel);
bool QueryFunctionUnlockState(std::int32_t function);  // for the player

}  // namespace FunctionUnlockManager
