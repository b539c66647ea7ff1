#pragma once

#include "engine/assets/json.h"
#include "engine/assets/store.h"
#include "engine/node.h"

namespace engine {

// Nodes as a file holds them, not built yet:
//
//   {"name": "Tank", "layer": 10, "tag": "Player", "active": true, "pos": [0, 1, 0], "rot": [0, 90, 0],
//    "scale": [1, 1, 1], "components": {"BoxCollider": {"size": [2, 1, 3]}, "AudioSource": [{…}, {…}]},
//    "children": [{"use": "Common/Models/Wheel", "name": "WheelL", "pos": [-1, 0, 0]}]}
//
// `use` inserts another template; other members beside it change that one's root or add to it. A node without a layer
// has its parent's.
struct NodeFile {
  NodeFile(nlohmann::json nodes, const AssetFile& file)
      : content(std::move(nodes)), place(file.place), store(file.store.weak_from_this()) {}

  nlohmann::json content;
  std::string place;                // for log lines
  std::weak_ptr<AssetStore> store;  // gone when its bundle was closed

  void Read(const nlohmann::json& value, const std::function<void(const FieldInput& in)>& read) const;
  void FindAssets(std::vector<AssetReference>& references) const;
  // A tree outside any scene. What is wrong in it gives a log line and is left out.
  Ref<Node> Build() const;
};

}  // namespace engine
