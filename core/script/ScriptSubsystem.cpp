/*
 * Maps script names to ".lua" files in the "luaScripts" folder of the downloads. The existence
 * check and the loader both go through GetScriptFileFullPath, which gives an empty path when
 * SafeJoin yields none.
 */
#include "core/script/ScriptSubsystem.h"

#include "base/Files.h"
#include "core/Services.h"

#include <algorithm>

std::filesystem::path ScriptSubsystem::GetScriptFileFullPath(std::string_view name) {
  const std::filesystem::path folder = std::filesystem::path(Services::Ins().DownloadFolder()) / "luaScripts";
  return GameUtil::SafeJoin(folder, std::string(name) + ".lua").value_or(std::filesystem::path());
}

bool ScriptSubsystem::CheckScriptFileIsExist(std::string_view name) {
  return GameUtil::FileExsit(GetScriptFileFullPath(name));
}

std::optional<Bytes> ScriptSubsystem::LoadScriptFile(std::string fileName) {
  // Dots separate folders: "screens.mail" is read from "luaScripts/screens/mail.lua".
  std::ranges::replace(fileName, '.', '/');
  return GameUtil::GetByteFromFile(GetScriptFileFullPath(fileName));
}

void ScriptSubsystem::RequireScriptFile(std::string fileName) {
  constexpr std::string_view kEnding = ".lua";
  // Searches from the start after each removal, so an ending that a removal creates goes too.
  for (std::size_t at; (at = fileName.find(kEnding)) != fileName.npos;) fileName.erase(at, kEnding.size());
  DoString("require '" + fileName + "'");
}

void ScriptSubsystem::DoString(std::string_view) {}
