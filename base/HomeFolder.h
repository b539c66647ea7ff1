#pragma once

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

// The user's home. Services of the system often have no HOME: then it is the one that the system knows.
inline std::filesystem::path HomeFolder() {
  const char* home = std::getenv("HOME");
  if (home && *home) return home;
  const passwd* const user = getpwuid(getuid());
  return user && user->pw_dir && *user->pw_dir ? user->pw_dir : ".";
}
