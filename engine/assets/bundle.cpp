/*
 * Layers zip archives over the game's own store, at once or on a worker. Both ways go through
 * ReadBundle, so a failed read arrives as a null bundle and not as an exception.
 */
#include "engine/assets/bundle.h"

#include "base/Guard.h"
#include "engine/engine.h"
#include "engine/workers.h"

namespace engine {
namespace {

std::shared_ptr<Bundle> ReadBundle(const std::filesystem::path& archive, std::shared_ptr<AssetStore> behind) {
  std::shared_ptr<Bundle> bundle;
  Guard(archive.string(), [&] { bundle = std::make_shared<Bundle>(AssetFiles::InBundle(archive), std::move(behind)); });
  return bundle;
}

}  // namespace

Bundle::Bundle(AssetFiles files, std::shared_ptr<AssetStore> behind) : AssetStore(std::move(files), std::move(behind)) {
  if (const auto* main = Places().front().Find("main")) main_ = AsText(main->Read());
}

std::shared_ptr<Bundle> Bundle::Open(const std::filesystem::path& archive) {
  return ReadBundle(archive, assets::Store().shared_from_this());
}

void Bundle::OpenAsync(std::filesystem::path archive, Callback<void(std::shared_ptr<Bundle>)> done) {
  // The store behind is fetched on the calling thread. The archive is read inside the job, while
  // the returned Finish only hands over the result.
  Module<Workers>().Run([archive = std::move(archive), done = std::move(done),
                         behind = assets::Store().shared_from_this()]() -> Workers::Finish {
    return [done, bundle = ReadBundle(archive, behind)] { done(bundle); };
  });
}

std::string Bundle::PathOf(std::string_view name) const {
  // Without a slash, rfind gives npos and adding 1 wraps to 0, so the whole path is compared. The
  // main asset wins over others of the same bare name.
  const bool isMain = LowerCase(main_.substr(main_.rfind('/') + 1)) == LowerCase(name);
  return isMain ? main_ : Places().front().PathOf(name);
}

}  // namespace engine
