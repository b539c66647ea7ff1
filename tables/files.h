#pragma once

#include "base/Bytes.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Position of a row in the row file.
struct MetaDataIndexInfo {
  std::int32_t ProtoID, StartIndex, Length;
};

// The files of an installed table folder: manifest.bytes lists the tables, <RowClass>.bytes has the positions of one
// table's rows, TarskWar.bytes holds the rows of all. Invalid data throws std::runtime_error.
namespace MetaDataSerializer {

inline constexpr std::string_view kRowFile = "TarskWar", kManifest = "manifest";

std::filesystem::path FilePath(const std::filesystem::path& folder, std::string_view name);

// Names of row classes.
std::vector<std::string> ReadManifest(ByteView manifest);
// The same of an installed folder; nothing when there is no manifest.
std::optional<std::vector<std::string>> GetManifestList(const std::filesystem::path& folder);

// Nothing when the table has no index file.
std::optional<std::vector<MetaDataIndexInfo>> GetMetaDataIndexCollection(const std::filesystem::path& folder,
                                                                         std::string_view rowClass);

}  // namespace MetaDataSerializer

// The row file, held open: it can be read on after an update has replaced or deleted it.
class RowFile {
public:
  explicit RowFile(const std::filesystem::path& path);  // a missing file counts as empty
  ~RowFile();
  RowFile(const RowFile&) = delete;
  RowFile& operator=(const RowFile&) = delete;

  std::int64_t Size() const { return size_; }
  bool Holds(const MetaDataIndexInfo& row) const;
  Bytes Read(const MetaDataIndexInfo& row) const;

private:
  int file_;
  std::int64_t size_ = 0;
};
