#pragma once

#include "base/Archive.h"
#include "base/Files.h"
#include "engine/assets/store.h"
#include "engine/engine.h"
#include "engine/platform.h"
#include "resources/ResourcesPathHelper.h"

#include <string>
#include <string_view>
#include <vector>

// Files that a test adds to the game's own, and simulated downloads. They are deleted with the engine.
struct GameFiles {
  std::filesystem::path folder = engine::Module<engine::Folders>().Temporary() / "assets";

  void Write(const std::string& name, std::string_view text) const {
    GameUtil::CheckFolder(folder / name);
    GameUtil::SaveStringToFile(folder / name, text);
  }
  // call it after writing the files
  void Open() const { engine::assets::Store().AddPlace(engine::AssetFiles::InFolder(folder)); }

  // Writes a bundle with one file for the asset with this path; only half of it if `damaged`.
  static void WriteBundle(std::string_view path, const engine::AssetKind& kind, std::string name, std::string_view text,
                          bool damaged = false,
                          const std::filesystem::path& folder = ResourcesPathHelper::GetCDNBundleCachePath()) {
    const auto bytes = [](std::string_view t) { return Bytes(t.begin(), t.end()); };
    const std::vector<ZipEntry> entries{{"main", bytes(name.substr(0, name.find('.')))}, {name, bytes(text)}};
    Bytes zip = WriteZip(entries);
    if (damaged) zip.resize(zip.size() / 2);
    const auto file = ResourcesPathHelper::GetBundlePath(path, kind, folder);
    GameUtil::CheckFolder(file);
    GameUtil::SaveByteToFile(file, zip);
  }
};
