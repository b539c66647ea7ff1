#pragma once

#include "base/Callback.h"

#include <optional>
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
  std::string hash{};       // the same for a game hall that installs them itself
  bool optional = false;    // players can continue without the update
  struct Upgrade {          // a new version of the program
    std::string version{}, page{};
    bool force = false;
  };
  std::optional<Upgrade> upgrade{};
};
// One request. The values of its answer replace the old ones.
void Ask(Callback<void(const Answer&)> done, TFunctionCallback<const std::string&> failed);
const std::string& Notice();  // that the last answer had for the players
bool IsShowNotice();          // also for players who have read it

const std::string& DownloadLink();  // where friends read how they get the game; empty: nowhere

// Whether the service still accepts this version of the program, and what to tell the player if not.
bool CheckClientVersionIsCanLogin();
std::string DebugVersionInfo();

}  // namespace LauncherManager
