#include "tables/install.h"

#include "base/Archive.h"
#include "base/Files.h"
#include "base/Guard.h"
#include "base/Number.h"
#include "base/Split.h"
#include "tables/files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <stdexcept>
#include <vector>

namespace fs = std::filesystem;
using MetaDataSerializer::FilePath;

namespace {

constexpr std::string_view kPackage = "metadata", kVersion = "metadata_version";

// "…/data.new" for "…/data" or "…/data/".
fs::path Beside(const fs::path& folder, std::string_view ending) {
  return (folder / "").parent_path().string() + std::string(ending);
}

// A package and its version text. Both always come from the same place.
struct Source {
  std::string version;
  std::function<std::optional<Bytes>()> package;
};

bool IsDigest(std::string_view version) {
  return version.size() == 32 && version.find_first_not_of("0123456789ABCDEF") == version.npos;
}

// A package that was downloaded without a version text gets its hash as version. If another package arrives without a
// version text, it is newer than that hash.
std::string DownloadedVersion(const fs::path& folder) {
  const fs::path package = FilePath(folder, kPackage), text = FilePath(folder, kVersion);
  if (!GameUtil::FileExsit(package)) return {};
  std::string version = GameUtil::GetStringFromFile(text);
  const auto isNewer = [&] {
    std::error_code ignored;
    return fs::last_write_time(package, ignored) > fs::last_write_time(text, ignored);
  };
  if (version.empty() || (IsDigest(version) && isNewer())) {
    version = GameUtil::GetMd5Hash(package);
    if (!version.empty()) GameUtil::SaveStringToFile(text, version);
  }
  return version;
}

// As it is read from files, without a byte-order mark.
std::string TextOf(const std::optional<Bytes>& version) {
  constexpr std::string_view kMark = "\xEF\xBB\xBF";
  const std::string_view text = version ? AsText(*version) : "";
  return std::string(text.substr(text.starts_with(kMark) ? kMark.size() : 0));
}

Source FindSource(const TablePlaces& places) {
  if (std::string version = DownloadedVersion(places.downloaded); !version.empty())
    return {std::move(version), [&] { return GameUtil::GetByteFromFile(FilePath(places.downloaded, kPackage)); }};
  const auto version = places.builtIn ? places.builtIn(kVersion) : std::nullopt;
  return {TextOf(version), [&] { return places.builtIn(kPackage); }};
}

// Every table that the manifest names has its index, and the row file is there.
bool IsWhole(const std::optional<std::vector<std::string>>& manifest,
             const std::function<bool(std::string_view)>& exists) {
  return manifest && exists(MetaDataSerializer::kRowFile) && std::ranges::all_of(*manifest, exists);
}

bool IsWhole(const fs::path& folder) {
  return IsWhole(MetaDataSerializer::GetManifestList(folder),
                 [&](std::string_view name) { return GameUtil::FileExsit(FilePath(folder, name)); });
}

bool IsWhole(std::span<const ZipEntry> files) {
  const auto find = [&](std::string_view name) {
    return std::ranges::find(files, FilePath({}, name).string(), &ZipEntry::name);
  };
  const auto manifest = find(MetaDataSerializer::kManifest);
  return manifest != files.end() && IsWhole(MetaDataSerializer::ReadManifest(manifest->data),
                                            [&](std::string_view name) { return find(name) != files.end(); });
}

bool IsCurrent(const fs::path& folder, const std::string& version) {
  bool whole = false;
  Guard("tables", [&] { whole = IsWhole(folder); });
  return whole && GameUtil::FileExsit(FilePath(folder, kPackage)) &&
         GameUtil::GetStringFromFile(FilePath(folder, kVersion)) == version;
}

// An installation renames two folders. If it was interrupted in between, the old folder is restored.
void FinishSwap(const fs::path& folder) {
  const fs::path old = Beside(folder, ".old");
  if (GameUtil::DirectoryExsit(old) && !GameUtil::DirectoryExsit(folder)) fs::rename(old, folder);
  GameUtil::DeleteDirectory(old);
  GameUtil::DeleteDirectory(Beside(folder, ".new"));
}

bool IsTableFile(std::string_view name) {
  constexpr std::string_view kEnding = ".bytes";
  if (!name.ends_with(kEnding)) return false;
  name.remove_suffix(kEnding.size());
  const auto good = [](unsigned char c) { return c == '_' || (c < 0x80 && std::isalnum(c)); };
  return !name.empty() && std::ranges::all_of(name, good) && name != kPackage && name != kVersion;
}

std::vector<ZipEntry> Unpack(ByteView package, std::uint64_t limit) {
  std::vector<ZipEntry> files;
  ReadZip(package, limit, [&](ZipEntry entry) {
    if (IsTableFile(entry.name))
      files.push_back(std::move(entry));
    else
      ReportException("tables", "the package holds " + entry.name + ", which is no table");
  });
  return files;
}

void Save(const fs::path& path, ByteView bytes) {
  if (!GameUtil::SaveByteToFile(path, bytes)) throw std::runtime_error("the tables can't be written");
}

// Writes the tables beside the installed ones, checks that they can be read, and only then swaps the folders. The
// version text is part of the new folder, so version and tables always match.
void Write(const fs::path& folder, std::span<const ZipEntry> files, ByteView package, const std::string& version) {
  const fs::path draft = Beside(folder, ".new"), old = Beside(folder, ".old");
  fs::create_directories(draft);
  for (const ZipEntry& file : files) Save(draft / file.name, file.data);
  const TableSet test(draft);
  Save(FilePath(draft, kPackage), package);
  Save(FilePath(draft, kVersion), AsBytes(version));
  if (GameUtil::DirectoryExsit(folder)) fs::rename(folder, old);
  fs::rename(draft, folder);
  GameUtil::DeleteDirectory(old);
}

std::uint64_t FolderSize(const fs::path& folder) {
  std::uint64_t size = 0;
  if (GameUtil::DirectoryExsit(folder))
    for (const auto& entry : fs::directory_iterator(folder)) size += entry.file_size();
  return size;
}

std::uint64_t FreeSpace(const TablePlaces& places) {
  fs::path storage = fs::absolute(places.installed);
  while (!fs::exists(storage)) storage = storage.parent_path();
  const auto free = places.freeSpace ? places.freeSpace(storage) : std::nullopt;
  return free.value_or(UINT64_MAX / 2);  // unknown: a full disk will be noticed when the files are written
}

// Returns 0, or the space that it needs. The old tables are deleted first only if the new ones don't fit beside them.
std::uint64_t Install(const TablePlaces& places, const Source& source) {
  const auto package = source.package();
  if (!package) return 0;
  const std::uint64_t needed = NeededSpace(source.version), free = FreeSpace(places);
  const std::uint64_t most = free + FolderSize(places.installed);
  if (most < needed) return needed;
  // The version may tell another size: "17" would stand for 17 bytes.
  const auto files = Unpack(*package, std::min<std::uint64_t>(most, GameUtil::kMostUnpacked));
  if (!IsWhole(files)) throw std::runtime_error("the package is not complete");
  if (free < needed) GameUtil::DeleteDirectory(places.installed);
  Write(places.installed, files, *package, source.version);
  return 0;
}

// Only one program at a time may install tables in this folder.
class InstallLock {
public:
  explicit InstallLock(const fs::path& folder) {
    const fs::path parent = Beside(folder, "").parent_path();
    GameUtil::CreateFolder(parent);
    fd_ = open(parent.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (fd_ >= 0) flock(fd_, LOCK_EX);
  }
  ~InstallLock() {
    if (fd_ >= 0) close(fd_);
  }
  InstallLock(const InstallLock&) = delete;
  InstallLock& operator=(const InstallLock&) = delete;

private:
  int fd_ = -1;
};

}  // namespace

std::filesystem::path BuiltPackageFile(std::string_view name) { return FilePath("build/assets/Datas", name); }
std::optional<Bytes> BuiltPackage(std::string_view name) { return GameUtil::GetByteFromFile(BuiltPackageFile(name)); }

std::string BuiltTables() { return TextOf(BuiltPackage(kVersion)); }

std::string TablesVersion(const TablePlaces& places) { return FindSource(places).version; }

std::uint64_t NeededSpace(std::string_view version) {
  constexpr std::uint64_t kUnknown = 100 << 20, kSpare = 5 << 20;
  const std::string_view size = version.substr(version.find('_') + 1);  // the whole text when there is no "_"
  const std::int64_t bytes = ReadNumber<std::int64_t>(Trimmed(size)).value_or(0);
  return bytes < 1 ? kUnknown : std::uint64_t(bytes) + kSpare;
}

TableLoad LoadTables(const TablePlaces& places) {
  const InstallLock lock(places.installed);
  TableLoad load;
  const auto open = [&] { load.tables = std::make_unique<TableSet>(places.installed); };
  Guard("tables", [&] {
    FinishSwap(places.installed);
    const Source source = FindSource(places);
    // Tables that turn out to be damaged when they are opened are installed once more.
    for (int attempt = 0; attempt < 2 && !load.tables; ++attempt) {
      if (!source.version.empty() && !IsCurrent(places.installed, source.version)) {
        load.neededSpace = Install(places, source);
        if (load.neededSpace) return;
      }
      if (!Guard("tables", open)) GameUtil::DeleteFile(FilePath(places.installed, kVersion));
    }
  });
  Guard("tables", [&] { FinishSwap(places.installed); });  // after a failure too
  return load;
}
