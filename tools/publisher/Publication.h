#pragma once

#include <filesystem>
#include <string>

// Makes an update of changed files, as games fetch it at their start (resources/cdn/). Needs a running engine, in the
// project's folder.
//
// `changed` has files with the same paths as data/assets and build/assets. Files that are no longer there are removed
// from the players' games. `site` is the server's folder for updates: files that haven't changed since the last
// publication aren't downloaded again, and stay there for players whose download is running.
struct Publication {
  std::filesystem::path changed, site;
  std::int64_t time = 0;  // s since 1970; each publication needs a later one

  struct Made {
    int files = 0, fresh = 0;     // published, and how many of them are new or changed
    std::int64_t freshBytes = 0;  // download size for a player with the previous version
  };
  Made Publish() const;  // throws if no game would load a file, or something can't be written
};
