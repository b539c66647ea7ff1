#include "base/Files.h"

#include "base/Guard.h"

#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <memory>
#include <system_error>

namespace fs = std::filesystem;

namespace GameUtil {
namespace {

struct CloseFile {
  void operator()(std::FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<std::FILE, CloseFile>;

std::error_code LastError() { return {errno, std::generic_category()}; }

void Report(const fs::path& path, const std::error_code& error) {
  if (error) ReportException(path.string(), error.message());
}

std::error_code Write(const fs::path& path, const char* mode, ByteView bytes, bool lasts = false) {
  std::FILE* file = std::fopen(path.c_str(), mode);
  if (!file) return LastError();
  std::error_code error;
  if (!bytes.empty() && std::fwrite(bytes.data(), 1, bytes.size(), file) != bytes.size()) error = LastError();
  if (lasts && !error && (std::fflush(file) != 0 || fsync(fileno(file)) != 0)) error = LastError();
  if (std::fclose(file) != 0 && !error) error = LastError();  // the last piece may be written only here
  return error;
}

std::error_code Replace(const fs::path& path, ByteView bytes, bool isPrivate = false) {
  fs::path draft = path;
  draft += "." + std::to_string(getpid()) + ".new";  // two programs may write the same file
  std::error_code error;
  if (isPrivate) {  // restricts access before anything is written
    error = Write(draft, "wb", {});
    if (!error) fs::permissions(draft, fs::perms::owner_read | fs::perms::owner_write, error);
  }
  if (!error) error = Write(draft, isPrivate ? "ab" : "wb", bytes, isPrivate);
  if (!error) fs::rename(draft, path, error);
  std::error_code ignored;
  if (error) fs::remove(draft, ignored);
  return error;
}

template <class Unit> std::string FromUnits(ByteView bytes, std::endian order) {
  std::string text;
  char32_t high = 0;  // first half of a surrogate pair
  for (std::size_t i = 0; i + sizeof(Unit) <= bytes.size(); i += sizeof(Unit)) {
    char32_t c = 0;
    for (std::size_t b = 0; b < sizeof(Unit); ++b)
      c |= char32_t(bytes[i + b]) << 8 * (order == std::endian::little ? b : sizeof(Unit) - 1 - b);
    if (high && c >= 0xDC00 && c < 0xE000)
      c = 0x10000 + ((high & 0x3FF) << 10) + (c & 0x3FF);
    else if (high)
      AppendCharacter(text, kBadCharacter);
    high = c >= 0xD800 && c < 0xDC00 ? c : 0;
    if (!high) AppendCharacter(text, (c >= 0xDC00 && c < 0xE000) || c > 0x10FFFF ? kBadCharacter : c);
  }
  return text;
}

std::string DecodeText(ByteView bytes) {
  const auto marked = [&](std::initializer_list<std::uint8_t> mark) {
    return bytes.size() >= mark.size() && std::ranges::equal(bytes.first(mark.size()), mark);
  };
  if (marked({0xEF, 0xBB, 0xBF})) return Utf8Sanitize(AsText(bytes.subspan(3)));
  if (marked({0xFF, 0xFE, 0, 0})) return FromUnits<char32_t>(bytes.subspan(4), std::endian::little);
  if (marked({0, 0, 0xFE, 0xFF})) return FromUnits<char32_t>(bytes.subspan(4), std::endian::big);
  if (marked({0xFF, 0xFE})) return FromUnits<char16_t>(bytes.subspan(2), std::endian::little);
  if (marked({0xFE, 0xFF})) return FromUnits<char16_t>(bytes.subspan(2), std::endian::big);
  return Utf8Sanitize(AsText(bytes));
}

// The size of the file is only a hint: it may grow in the meantime, and files in /proc have none.
std::error_code Read(const fs::path& path, Bytes& bytes) {
  const File file(std::fopen(path.c_str(), "rb"));
  if (!file) return LastError();
  std::error_code ignored;
  const auto size = fs::file_size(path, ignored);
  bytes.resize(ignored ? 1 : std::size_t(size) + 1);
  std::size_t count = 0;
  while ((count += std::fread(&bytes[count], 1, bytes.size() - count, file.get())) == bytes.size())
    bytes.resize(count * 2);
  bytes.resize(count);
  return std::ferror(file.get()) ? LastError() : std::error_code();
}

}  // namespace

bool FileExsit(const fs::path& path) {
  std::error_code ignored;
  return fs::exists(path, ignored) && !fs::is_directory(path, ignored);
}

bool DirectoryExsit(const fs::path& path) {
  std::error_code ignored;
  return fs::is_directory(path, ignored);
}

void CreateFolder(const fs::path& folder) {
  std::error_code error;
  fs::create_directories(folder, error);
  Report(folder, error);
}

void CheckFolder(const fs::path& file) {
  if (!DirectoryExsit(file)) CreateFolder(file.parent_path());
}

void DeleteFile(const fs::path& path) {
  std::error_code ignored;
  if (FileExsit(path)) fs::remove(path, ignored);
}

void DeleteDirectory(const fs::path& path) {
  std::error_code ignored;
  if (DirectoryExsit(path)) fs::remove_all(path, ignored);
}

std::optional<Bytes> GetByteFromFile(const fs::path& path) {
  if (!FileExsit(path)) return {};
  Bytes bytes;
  const std::error_code error = Read(path, bytes);
  Report(path, error);
  return error ? std::nullopt : std::optional(std::move(bytes));
}

std::string GetStringFromFile(const fs::path& path) {
  Bytes bytes;
  return FileExsit(path) && !Read(path, bytes) ? DecodeText(bytes) : std::string();
}

bool SaveByteToFile(const fs::path& path, ByteView bytes) {
  const std::error_code error = Replace(path, bytes);
  Report(path, error);
  return !error;
}

bool SaveStringToFile(const fs::path& path, std::string_view text, bool append) {
  return !(append ? Write(path, "ab", AsBytes(text)) : Replace(path, AsBytes(text)));
}

bool SavePrivateFile(const fs::path& path, std::string_view text) {
  const std::error_code error = Replace(path, AsBytes(text), true);
  Report(path, error);
  return !error;
}

std::optional<fs::path> SafeJoin(const fs::path& root, std::string_view name) {
  std::string slashed(name);
  std::ranges::replace(slashed, '\\', '/');
  const fs::path relative = fs::path(slashed).lexically_normal();
  if (relative.empty() || relative == "." || relative.is_absolute() || *relative.begin() == "..") return {};
  if (slashed.find('\0') != slashed.npos) return {};
  return root / relative;
}

}  // namespace GameUtil
