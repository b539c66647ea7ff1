#pragma once

#include "base/Callback.h"
#include "engine/assets/asset.h"
#include "engine/assets/files.h"
#include "engine/fields.h"

#include <condition_variable>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

// Assets are below data/assets, generated ones below build/assets. A path is the file's path without its ending, in any
// letter case: "Common/Models/Tank". Files of several kinds may share one.
//
// A damaged file gives one log line with its name and a visible placeholder, a missing one null.
namespace engine {

class AssetRequest;
class Engine;

// What a loader gets; see `AssetKind`.
struct AssetFile {
  std::string name;   // with its ending, as it was requested
  std::string place;  // for log lines
  Bytes bytes;
  const AssetFiles& files;  // the files that contain it
  AssetStore& store;        // for what it refers to
  std::string_view Text() const { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }
};

// Loads assets from a list of places and keeps them until they are unloaded.
class AssetStore : public Shared, public std::enable_shared_from_this<AssetStore> {
public:
  explicit AssetStore(Engine& engine);                               // the game's own files
  AssetStore(AssetFiles files, std::shared_ptr<AssetStore> behind);  // and `behind` for what they lack

  // Adds files that are searched before the existing ones. Not while anything is being loaded.
  void AddPlace(AssetFiles files) { places_.push_front(std::move(files)); }

  // Synchronously, on any thread. Null if there is no such file.
  std::shared_ptr<Asset> Load(const AssetKind& kind, std::string_view path);
  template <class T> std::shared_ptr<T> Load(std::string_view path) {
    return std::static_pointer_cast<T>(Load(KindOf<T>(), path));
  }
  // For what a file names: a missing one gives a log line and a placeholder too.
  std::shared_ptr<Asset> LoadNamed(const AssetKind& kind, std::string_view path, std::string_view byFile);

  // Loads the asset and everything that it refers to on other threads. The callback always comes, at the end of a
  // frame. The result shows the progress.
  using Done = Callback<void(const std::shared_ptr<Asset>&)>;
  std::shared_ptr<const AssetRequest> LoadAsync(const AssetKind& kind, std::string path, Done done);
  template <class T> void LoadAsync(std::string path, Callback<void(std::shared_ptr<T>)> done) {
    LoadAsync(KindOf<T>(), std::move(path),
              [done](const std::shared_ptr<Asset>& asset) { done(std::static_pointer_cast<T>(asset)); });
  }

  bool Exists(const AssetKind& kind, std::string_view path) const;
  void Unload(std::string_view path);        // forgets it; users keep theirs
  void UnloadUnused() { sweeping_ = true; }  // from the end of this frame on, until nothing is left to go
  bool Unloading() const { return sweeping_; }

protected:
  const std::deque<AssetFiles>& Places() const { return places_; }

private:
  struct Found {
    const AssetKind* kind = nullptr;
    const AssetFiles* files = nullptr;
    const AssetFiles::File* file = nullptr;
    std::string name;
  };
  struct Entry {
    std::shared_ptr<Asset> asset;  // null while a thread loads it
    std::thread::id loader;
  };
  using Key = std::pair<std::string, const AssetKind*>;  // path in lower case

  Found Find(const AssetKind& kind, std::string_view path) const;
  std::shared_ptr<Asset> Read(const Found& found);
  template <class F> std::size_t Forget(F&& which);
  void Sweep();

  std::deque<AssetFiles> places_;
  std::shared_ptr<AssetStore> behind_;
  std::mutex lock_;
  std::condition_variable loaded_;
  std::map<Key, Entry> assets_;
  bool sweeping_ = false;
};

// The game's own assets.
namespace assets {

AssetStore& Store();
template <class T> std::shared_ptr<T> Load(std::string_view path) { return Store().Load<T>(path); }
template <class T> void LoadAsync(std::string path, std::type_identity_t<Callback<void(std::shared_ptr<T>)>> done) {
  Store().LoadAsync<T>(std::move(path), std::move(done));
}
template <class T = Asset> bool Exists(std::string_view path) { return Store().Exists(KindOf<T>(), path); }
inline void Unload(std::string_view path) { Store().Unload(path); }
inline void UnloadUnused() { Store().UnloadUnused(); }

}  // namespace assets

}  // namespace engine
