/*
 * Checks where the server keeps its state, depending on HOME and on a folder left below the
 * current directory.
 */
#include "localserver/RunningServer.h"

#include "base/HomeFolder.h"
#include "tests/rig/TempFolder.h"

#include <gtest/gtest.h>

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>

namespace fs = std::filesystem;

// Services of the system have none.
TEST(StateFolder, IsInTheUsersHomeEvenWithoutHOME) {
  const TempFolder folder("state_folder");
  const fs::path before = fs::current_path(), home = HomeFolder();
  // The old folder is looked for below the current directory, so the test moves to an empty one.
  fs::current_path(folder);
  unsetenv("HOME");
  unsetenv("XDG_DATA_HOME");
  EXPECT_EQ(localserver::StateFolder(), fs::path(getpwuid(getuid())->pw_dir) / ".local/share/tarskwar-server");
  const fs::path old = fs::current_path() / ".local/share/tarskwar-server";  // of a service of the last release
  fs::create_directories(old);
  std::ofstream(old / "state.db") << "players";
  EXPECT_EQ(localserver::StateFolder(), old);
  setenv("HOME", home.c_str(), 1);
  // With HOME set, the old folder no longer counts, though its state.db is still there.
  EXPECT_EQ(localserver::StateFolder(), home / ".local/share/tarskwar-server");
  fs::current_path(before);
}
