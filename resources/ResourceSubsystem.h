#pragma once

#include "core/app/ISubsystem.h"
#include "engine/assets/asset.h"
#include "engine/node.h"
#include "resources/AssetBundleManager.h"

#include <deque>
#include <map>
#include <memory>
#include <random>
#include <string>
#include <vector>

// Loads the game's assets by path, from downloaded updates first, then from what came with the program:
//
//   ResourceSubsystem::LoadResourceAsyn<engine::Texture>("GUI/Icons/Star", {this, &Screen::ShowIcon});
//   ResourceSubsystem::LoadResourceInstanceAsyn(0, "Particles/Smoke", {this, &Gun::OnSmoke});   // a copy in the scene
//
// The callback is called once, immediately if the asset is already loaded, with null if it doesn't exist, and not at
// all if its owner is gone. Loaded assets stay in memory until the scene changes.
class ResourceSubsystem final : public ISubsystem {
public:
  using Asset = std::shared_ptr<engine::Asset>;
  template <class T> using Loaded = std::type_identity_t<Callback<void(std::shared_ptr<T>)>>;

  template <class T> static void LoadResourceAsyn(const std::string& ResPath, Loaded<T> Done) {
    Request(ResPath, engine::KindOf<T>(), [ResPath, Done](const Asset& asset) { Done(Cast<T>(asset, ResPath)); });
  }
  template <class T> static std::shared_ptr<T> LoadResourceSync(const std::string& ResPath) {
    return Cast<T>(LoadNow(ResPath, engine::KindOf<T>()), ResPath);
  }

  // A new object made from a template. With a delay it comes in a later frame, after a random time of up to this many
  // seconds, so that many don't arrive at once, and not at all if the scene changes before. Widgets
  // ("GUI/GuiPrefab/MainFrame") are created from layout files, in the next frame, and are inactive until they are put
  // on a canvas.
  static void LoadResourceInstanceAsyn(float DelayTime, const std::string& ResPath,
                                       Callback<void(Ref<engine::Node>)> Done);

  // The bundle with a level's scene; null when it can't be opened.
  static void LoadSceneAsyn(const std::string& ResPath, Callback<void(const AssetBundleManager::Bundle&)> Done);

  static Asset GetCachedObjectTemplate(const std::string& ResPath);  // null when it isn't there yet
  static void ClearResourceFromCache(const std::string& ResPath);    // the next request loads it again
  static void DownloadHttpImage(const std::string& path, Loaded<engine::Texture> Done);

  // Whether widgets answer to touches and keys. Screens switch that off while they load; after 6 s it comes back by
  // itself.
  static void UpdateCanTriggerEvent(bool bTrigger = true);
  TFunctionCallback<bool> OnCanTriggerEvent;

  // The scene changes: forgets what was loaded. Loads under way come to their end.
  void ClearCachedResourceTemplate();

  void Init() override;
  void Update() override;

  static constexpr int MAX_LOAD_COUNT = 30;  // at a time; the others wait in the order of their requests

  // ---- Nothing in the game calls what follows.
  bool IsAsynLoadingResource() const { return running_ > 0; }

private:
  using Done = Callback<void(const Asset&)>;
  struct Load {
    std::string path;
    const engine::AssetKind* kind;
    ResourceAsyncType source;
    std::vector<Done> callbacks;  // of everyone who has requested it
  };

  static void Request(const std::string& path, const engine::AssetKind& kind, Done done);
  static Asset LoadNow(const std::string& path, const engine::AssetKind& kind);
  static bool Exists(const std::string& path, const engine::AssetKind& kind);
  static void ReportOtherKind(const std::string& path);
  template <class T> static std::shared_ptr<T> Cast(const Asset& asset, const std::string& path) {
    auto cast = std::dynamic_pointer_cast<T>(asset);
    if (asset && !cast) ReportOtherKind(path);
    return cast;
  }
  void StartWaiting();
  void Finish(const std::string& key, const Asset& asset);

  std::unique_ptr<AssetBundleManager> bundles_;
  // By path in small letters.
  std::map<std::string, Asset> templates_;
  std::map<std::string, Load> loads_;
  std::deque<std::string> waiting_;
  int running_ = 0;
  float inputReturns_ = 0;   // seconds
  std::minstd_rand random_;  // spreads loads over some frames, in the same way in each run
};
