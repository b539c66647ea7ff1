#pragma once

#include <filesystem>
#include <string>

// Creates an update from changed files, which games download at their start (resources/cdn/). Needs a running engine,
// in the project's folder.
//
// `changed` has files with the same paths as data/assets and build/assets. Files that are no longer there are removed
// from the players' games. `site` is the server's folder for updates: files that haven't changed since the last
// publication aren't downloaded again, and remain there for players whose download is running.
struct Publication {
  std::filesystem::path changed, site;
  std::int64_t time = 0;  // seconds since 1970; must increase with each publication

  struct Made {
    int files = 0, fresh = 0;     // number of published files, and of those that are new or changed
    std::int64_t freshBytes = 0;  // download size for a player with the previous version
  };
  Made Publish() const;  // throws if no game would load a file, or something can't be written
};
