// Publishes changed files: players get them when they start the game next time.
//
//   publisher FOLDER [SITE]
//
// FOLDER contains all files that differ from the installed game, with the same paths as in data/assets and
// build/assets, such as GUI/Icons/Star.png, and changed layouts with their paths in data: ui/lobby/LoginFrame.ui. SITE
// is the server's folder for updates, by default that of this machine's own server.
#include "base/Clock.h"
#include "engine/engine.h"
#include "localserver/RunningServer.h"
#include "tools/publisher/Publication.h"

#include <cstdio>
#include <exception>

int main(int count, char** words) {
  if (count != 2 && count != 3) return std::fputs("publisher FOLDER [SITE]\n", stderr), 2;
  try {
    engine::Engine engine;
    const std::filesystem::path site = count > 2 ? words[2] : localserver::StateFolder() / "updates";
    const auto made = Publication{words[1], site, Clock::UnixTime()}.Publish();
    std::printf("%s: %d files, %d of them new (%lld bytes)\n", site.c_str(), made.files, made.fresh,
                static_cast<long long>(made.freshBytes));
    return 0;
  } catch (const std::exception& error) {
    return std::fprintf(stderr, "publisher: %s\n", error.what()), 1;
  }
}
