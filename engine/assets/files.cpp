/*
 * Indexes the files of a folder or a zip by lower-case relative path, and look-ups lower their
 * names in the same way. Files of a folder keep just their path and are read from disk at each
 * Read, while those of a bundle stay unpacked in memory.
 */
#include "engine/assets/files.h"

#include "base/Archive.h"
#include "base/Files.h"

#include <algorithm>
#include <stdexcept>

namespace engine {

std::string LowerCase(std::string_view path) {
  std::string lower(path);
  // Changes ASCII letters only, so the key doesn't depend on the locale and UTF-8 bytes stay
  // intact.
  std::ranges::transform(lower, lower.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
  return lower;
}

AssetFiles AssetFiles::InFolder(const std::filesystem::path& folder) {
  AssetFiles all;
  // With an error code, a missing folder gives an empty loop instead of an exception.
  std::error_code missing;
  for (const auto& file : std::filesystem::recursive_directory_iterator(folder, missing))
    if (file.is_regular_file())
      all.files_[LowerCase(file.path().lexically_relative(folder).generic_string())] = {file.path().string(), nullptr};
  return all;
}

AssetFiles AssetFiles::InBundle(const std::filesystem::path& archive) {
  constexpr std::uint64_t kMost = 1u << 30;  // after unpacking
  AssetFiles all;
  ReadZip(File{archive.string(), nullptr}.Read(), kMost, [&](ZipEntry entry) {
    all.files_[LowerCase(entry.name)] = {archive.string() + ": " + entry.name,
                                         std::make_shared<const Bytes>(std::move(entry.data))};
  });
  return all;
}

Bytes AssetFiles::File::Read() const {
  if (content) return *content;
  auto bytes = GameUtil::GetByteFromFile(place);
  if (!bytes) throw std::runtime_error("can't be read");
  return std::move(*bytes);
}

const AssetFiles::File* AssetFiles::Find(std::string_view name) const {
  const auto found = files_.find(LowerCase(name));
  return found == files_.end() ? nullptr : &found->second;
}

std::string AssetFiles::PathOf(std::string_view bareName) const {
  const std::string lower = LowerCase(bareName);
  for (const auto& [name, file] : files_) {
    // Cuts at the first dot after the last slash: "common/models/tank.material.json" gives
    // "common/models/tank". If several files match, the first in key order wins.
    const std::size_t start = name.rfind('/') + 1, end = name.find('.', start);
    if (name.substr(start, end - start) == lower) return name.substr(0, end);
  }
  return {};
}

}  // namespace engine
