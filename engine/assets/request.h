#pragma once

#include "engine/assets/store.h"

#include <cstdint>
#include <set>
#include <tuple>

namespace engine {

// An asset on its way in, with all that it names.
class AssetRequest : public std::enable_shared_from_this<AssetRequest> {
public:
  AssetRequest(std::shared_ptr<AssetStore> store, AssetStore::Done done);
  void Want(const AssetKind& kind, const std::string& path);
  float Progress() const { return progress_; }  // 0 … 1; never goes back, though more may turn out to be needed

private:
  friend struct AssetRequests;
  using Key = std::tuple<const AssetStore*, const AssetKind*, std::string>;  // path in lower case
  void Arrived(std::shared_ptr<Asset> asset);
  void Finish();

  std::shared_ptr<AssetStore> store_;
  AssetStore::Done done_;
  std::uint64_t number_;
  std::set<Key> wanted_;
  std::vector<std::shared_ptr<Asset>> held_;  // in order of arrival, null for what is missing
  std::shared_ptr<Asset> asset_;              // the requested asset
  float progress_ = 0;
};

}  // namespace engine
