#pragma once

#include "widgets/jumps/QuickUIData.h"

#include <string>

// Leads the player to a feature by a number, or tells them why it can't:
//
//   UICommon::ShowQuickUI({QUI_Sign});
//
// Where a jump goes stands in StdQuickJump, what it needs in StdFunctionOpen, what it does besides in
// widgets/jumps/QuickJump.h.
namespace UICommon {

void ShowQuickUI(const QuickUIData& data);

// These answer, and tell the player when it is no. Functions are FunctionTypes.
bool FunctionUnlockPrompt(std::int32_t functionId);  // their rank opens it
bool IsActivityOpen(std::int32_t quickId);           // it runs, or is no activity
bool EnterFightAndJudgIsMatchTeam();                 // they are in a team, which must be left before

// Tells which rank opens a function, by the name that the caller has for it.
std::string LevelLimitText(std::int32_t functionType, const std::string& unlockTitle);
void ShowLevelLimitToast(std::int32_t functionType, const std::string& unlockTitle = "");

}  // namespace UICommon
