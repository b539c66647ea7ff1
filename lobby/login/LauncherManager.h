#pragma once

#include "base/Callback.h"

#include <string>

// The launcher service: the first that the game asks when it starts. Without one (`Services::LauncherHost`) it starts
// at once with what it has.
namespace LauncherManager {

// Asks it, several times if need be, and updates the downloaded resources when the answer names some.
void InitConnect(VoidFunctionCallback onSuccess, TFunctionCallback<const std::string&> onError);
void CloseHotUI();  // the update screen, which shows that

struct Answer {
  bool valid = false;       // it could be read
  std::string checkFile{};  // of the published resources, below the update servers; empty: none
  bool optional = false;    // players need not update before they go on
};
// One request. The update servers that the answer names are used from then on.
void Ask(Callback<void(const Answer&)> done, TFunctionCallback<const std::string&> failed);
const std::string& Notice();     // that the last answer had for the players
std::string NoticeUpgradeURL();  // empty without a service

}  // namespace LauncherManager
