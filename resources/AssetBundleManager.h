#pragma once

#include "base/Callback.h"
#include "engine/assets/bundle.h"
#include "resources/ResourcesPathHelper.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

// Where an asset comes from.
enum class ResourceAsyncType : std::int32_t {
  ResObj,       // the game's own files
  ABStreaming,  // a bundle that came with the program
  ABObj,        // a downloaded bundle
  ABScene,      // the downloaded bundle of a scene
};
using enum ResourceAsyncType;

// The bundles: archives with one asset each and everything that it needs. An opened bundle stays open until `Clear`, so
// that the next load from it is fast. Errors are logged and return null.
class AssetBundleManager : public Tracked {
public:
  using Asset = std::shared_ptr<engine::Asset>;
  using Bundle = std::shared_ptr<engine::Bundle>;

  explicit AssetBundleManager(ResourcesPathHelper::path packaged = ResourcesPathHelper::GetStreamingAssetsPath());

  // Downloaded bundles go before packaged ones, and these before the game's own files.
  ResourceAsyncType GetResourceAsyncType(std::string_view resPath, const engine::AssetKind& kind) const;
  static bool IsBundleExists(std::string_view resPath, const engine::AssetKind& kind);

  // The callbacks always come, at the end of a frame.
  void LoadAssetAysnc(const std::string& resPath, const engine::AssetKind& kind, ResourceAsyncType source,
                      Callback<void(const Asset&)> done);
  void LoadSceneAysnc(const std::string& resPath, Callback<void(const Bundle&)> done);
  // At once; null also when there is no bundle.
  Asset SyncLoadAssetBundle(const std::string& resPath, const engine::AssetKind& kind);

  void ClearBundleAssetFromCache(std::string_view resPath);
  void Clear();  // all but those that are being opened; users keep what they have

private:
  struct Reference {
    std::string resPath;
    Bundle bundle;  // null while it is being opened
    std::vector<Callback<void(const Bundle&)>> waiting;
  };
  ResourcesPathHelper::path FileOf(std::string_view resPath, const engine::AssetKind& kind,
                                   ResourceAsyncType source) const;
  void Open(const std::string& resPath, const ResourcesPathHelper::path& file, Callback<void(const Bundle&)> done);
  void Opened(const ResourcesPathHelper::path& file, const Bundle& bundle);
  void ReadPackagedList();

  ResourcesPathHelper::path packaged_;
  std::set<std::string, std::less<>> packagedBundles_;  // "GUI/Icons/star.tex"
  std::map<ResourcesPathHelper::path, Reference> references_;
};
