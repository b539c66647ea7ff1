#pragma once

#include <filesystem>
#include <string>

// Makes an update of changed files, as games fetch it at their start (resources/cdn/). Needs a running engine, in the
// project's folder.
//
// `changed` holds files below the same paths as data/assets and build/assets. Everything that isn't there any more
// leaves the players' games again. `site` is the server's folder for updates: what hasn't changed since the last
// publication isn't fetched again, and its files stay, for those who are just fetching them.
struct Publication {
  std::filesystem::path changed, site;
  std::int64_t time = 0;  // s since 1970; each publication needs a later one

  struct Made {
    int files = 0, fresh = 0;     // published, and how many of them are new or changed
    std::int64_t freshBytes = 0;  // that a player fetches who had the last one
  };
  Made Publish() const;  // throws when nobody would look for a file, or something can't be written
};
