#pragma once

#include "base/Callback.h"

#include <cstdint>
#include <string>

enum class CDNUpdateCheckerResult : std::int32_t {
  None,            // all is up to date
  NeedUpdate,      // the game has to restart, see CDNResourceUpdater
  SerializeError,  // the launcher service gave no proper answer,
  NotFoundConfig,  // or one that names no resources
  Error,           // a server can't be reached
};

// Asks whether resources were published since the game started; downloads nothing.
namespace CDNUpdateChecker {

// One check at a time: who asks while one runs gets its answer, too, but only once.
void StartCheck(Callback<void(CDNUpdateCheckerResult, const std::string& url)> onResult);

}  // namespace CDNUpdateChecker

namespace CDNResourceUpdater {

void Start();  // tells the player, and returns to the login, where the update begins

}  // namespace CDNResourceUpdater
