#pragma once

#include "base/Bytes.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <span>
#include <string>
#include <string_view>

// Compressed data, our folder archives, digests and checksums.
namespace GameUtil {

// The content of gzip data; other data comes back as it is. Only what starts with 1F 8B 08 00 counts as gzip data, and
// less than these four bytes throws. Damage is reported, and so is content that is longer than `limit`: a few packed
// kilobytes can hold gigabytes. Then the first gives what came before, the second throws.
inline constexpr std::size_t kMostUnpacked = 1 << 30;
Bytes GUnzipMemory(Bytes data, std::size_t limit = kMostUnpacked);
Bytes GUnzipMemoryEx(Bytes data, std::size_t limit = kMostUnpacked);

// Packs all files below a folder into one archive. Throws when one can't be read, when they are more than games unpack,
// or when the archive can't be written.
void ZipFolder(const std::filesystem::path& folder, const std::filesystem::path& archive);

// Unpacks a folder archive, compressed or not. Entries that lead out of the folder are passed over. False, and
// reported, when it could not be read or written to its end.
bool UnZipFolder(const std::filesystem::path& archive, const std::filesystem::path& folder);

// MD5 as 32 upper-case hexadecimal digits; empty, and reported, when the file can't be read.
std::string GetMd5Hash(const std::filesystem::path& file);
std::string GetMd5Hash(ByteView bytes);
std::string GetStringMd5Hash(std::string_view text);

namespace Checksum {
// CRC-32 without the usual inversions at start and end. A second call can continue from the first one's result.
std::uint32_t GetChecksum(ByteView bytes, std::uint32_t crc = 0);
}  // namespace Checksum

}  // namespace GameUtil

// Zip archives.
struct ZipEntry {
  std::string name;
  Bytes data;
};

// Passes every entry, complete and with its checksum tested; a folder's name ends in "/". Throws std::runtime_error
// when the archive is damaged or holds more than `limit` bytes.
void ReadZip(ByteView archive, std::uint64_t limit, const std::function<void(ZipEntry entry)>& take);

// The same entries always give the same bytes: they all get one fixed date.
Bytes WriteZip(std::span<const ZipEntry> entries);
