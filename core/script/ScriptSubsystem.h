#pragma once

#include "base/Bytes.h"
#include "core/app/ISubsystem.h"

#include <filesystem>
#include <optional>
#include <string>

// Finds the script files among the downloads. There is no script runtime: whatever is asked to run has no effect.
class ScriptSubsystem final : public ISubsystem {
public:
  static std::filesystem::path GetScriptFileFullPath(std::string_view name);
  static bool CheckScriptFileIsExist(std::string_view name);
  static void RequireScriptFile(std::string fileName);
  static void DoString(std::string_view code);

  // ---- Nothing in the game calls what follows.
  static std::optional<Bytes> LoadScriptFile(std::string fileName);  // a module's name: "screens.mail"
};
