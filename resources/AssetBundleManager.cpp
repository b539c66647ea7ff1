/*
 * Finds bundles, opens them and takes the main asset out of each. The shared state is
 * `references_`, keyed by file. Asynchronous loads go through `Open`, which joins the callers that
 * want the same file, to `Opened`, which keeps the bundle or drops the entry and then calls all
 * who wait. `SyncLoadAssetBundle` uses the same map but opens the file itself. The packaged list
 * is read once, in the constructor, and `GetResourceAsyncType` looks names up there.
 */
#include "resources/AssetBundleManager.h"

#include "base/Files.h"
#include "base/Guard.h"
#include "base/Split.h"
#include "core/log/LogSubsystem.h"
#include "engine/log.h"
#include "engine/scene.h"

namespace {

// The main asset of a bundle has the name of the bundle's file.
std::string MainPath(const engine::Bundle& bundle, std::string_view resPath) {
  // "GUI/Icons/star.tex" gives "star.tex". Without a slash, `npos + 1` wraps to 0 and the whole
  // path is the name.
  return bundle.PathOf(resPath.substr(resPath.rfind('/') + 1));
}

}  // namespace

AssetBundleManager::AssetBundleManager(ResourcesPathHelper::path packaged) : packaged_(std::move(packaged)) {
  if (GameUtil::DirectoryExsit(packaged_)) ReadPackagedList();
}

// One file a line, such as "GUI/Icons/star.tex.asset|3.0.0.0|1204"; only the first field counts here.
void AssetBundleManager::ReadPackagedList() {
  const auto file = packaged_ / "Version.txt";
  const std::string list = GameUtil::GetStringFromFile(file);
  if (list.empty())
    return engine::LogError("[AssetBundle Manager] Load Streaming Asset Version [{0}]Failed...", file.string());
  ForEachPart(list, "\n", [this](std::string_view line) {
    const std::string_view name = line.substr(0, line.find('|'));
    // "GUI/Icons/star.tex.asset" is kept as "GUI/Icons/star.tex". Lines without the ending, or
    // with nothing before it, are skipped.
    const std::size_t end = name.rfind(".asset");
    if (end != name.npos && end > 0) packagedBundles_.emplace(name.substr(0, end));
  });
  LogSubsystem::Log("[AssetBundle Manager] Load Streaming Asset : {0}", packagedBundles_.size());
}

// ---- AssetBundleManager: finding bundles

bool AssetBundleManager::IsBundleExists(std::string_view resPath, const engine::AssetKind& kind) {
  return GameUtil::FileExsit(ResourcesPathHelper::GetBundlePath(resPath, kind));
}

ResourceAsyncType AssetBundleManager::GetResourceAsyncType(std::string_view resPath,
                                                           const engine::AssetKind& kind) const {
  if (IsBundleExists(resPath, kind)) return ABObj;
  // Packaged bundles are looked up in the list that was read at the start, not on the disk.
  return packagedBundles_.contains(ResourcesPathHelper::GetStreamingPath(resPath, kind)) ? ABStreaming : ResObj;
}

ResourcesPathHelper::path AssetBundleManager::FileOf(std::string_view resPath, const engine::AssetKind& kind,
                                                     ResourceAsyncType source) const {
  return source == ABStreaming ? ResourcesPathHelper::GetBundlePath(resPath, kind, packaged_)
                               : ResourcesPathHelper::GetBundlePath(resPath, kind);
}

// ---- AssetBundleManager: loading

void AssetBundleManager::Open(const std::string& resPath, const ResourcesPathHelper::path& file,
                              Callback<void(const Bundle&)> done) {
  // An entry is in one of two states: with a bundle it is open, without one it is being opened.
  // Only the caller that creates the entry starts the opening; later ones just join `waiting`.
  const auto [found, isNew] = references_.try_emplace(file, Reference{resPath, nullptr, {}});
  Reference& reference = found->second;
  if (reference.bundle) return done(reference.bundle);
  reference.waiting.push_back(std::move(done));
  if (isNew) engine::Bundle::OpenAsync(file, {*this, [this, file](const Bundle& bundle) { Opened(file, bundle); }});
}

// Relies on the entry still being there: `Clear` and `ClearBundleAssetFromCache` leave entries
// without a bundle alone for this reason.
void AssetBundleManager::Opened(const ResourcesPathHelper::path& file, const Bundle& bundle) {
  const auto found = references_.find(file);
  // The list is taken out and the entry settled before any callback runs, since a callback may
  // load or clear and so change the map. A failed entry is erased, so the next load tries the file
  // again.
  const auto waiting = std::exchange(found->second.waiting, {});
  if (bundle)
    found->second.bundle = bundle;
  else
    references_.erase(found);
  for (const auto& done : waiting) Guard("AssetBundleManager.Opened", [&] { done(bundle); });
}

void AssetBundleManager::LoadAssetAysnc(const std::string& resPath, const engine::AssetKind& kind,
                                        ResourceAsyncType source, Callback<void(const Asset&)> done) {
  // `kind` is captured by reference and must outlive the opening; the path and the callback are
  // copied.
  Open(resPath, FileOf(resPath, kind, source), [resPath, &kind, done](const Bundle& bundle) {
    const std::string path = bundle ? MainPath(*bundle, resPath) : "";
    if (path.empty()) return done(nullptr);
    bundle->LoadAsync(kind, path, done);
  });
}

void AssetBundleManager::LoadSceneAysnc(const std::string& resPath, Callback<void(const Bundle&)> done) {
  Open(resPath, FileOf(resPath, engine::kSceneKind, ABScene), std::move(done));
}

AssetBundleManager::Asset AssetBundleManager::SyncLoadAssetBundle(const std::string& resPath,
                                                                  const engine::AssetKind& kind) {
  const ResourceAsyncType source = GetResourceAsyncType(resPath, kind);
  if (source == ResObj) return nullptr;
  const auto file = FileOf(resPath, kind, source);
  const auto found = references_.find(file);
  Bundle bundle = found == references_.end() ? nullptr : found->second.bundle;
  // This also happens while the same file is being opened asynchronously. The pending entry is
  // then left as it is, because `Opened` needs its waiting callbacks; the bundle is stored only if
  // there was no entry.
  if (!bundle) bundle = engine::Bundle::Open(file);
  if (!bundle) return nullptr;
  if (found == references_.end()) references_[file] = {resPath, bundle, {}};
  const std::string path = MainPath(*bundle, resPath);
  return path.empty() ? nullptr : bundle->Load(kind, path);
}

// ---- AssetBundleManager: unloading

void AssetBundleManager::ClearBundleAssetFromCache(std::string_view resPath) {
  // One path can have several entries, since the key is the file, which also depends on kind and
  // source.
  std::erase_if(references_, [&](const auto& one) { return one.second.bundle && one.second.resPath == resPath; });
}

void AssetBundleManager::Clear() {
  std::erase_if(references_, [](const auto& one) { return one.second.bundle != nullptr; });
}
