/*
 * Checks that settings survive from one run of the engine to the next, and where the folders
 * around them are placed. Every Run builds a new engine over the same scratch home, so a later Run
 * reads what an earlier one left on disk. Between runs the tests read or write the settings file
 * directly. The Folders tests work without an engine.
 */
#include "engine/prefs.h"

#include "base/Files.h"
#include "engine/engine.h"
#include "engine/platform.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using engine::Prefs;
namespace fs = std::filesystem;

struct PrefsTest : testing::Test {
  // Another run of the program with the same folders.
  template <class F> void Run(F&& use) {
    // The engine is local, so it is torn down before Run returns, and the file can be inspected
    // afterwards. The folders are redirected before Prefs is requested, so that it works below
    // home.
    engine::Engine engine;
    engine::Module<engine::Folders>().UseBelow(home);
    use(engine::Module<Prefs>());
  }
  // Must be declared before home, whose initialiser calls it.
  engine::Folders scratch;
  fs::path home = scratch.Temporary();
};

TEST_F(PrefsTest, KeepValuesWithTheirTypeOverRuns) {
  Run([](Prefs& prefs) {
    prefs.Set("name", std::string("Léa"));
    prefs.Set("volume", 1.0f);
    prefs.Set("count", -3);
    prefs.Set("gone", 1);
    prefs.Remove("gone");
  });
  Run([](Prefs& prefs) {
    EXPECT_EQ(prefs.Get<std::string>("name", ""), "Léa");
    EXPECT_EQ(prefs.Get("volume", 0.0f), 1.0f);
    EXPECT_EQ(prefs.Get("count", 0), -3);
    // A stored value of another type counts as missing: the float 1.0 is not converted to 1, the
    // caller's default 7 comes back.
    EXPECT_EQ(prefs.Get("volume", 7), 7);
    EXPECT_EQ(prefs.Get("count", 0.5f), 0.5f);
    EXPECT_FALSE(prefs.Has("gone"));
    prefs.Clear();
  });
  Run([](Prefs& prefs) { EXPECT_FALSE(prefs.Has("name")); });
}

TEST_F(PrefsTest, ADamagedFileIsReplaced) {
  Run([](Prefs& prefs) { prefs.Set("count", 1); });
  const fs::path file = home / "settings/settings.json";
  ASSERT_TRUE(GameUtil::FileExsit(file));
  // The text stops before the value and the closing brace, so it cannot be parsed.
  GameUtil::SaveStringToFile(file, "{\"count\": ");
  Run([](Prefs& prefs) {
    EXPECT_EQ(prefs.Get("count", 0), 0);
    prefs.Set("count", 2);
  });
  Run([](Prefs& prefs) { EXPECT_EQ(prefs.Get("count", 0), 2); });
  EXPECT_EQ(GameUtil::GetStringFromFile(file.string() + ".damaged"), "{\"count\": ")
      << "the damaged file is kept, so that it can be repaired";
}

// The game is open in two windows.
TEST_F(PrefsTest, EachSavesOnlyWhatItChanged) {
  Run([&](Prefs& first) {
    first.Set("mine", 1);
    const fs::path file = home / "settings/settings.json";
    GameUtil::CheckFolder(file);
    // Written after first.Set but before this run ends. Saving must merge "mine" into the file as
    // it is then, or "yours" would be lost.
    GameUtil::SaveStringToFile(file, R"({"yours": 2})");
  });
  Run([](Prefs& prefs) {
    EXPECT_EQ(prefs.Get("mine", 0), 1);
    EXPECT_EQ(prefs.Get("yours", 0), 2);
  });
}

TEST(Folders, LeaveNoTracesUnlessTheyAreChosen) {
  fs::path made;
  {
    engine::Folders folders;
    made = folders.Persistent();
    EXPECT_TRUE(fs::is_directory(made));
    EXPECT_NE(made, folders.Settings());
  }
  EXPECT_FALSE(fs::exists(made));
}

// The player's account is among the settings.
TEST(Folders, KeepTheSettingsWhenTheCacheCannotBeWritten) {
  engine::Folders scratch;
  const fs::path home = scratch.Temporary();
  // A plain file at this path prevents a folder from being created there.
  GameUtil::SaveStringToFile(home / "cache", "not a folder");
  setenv("XDG_DATA_HOME", (home / "data").c_str(), 1);
  setenv("XDG_CONFIG_HOME", (home / "config").c_str(), 1);
  setenv("XDG_CACHE_HOME", (home / "cache").c_str(), 1);
  engine::Folders folders;
  folders.UsePlayersOwn();
  // Cleared before the checks, so that other tests in this process do not inherit the paths.
  for (const char* name : {"XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"}) unsetenv(name);
  EXPECT_EQ(folders.Settings(), home / "config/tarskwar");
  EXPECT_EQ(folders.Persistent(), home / "data/tarskwar");
  EXPECT_TRUE(fs::is_directory(folders.Temporary()));
}

}  // namespace
