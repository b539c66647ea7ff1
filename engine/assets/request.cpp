/*
 * Loads an asset and whatever it refers to on worker threads. `Want` starts a load or joins one
 * that is under way, `Arrived` takes the result and wants the references found in it, and a
 * request with nothing left to wait for is finished by `CallBack` in the `Loads` phase. The shared
 * lists have no lock, so everything except the load itself has to stay on one thread.
 */
#include "engine/assets/request.h"

#include "base/Guard.h"
#include "engine/engine.h"
#include "engine/workers.h"

#include <algorithm>

namespace engine {

struct AssetRequests {
  explicit AssetRequests(Engine& engine) : workers(engine.Get<Workers>()) {
    engine.At(Phase::Loads, [this] { CallBack(); });
  }
  void Start(const AssetRequest::Key& key, std::shared_ptr<AssetStore> store, const std::string& path);
  void CallBack();

  Workers& workers;
  std::uint64_t last = 0;
  std::map<AssetRequest::Key, std::vector<std::shared_ptr<AssetRequest>>> waiting;  // each file is loaded once
  std::vector<std::shared_ptr<AssetRequest>> complete;
};

void AssetRequests::Start(const AssetRequest::Key& key, std::shared_ptr<AssetStore> store, const std::string& path) {
  workers.Run([this, key, store = std::move(store), path] {
    std::shared_ptr<Asset> asset;
    Guard(path, [&] { asset = store->Load(*std::get<1>(key), path); });
    return [this, key, asset, store] {
      // The entry is taken out first, because `Arrived` may add new ones to `waiting`. A load that
      // failed gives null and still counts as arrived.
      const auto requests = waiting.extract(key);
      for (const auto& request : requests.mapped()) request->Arrived(asset);
    };
  });
}

// Callbacks run in the order of the requests, no matter which thread finished first.
void AssetRequests::CallBack() {
  auto now = std::move(complete);
  complete.clear();
  std::ranges::sort(now, {}, [](const auto& request) { return request->number_; });
  for (const auto& request : now) Guard("AssetStore.LoadAsync", [&] { request->Finish(); });
}

AssetRequest::AssetRequest(std::shared_ptr<AssetStore> store, AssetStore::Done done)
    : store_(std::move(store)), done_(std::move(done)), number_(++Module<AssetRequests>().last) {}

void AssetRequest::Want(const AssetKind& kind, const std::string& path) {
  const Key key{store_.get(), &kind, LowerCase(path)};
  // A file named twice counts once, which also ends cycles of references.
  if (!wanted_.insert(key).second) return;
  AssetRequests& all = Module<AssetRequests>();
  auto& same = all.waiting[key];
  same.push_back(shared_from_this());
  if (same.size() == 1) all.Start(key, store_, path);
}

void AssetRequest::Arrived(std::shared_ptr<Asset> asset) {
  held_.push_back(asset);
  // Nothing else is wanted before the first arrival, so that one is the requested asset.
  if (held_.size() == 1) asset_ = asset;
  std::vector<AssetReference> references;
  try {
    if (asset) asset->FindAssets(references);
  } catch (const std::exception&) {  // errors in the file are reported when it is used
  }
  for (const AssetReference& wanted : references) Want(*wanted.kind, wanted.path);
  // When 3 of 4 have arrived this is 0.75; if the fourth names 4 more, 4 of 8 would be 0.5, so
  // 0.75 stays.
  progress_ = std::max(progress_, float(held_.size()) / float(wanted_.size()));
  if (held_.size() == wanted_.size()) Module<AssetRequests>().complete.push_back(shared_from_this());
}

void AssetRequest::Finish() {
  if (asset_) asset_->Complete();
  const auto done = std::exchange(done_, {});
  done(asset_);
}

std::shared_ptr<const AssetRequest> AssetStore::LoadAsync(const AssetKind& kind, std::string path, Done done) {
  auto request = std::make_shared<AssetRequest>(shared_from_this(), std::move(done));
  request->Want(kind, path);
  return request;
}

}  // namespace engine
