/*
 * Finds, loads, caches and unloads assets for callers on several threads. The first thread that
 * asks `Load` for a file enters an `Entry` without an asset and reads the file outside the lock;
 * others sleep on `loaded_` until the asset is there. `Wait` records which thread waits for which,
 * so that a cycle of files throws instead of hanging. `Sweep` drops unused assets, one round per
 * frame, once `UnloadUnused` has asked for it.
 */
#include "engine/assets/store.h"

#include "base/Guard.h"
#include "engine/engine.h"

#include <stdexcept>

namespace engine {
namespace {

// Registers that this thread waits for another loader thread. Throws if that would be a deadlock, because assets refer
// to each other in a cycle.
class Wait {
public:
  explicit Wait(std::thread::id loader) {
    Waits& waits = All();
    std::scoped_lock hold(waits.lock);
    // Say thread 1 loads A and waits for thread 2, which loads B. When 2 then asks for A, the
    // chain from 1 leads to 2 itself and this throws. Each link is checked before it is added, so
    // the chain has no loop and the search ends.
    for (auto last = loader;;) {
      if (last == self_) throw std::runtime_error("the file names itself, directly or through others");
      const auto next = waits.from.find(last);
      if (next == waits.from.end()) break;
      last = next->second;
    }
    waits.from[self_] = loader;
  }
  ~Wait() {
    std::scoped_lock hold(All().lock);
    All().from.erase(self_);
  }
  Wait(const Wait&) = delete;
  Wait& operator=(const Wait&) = delete;

private:
  struct Waits {
    std::mutex lock;
    std::map<std::thread::id, std::thread::id> from;  // waiting thread → the thread that it waits for
  };
  static Waits& All() {
    static Waits all;
    return all;
  }
  const std::thread::id self_ = std::this_thread::get_id();
};

}  // namespace

constinit const AssetKind kAnyAsset{"asset", {}, nullptr, [] { return std::shared_ptr<Asset>(); }};

// ---- AssetStore: finding files

AssetStore::AssetStore(Engine& engine) {
  engine.At(Phase::Loads, [this] { Sweep(); });
  // `AddPlace` puts each place in front, so a file in data/assets hides a generated one of the
  // same name.
  for (const char* folder : {"build/assets", "data/assets"}) AddPlace(AssetFiles::InFolder(folder));
}

AssetStore::AssetStore(AssetFiles files, std::shared_ptr<AssetStore> behind) : behind_(std::move(behind)) {
  places_.push_back(std::move(files));
}

AssetStore::Found AssetStore::Find(const AssetKind& kind, std::string_view path) const {
  static constexpr std::array kAll{&Texture::kKind,      &Mesh::kKind,      &Material::kKind,
                                   &NodeTemplate::kKind, &SoundClip::kKind, &TextAsset::kKind};
  if (&kind == &kAnyAsset) {
    for (const AssetKind* one : kAll)
      if (Found found = Find(*one, path); found.file) return found;
    return {};
  }
  for (const AssetFiles& files : places_)
    for (const std::string_view ending : kind.endings) {
      std::string name = std::string(path) + std::string(ending);
      if (const auto* file = ending.empty() ? nullptr : files.Find(name)) return {&kind, &files, file, std::move(name)};
    }
  return {};
}

bool AssetStore::Exists(const AssetKind& kind, std::string_view path) const {
  return Find(kind, path).file || (behind_ && behind_->Exists(kind, path));
}

// ---- AssetStore: loading

std::shared_ptr<Asset> AssetStore::Load(const AssetKind& kind, std::string_view path) {
  const Found found = Find(kind, path);
  if (!found.file) return behind_ ? behind_->Load(kind, path) : nullptr;
  // With the found kind in the key, a load by `kAnyAsset` shares the entry with one by exact kind.
  const Key key{LowerCase(path), found.kind};
  std::unique_lock hold(lock_);
  // Any finished file wakes all waiting threads, so each looks again. If the entry was unloaded
  // meanwhile, this thread becomes its loader.
  while (true) {
    const auto [entry, isNew] = assets_.try_emplace(key, Entry{nullptr, std::this_thread::get_id()});
    if (isNew) break;
    if (entry->second.asset) return entry->second.asset;
    const Wait wait(entry->second.loader);
    loaded_.wait(hold);
  }
  hold.unlock();
  auto asset = Read(found);
  // Without a slash `rfind` gives `npos`, and adding 1 wraps to 0: the whole path is the name.
  asset->name = path.substr(path.rfind('/') + 1);
  hold.lock();
  assets_[key].asset = asset;
  loaded_.notify_all();
  return asset;
}

std::shared_ptr<Asset> AssetStore::Read(const Found& found) {
  std::shared_ptr<Asset> asset;
  Guard(found.file->place,
        [&] { asset = found.kind->load({found.name, found.file->place, found.file->Read(), *found.files, *this}); });
  // Must not be null, because `Load` takes an entry without an asset for one that is still being
  // loaded.
  return asset ? asset : found.kind->placeholder();
}

std::shared_ptr<Asset> AssetStore::LoadNamed(const AssetKind& kind, std::string_view path, std::string_view byFile) {
  if (auto asset = Load(kind, path)) return asset;
  ReportException(byFile, "there is no " + std::string(kind.name) + " \"" + std::string(path) + "\"");
  return kind.placeholder();
}

// ---- AssetStore: unloading

template <class F> std::size_t AssetStore::Forget(F&& which) {
  // Destroyed after the lock is released, since destructors may use the store.
  std::vector<std::shared_ptr<Asset>> gone;
  std::scoped_lock hold(lock_);
  return std::erase_if(assets_, [&](auto& entry) {
    // An entry that is being loaded stays, since its loader still has to fill it in.
    if (!entry.second.asset || !which(entry)) return false;
    gone.push_back(std::move(entry.second.asset));
    return true;
  });
}

void AssetStore::Unload(std::string_view path) {
  Forget([lower = LowerCase(path)](const auto& entry) { return entry.first.first == lower; });
}

// Unloads unused assets. They may have been the last users of other assets, so this repeats in the next frame.
void AssetStore::Sweep() {
  if (sweeping_) sweeping_ = Forget([](const auto& entry) { return entry.second.asset.use_count() == 1; }) > 0;
}

AssetStore& assets::Store() { return Module<AssetStore>(); }

}  // namespace engine
