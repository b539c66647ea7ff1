/*
 * Turns a folder of changed files into an update that games can download. The files are read into
 * a map by path, layouts are merged into patch texts, and the rest is packed into bundles or
 * passed through as it is. Each result is then compared with the previous list, to decide whether
 * its old timestamp stays. The order of writing matters: first the files, then the list that names
 * them, and check.txt last, because it points to the list.
 */
#include "tools/publisher/Publication.h"

#include "base/Archive.h"
#include "base/Files.h"
#include "engine/assets/store.h"
#include "engine/scene.h"
#include "resources/ResourcesPathHelper.h"
#include "resources/cdn/HotPatchManager.h"
#include "resources/cdn/VersionList.h"

#include <algorithm>
#include <map>
#include <set>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {

using Files = std::map<std::string, Bytes>;  // by path

// Settings and models, which have no bundle kinds of their own.
constexpr engine::AssetKind kOther{"data", {".data.json", ".terrain.json"}, nullptr, nullptr};
constexpr engine::AssetKind kModels{"data", {".mesh", ".obj"}, nullptr, nullptr};
constexpr const engine::AssetKind* kKinds[] = {&kOther,
                                               &kModels,
                                               &engine::SoundClip::kKind,
                                               &engine::Texture::kKind,
                                               &engine::NodeTemplate::kKind,
                                               &engine::Material::kKind,
                                               &engine::kSceneKind,
                                               &engine::TextAsset::kKind};  // last, since it accepts any .json

struct Named {
  const engine::AssetKind* kind = nullptr;
  std::string path;  // without the extension
};
// The first kind with a matching ending wins, so the order of kKinds decides: "a/b.data.json"
// becomes kOther with the path "a/b", though the last kind would accept it too. Without a match,
// the kind is null and the path empty.
Named NameOf(const std::string& file) {
  for (const engine::AssetKind* kind : kKinds)
    for (const std::string_view ending : kind->endings)
      if (!ending.empty() && file.ends_with(ending)) return {kind, file.substr(0, file.size() - ending.size())};
  return {};
}

// Files that the game reads directly, without bundles.
bool IsPlain(std::string_view file) {
  constexpr std::string_view kPlain[] = {"Datas/metadata", ResourcesPathHelper::AIResourcePath,
                                         ResourcesPathHelper::KismitResourcePath, "luaScripts/"};
  return std::ranges::any_of(kPlain, [file](std::string_view folder) { return file.starts_with(folder); });
}

Files FilesBelow(const fs::path& folder) {
  Files files;
  for (const auto& entry : fs::recursive_directory_iterator(folder)) {
    if (!entry.is_regular_file()) continue;
    auto bytes = GameUtil::GetByteFromFile(entry.path());
    if (!bytes) throw std::runtime_error("can't read " + entry.path().string());
    // Keys are relative to the folder and use "/" on every platform, since later steps compare
    // them with prefixes such as "ui/".
    files[entry.path().lexically_relative(folder).generic_string()] = std::move(*bytes);
  }
  return files;
}

// Packs an asset's file into a bundle, with the files that belong to it and all changed assets that it names: names in
// a bundle refer to the bundle first, then to the installed game.
class Packer {
public:
  explicit Packer(const Files& files) : files_(files) {
    for (const auto& [file, bytes] : files) byPath_[NameOf(file).path].push_back(file);
  }

  // Starts only from files of the given kind, as files of several kinds can share a path. The set
  // of taken files is emptied for each bundle, so an asset that several bundles need is copied
  // into each of them.
  Bytes Pack(const std::string& path, const engine::AssetKind& kind) {
    taken_.clear();
    for (const std::string& file : byPath_.at(path))
      if (NameOf(file).kind == &kind) Take(file);
    std::vector<ZipEntry> entries{{"main", Bytes(path.begin(), path.end())}};
    for (const std::string& file : taken_) entries.push_back({file, files_.at(file)});
    return WriteZip(entries);
  }

private:
  void Take(const std::string& file) {
    // A file is marked before its references are followed, so that assets that name each other
    // don't recurse forever.
    if (!taken_.insert(file).second) return;
    if (files_.contains(file + ".json")) Take(file + ".json");
    if (!file.ends_with(".json")) return;
    const std::string_view text = AsText(files_.at(file));
    // Looks up each text between a pair of quotes, keys included, without parsing the JSON. Names
    // have no extension: "Rooms/hall" finds Rooms/hall.mesh and the other files of that path.
    // Texts that aren't paths of changed files are skipped.
    for (std::size_t from = text.find('"'), to; from != text.npos; from = text.find('"', to + 1)) {
      to = text.find('"', from + 1);
      if (to == text.npos) return;
      const auto named = byPath_.find(std::string(text.substr(from + 1, to - from - 1)));
      if (named == byPath_.end()) continue;
      for (const std::string& other : named->second) Take(other);
    }
  }

  const Files& files_;
  std::map<std::string, std::vector<std::string>> byPath_;
  std::set<std::string> taken_;
};

