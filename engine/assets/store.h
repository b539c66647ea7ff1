#pragma once

#include "base/Callback.h"
#include "engine/assets/asset.h"

#include <memory>
#include <string>
#include <string_view>

// Assets lie below data/assets (and build/…/assets for generated ones). A path is the file's place without its ending,
// in any letter case: "Common/Models/Tank". One file may answer as several kinds: an image as texture and as sprite.
//
// A damaged file gives one log line with its name and a visible placeholder, a missing one null. Callbacks always come,
// on the main thread at the end of a frame.
namespace engine::assets {

template <class T> std::shared_ptr<T> Load(std::string_view path);  // now; null when there is none
template <class T> void LoadAsync(std::string path, Callback<void(std::shared_ptr<T>)> done);
bool Exists(std::string_view path);
void Unload(std::string_view path);  // forgets it; users keep theirs
void UnloadUnused();

}  // namespace engine::assets

namespace engine {

// A copy of a node tree, in the scene, below `parent` when given. Fields are copied, meshes and materials shared; links
// between nodes of the tree lead to the copies.
Ref<Node> Clone(const Node& original, Ref<Node> parent = {});

}  // namespace engine
