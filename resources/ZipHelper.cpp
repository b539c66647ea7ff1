/*
 * Packs files into a zip archive and unpacks one again, with the whole content held in memory
 * between reading and writing. Inner steps signal trouble by throwing, and Guard around them turns
 * that into the returned false. Unpacking from a path first reads the bytes and then takes the
 * same way as unpacking from memory.
 */
#include "resources/ZipHelper.h"

#include "base/Archive.h"
#include "base/Files.h"
#include "base/Guard.h"
#include "engine/platform.h"

#include <stdexcept>

namespace fs = std::filesystem;

bool ZipHelper::CreateZip(const fs::path& source, const fs::path& archive, bool includeDir) {
  std::vector<ZipEntry> entries;
  const auto add = [&](const fs::path& file, const fs::path& name) {
    if (name.extension() == ".meta") return;
    auto bytes = GameUtil::GetByteFromFile(file);
    if (!bytes) throw std::runtime_error(file.string() + " can't be read");
    entries.push_back({name.generic_string(), std::move(*bytes)});
  };
  return Guard(archive.string(), [&] {
    if (!fs::is_directory(source))
      add(source, source.filename());
    else
      for (auto at = fs::recursive_directory_iterator(source); at != fs::recursive_directory_iterator(); ++at) {
        // Without includeDir the iterator enters no folder: of "a.txt" and "sub/b.txt" just
        // "a.txt" is packed.
        if (at->is_regular_file())
          add(at->path(), at->path().lexically_relative(source));
        else if (!includeDir)
          at.disable_recursion_pending();
      }
    if (!GameUtil::SaveByteToFile(archive, WriteZip(entries))) throw std::runtime_error("can't be written");
  });
}

bool ZipHelper::Decompress(const fs::path& archive, const fs::path& folder) {
  const auto bytes = GameUtil::GetByteFromFile(archive);
  return bytes && Decompress(*bytes, folder);
}

bool ZipHelper::Decompress(ByteView archive, const fs::path& folder) {
  return Guard(folder.string(), [&] {
    fs::create_directories(folder);
    // File contents wait here until ReadZip has gone through the archive. A bad name in its last
    // entry therefore stops the work before the first file is written, though folders may exist by
    // then.
    std::vector<std::pair<fs::path, Bytes>> files;
    ReadZip(archive, engine::FreeSpace(folder).value_or(UINT64_MAX), [&](ZipEntry entry) {
      if (entry.name.empty()) return;
      const auto path = GameUtil::SafeJoin(folder, entry.name);
      if (!path) throw std::runtime_error("the archive holds " + entry.name + ", which leads out of the folder");
      if (!path->has_filename())  // a folder; archives from Windows may write "folder\"
        fs::create_directories(*path);
      else
        files.emplace_back(*path, std::move(entry.data));
    });
    for (const auto& [path, data] : files) {
      fs::create_directories(path.parent_path());
      if (!GameUtil::SaveByteToFile(path, data)) throw std::runtime_error("the folder can't be written");
    }
  });
}
