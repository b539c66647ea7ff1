#include "engine/assets/bundle.h"

#include "base/Guard.h"
#include "engine/engine.h"
#include "engine/workers.h"

namespace engine {
namespace {

struct OpenBundles {
  std::vector<std::weak_ptr<Bundle>> all;
};

std::shared_ptr<Bundle> Remember(std::shared_ptr<Bundle> bundle) {
  if (bundle) Module<OpenBundles>().all.push_back(bundle);
  return bundle;
}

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
  return Remember(ReadBundle(archive, assets::Store().shared_from_this()));
}

void Bundle::OpenAsync(std::filesystem::path archive, Callback<void(std::shared_ptr<Bundle>)> done) {
  Module<Workers>().Run([archive = std::move(archive), done = std::move(done),
                         behind = assets::Store().shared_from_this()]() -> Workers::Finish {
    return [done, bundle = ReadBundle(archive, behind)] { done(Remember(bundle)); };
  });
}

std::vector<std::shared_ptr<Bundle>> Bundle::AllOpen() {
  auto& all = Module<OpenBundles>().all;
  std::erase_if(all, [](const auto& bundle) { return bundle.expired() || !bundle.lock()->IsOpen(); });
  return {all.begin(), all.end()};
}

std::string Bundle::PathOf(std::string_view name) const {
  const bool isMain = LowerCase(main_.substr(main_.rfind('/') + 1)) == LowerCase(name);
  return isMain ? main_ : Places().front().PathOf(name);
}

void Bundle::Close() {
  open_ = false;
  UnloadAll();
}

}  // namespace engine
