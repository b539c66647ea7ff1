/*
 * Turns the files of a table folder into lists and row bytes. Both list readers let ReadCount
 * check the leading count before a vector is sized by it, then read entry after entry with one
 * shared offset. An absent file gives nothing, a count that doesn't fit throws. The positions
 * serve RowFile: ask Holds first, then Read.
 */
#include "tables/files.h"

#include "base/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

namespace MetaDataSerializer {
namespace {

// Reads the number of entries of at least `size` bytes each. Throws if the file is too short for them.
std::size_t ReadCount(ByteView bytes, std::size_t& offset, std::size_t size, std::string_view name) {
  const std::int32_t count = bytes.size() < 4 ? -1 : ByteUtil::BytesToInt(bytes, offset);
  // The offset is now behind the count. Dividing avoids a product that could overflow: 28 bytes
  // with 12-byte entries have room for (28 - 4) / 12 = 2, so a count of 3 throws before anything
  // is allocated.
  if (count < 0 || std::size_t(count) > (bytes.size() - offset) / size)
    throw std::runtime_error(std::string(name) + ".bytes is damaged");
  return std::size_t(count);
}

}  // namespace

std::filesystem::path FilePath(const std::filesystem::path& folder, std::string_view name) {
  return folder / (std::string(name) + ".bytes");
}

std::vector<std::string> ReadManifest(ByteView bytes) {
  std::size_t offset = 0;
  std::vector<std::string> names(ReadCount(bytes, offset, 4, kManifest));
  for (std::string& name : names) name = ByteUtil::ToUTF8String(bytes, offset);
  return names;
}

std::optional<std::vector<std::string>> GetManifestList(const std::filesystem::path& folder) {
  const auto bytes = GameUtil::GetByteFromFile(FilePath(folder, kManifest));
  return bytes ? std::optional(ReadManifest(*bytes)) : std::nullopt;
}

std::optional<std::vector<MetaDataIndexInfo>> GetMetaDataIndexCollection(const std::filesystem::path& folder,
                                                                         std::string_view rowClass) {
  const auto bytes = GameUtil::GetByteFromFile(FilePath(folder, rowClass));
  if (!bytes) return {};
  std::size_t offset = 0;
  std::vector<MetaDataIndexInfo> rows(ReadCount(*bytes, offset, sizeof(MetaDataIndexInfo), rowClass));
  for (MetaDataIndexInfo& row : rows) row = ByteUtil::Read<MetaDataIndexInfo>(*bytes, offset);
  return rows;
}

}  // namespace MetaDataSerializer

RowFile::RowFile(const std::filesystem::path& path) : file_(open(path.c_str(), O_RDONLY | O_CLOEXEC)) {
  struct stat status{};
  if (file_ >= 0 && fstat(file_, &status) == 0) size_ = status.st_size;
}

RowFile::~RowFile() {
  if (file_ >= 0) close(file_);
}

bool RowFile::Holds(const MetaDataIndexInfo& row) const {
  // Added in 64 bits, because 2000000000 + 2000000000 doesn't fit in an int32_t.
  return row.StartIndex >= 0 && row.Length >= 0 && std::int64_t(row.StartIndex) + row.Length <= size_;
}

Bytes RowFile::Read(const MetaDataIndexInfo& row) const {
  // The row must have passed Holds: a negative Length would become a huge size here.
  Bytes bytes(std::size_t(row.Length));
  // pread doesn't move the file position, so reads don't disturb one another.
  const ssize_t count = pread(file_, bytes.data(), bytes.size(), row.StartIndex);
  if (count < 0) throw std::system_error(errno, std::generic_category(), "the row file can't be read");
  if (std::size_t(count) < bytes.size()) throw std::runtime_error("the row file ends too early");
  return bytes;
}