// Changed layouts are published together, as patches of the game.
Files WithPatches(const Files& changed) {
  Files files;
  for (const auto& [file, bytes] : changed) {
    if (!file.ends_with(".ui")) {
      files[file] = bytes;
      continue;
    }
    if (!file.starts_with("ui/")) throw std::runtime_error("layouts belong below ui/, unlike " + file);
    const bool shared = file.starts_with("ui/common/");
    // The first layout creates the patch; later ones are appended in the order of their paths.
    Bytes& patch = files[std::string(HotPatchManager::kPatches[shared]) + ".txt"];
    // The header has only the stem: ui/lobby/LoginFrame.ui becomes LoginFrame.
    const std::string head = std::string(HotPatchManager::kLayout) + fs::path(file).stem().string() + "\n";
    patch.insert(patch.end(), head.begin(), head.end());
    patch.insert(patch.end(), bytes.begin(), bytes.end());
    patch.push_back('\n');
  }
  return files;
}

// The files that players download, with their paths in the download folder.
Files PackAll(const Files& changed) {
  Files packed;
  Packer packer(changed);
  // The test for files that belong to another needs its ends_with: without ".json" in a name,
  // rfind finds nothing, substr returns the whole name, and the file would be skipped as its own
  // companion.
  for (const auto& [file, bytes] : changed) {
    if (IsPlain(file)) {
      packed[file] = bytes;
      continue;
    }
    // belongs to another file
    if (changed.contains(file.substr(0, file.rfind(".json"))) && file.ends_with(".json")) continue;
    const auto [kind, path] = NameOf(file);
    if (!kind) throw std::runtime_error("no game would look for " + file);
    const std::string bundle = ResourcesPathHelper::GetBundlePath(path, *kind, "/").relative_path().generic_string();
    // Files with the same path and kind lead to the same bundle, which is packed once.
    if (!packed.contains(bundle)) packed[bundle] = packer.Pack(path, *kind);
  }
  return packed;
}

void Write(const fs::path& file, ByteView bytes) {
  GameUtil::CheckFolder(file);
  const fs::path draft = file.string() + ".new";
  if (!GameUtil::SaveByteToFile(draft, bytes)) throw std::runtime_error("can't write " + file.string());
  fs::rename(draft, file);  // renamed, so that players never download half a file
}
void Write(const fs::path& file, std::string_view text) { Write(file, AsBytes(text)); }

// Without a usable list the block is empty, so that Publish counts every file as new.
VersionBlock LastBlock(const fs::path& site) {
  const DownloadData last = GetConfigValue(GameUtil::GetStringFromFile(site / "check.txt"));
  if (last.dataFileName.empty()) return {};
  const auto blocks = LoadVerionList(GameUtil::GetStringFromFile(site / last.dataFileName));
  return blocks && !blocks->empty() ? blocks->front() : VersionBlock{};
}

}  // namespace

Publication::Made Publication::Publish() const {
  const VersionBlock last = fs::exists(site / "check.txt") ? LastBlock(site) : VersionBlock{};
  VersionBlock next{.mPkgVersion = *VersionNumInfo::Read(ResourcesPathHelper::GetLocalPackageVersion()),
                    .mVerList = {}};
  Made made;
  for (const auto& [path, bytes] : PackAll(WithPatches(FilesBelow(changed)))) {
    const auto size = std::int64_t(bytes.size());
    // Each file has its own timestamp: on the site, the files of all folders are in one folder, with names that end in
    // the timestamp.
    VerionInfo file{.mProjectVersion = next.mPkgVersion,
                    .mFilePath = path,
                    .mMd5 = GameUtil::GetMd5Hash(bytes),
                    .Size = size,
                    .mType = path.starts_with("Datas/") ? std::string(DataType) : "bundle",
                    .mTimestamp = time * 10000 + made.files,
                    .mOriginalSize = size};
    // A new timestamp is time * 10000 plus the file's index: at time 1700000000, the third file
    // gets 17000000000002. A file with the same hash in the same package version gets its previous
    // timestamp back, and with it its previous name on the site.
    const auto before = last.mVerList.find(path);
    if (last.mPkgVersion == next.mPkgVersion && before != last.mVerList.end() && before->second.mMd5 == file.mMd5) {
      file.mTimestamp = before->second.mTimestamp;
    } else {
      ++made.fresh;
      made.freshBytes += size;
    }
    Write(site / file.mProjectVersion.ToShortString() / file.GetZipFileName(), bytes);
    next.mVerList.emplace(path, std::move(file));
    // Counted last, because the timestamp above uses the count as an index from 0.
    ++made.files;
  }
  const std::string list = WriteVersionBlock(next), listName = "ResMainfest." + std::to_string(time) + ".txt";
  // If anything throws before check.txt is replaced, that file still names the previous list.
  Write(site / listName, list);
  Write(site / "check.txt", "md5Hash=" + GameUtil::GetStringMd5Hash(list) + "\ndataFileName=" + listName +
                                "\ndataSizeByte=" + std::to_string(list.size()) +
                                "\nresVersion=" + std::to_string(time) + "\n");
  return made;
}
