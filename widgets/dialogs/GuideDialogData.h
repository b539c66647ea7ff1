#pragma once

#include "base/Callback.h"

#include <string>
#include <vector>

struct StdGuideDialogue;
struct StdGuideDialogueExpand;

// One line of a conversation that guides the player.
struct GuideDialogData {
  const StdGuideDialogueExpand* SGDE;
  std::string Desc_L() const;  // localised, with the player's name
};

// What the screens that play a conversation are shown with.
struct GuideDialogParam {
  std::vector<GuideDialogData> Lines;
  VoidFunctionCallback CloseCallback;  // the player has read the last one
};

namespace GuideDialogDataHelper {
std::vector<GuideDialogData> GetGuideDialogData(int dialogueId);
std::vector<GuideDialogData> GetGuideDialogData(const StdGuideDialogue* row);  // empty without one
}  // namespace GuideDialogDataHelper
