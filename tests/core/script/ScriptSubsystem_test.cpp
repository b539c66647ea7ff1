/*
 * Script modules are looked up as .lua files in the luaScripts folder of the downloads, by a path
 * with slashes or a name with dots.
 */
#include "core/script/ScriptSubsystem.h"

#include "base/Files.h"
#include "core/Services.h"
#include "engine/engine.h"
#include "engine/platform.h"

#include <gtest/gtest.h>

TEST(ScriptSubsystem, FindsModulesAmongTheDownloads) {
  engine::Engine engine;
  const std::filesystem::path folder = engine::Module<engine::Folders>().Persistent();
  Services::Ins().DownloadFolder = [&] { return folder.string(); };
  std::filesystem::create_directories(folder / "luaScripts/screens");
  GameUtil::SaveStringToFile(folder / "luaScripts/screens/mail.lua", "x");
  GameUtil::SaveStringToFile(folder / "secret.lua", "x");
  EXPECT_TRUE(ScriptSubsystem::CheckScriptFileIsExist("screens/mail"));
  EXPECT_TRUE(ScriptSubsystem::LoadScriptFile("screens.mail"));
  EXPECT_FALSE(ScriptSubsystem::LoadScriptFile("screens.shop"));
  // secret.lua does exist one folder up, so false means that a name can't lead out of luaScripts.
  EXPECT_FALSE(ScriptSubsystem::CheckScriptFileIsExist("../secret"));
}
