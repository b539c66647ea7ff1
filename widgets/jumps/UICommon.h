#pragma once

#include "widgets/jumps/QuickUIData.h"

#include <string>

// Opens a feature by its number, or tells the player why that isn't possible:
//
//   UICommon::ShowQuickUI({QUI_Sign});
//
// StdQuickJump has the destination, StdFunctionOpen the rank that unlocks it, widgets/jumps/QuickJump.h special
// actions.
namespace UICommon {

void ShowQuickUI(const QuickUIData& data);
bool IsUnlocked(std::int32_t quickId);  // by the player's rank

// These return whether it is possible, and show the reason if it isn't.
bool IsActivityOpen(std::int32_t quickId);  // it runs, or is no activity
bool EnterFightAndJudgIsMatchTeam();        // they are in a team, which must be left before

}  // namespace UICommon
