#pragma once

#include <cstdint>
#include <string>

// Why something isn't possible. Functions are FunctionTypes.
namespace UICommon {

bool FunctionUnlockPrompt(std::int32_t functionId);  // whether the player's rank opens it; tells them if it doesn't

// Which rank unlocks a function, by the name that the caller uses for it.
std::string LevelLimitText(std::int32_t functionType, const std::string& unlockTitle);
void ShowLevelLimitToast(std::int32_t functionType, const std::string& unlockTitle = "");

std::string TextOfRefusal(std::uint32_t code);  // of a server

}  // namespace UICommon
