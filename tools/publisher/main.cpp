// Publishes changed files: players get them when they start the game next time.
//
//   publisher FOLDER [SITE]
//
// FOLDER contains all files that differ from the installed game, with the same paths as in data/assets and
// build/assets, such as GUI/Icons/Star.png, and changed layouts with their paths in data: ui/lobby/LoginFrame.ui. SITE
// is the server's folder for updates, by default that of this machine's own server.
//
//   publisher --archive FOLDER ARCHIVE
//
// For players who load files from any other web server (resources/UpdateResources.h): packs a folder with the content
// of a game's folder of downloads, and prints what the lists on that server need. The archive's name has only small
// letters, no "-", and ends in ".zip".
#include "base/Archive.h"
#include "base/Clock.h"
#include "base/Files.h"
#include "engine/assets/files.h"
#include "engine/engine.h"
#include "localserver/RunningServer.h"
#include "tools/publisher/Publication.h"

#include <cstdio>
#include <exception>
#include <string_view>

namespace {

int PackFolder(const std::filesystem::path& folder, const std::filesystem::path& archive) {
  GameUtil::ZipFolder(folder, archive);
  const Bytes bytes = GameUtil::GetByteFromFile(archive).value_or(Bytes());
  std::printf("fileList.txt: %s-l:%zu,crc:%u#\nsubfileList.txt: ", archive.filename().c_str(), bytes.size(),
              GameUtil::Checksum::GetChecksum(bytes));
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
    if (entry.is_regular_file())
      std::printf("%s,", engine::LowerCase(entry.path().lexically_relative(folder).generic_string()).c_str());
  std::printf("\n");
  return 0;
}

}  // namespace

int main(int count, char** words) {
  const bool packs = count == 4 && words[1] == std::string_view("--archive");
  if (count != 2 && count != 3 && !packs)
    return std::fputs("publisher FOLDER [SITE]\npublisher --archive FOLDER ARCHIVE\n", stderr), 2;
  try {
    if (packs) return PackFolder(words[2], words[3]);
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
