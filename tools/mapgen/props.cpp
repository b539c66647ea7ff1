#include "tools/mapgen/props.h"

#include "base/Files.h"
#include "tools/modelling/picture.h"

#include <algorithm>
#include <cmath>

namespace mapgen {
namespace {

struct LayerName {
  std::string_view name;
  int layer;
  bool breaks;
};
constexpr LayerName kLayers[] = {{"cover", kCover, false}, {"wood", kWood, true},      {"concrete", kConcrete, true},
                                 {"jump", kJump, false},   {"bridge", kBridge, false}, {"none", 0, false}};

const LayerName& LayerOf(std::string_view name, const modelling::SourceLine& line) {
  const auto found = std::ranges::find(kLayers, name, &LayerName::name);
  if (found == std::end(kLayers)) line.Fail("there is no layer \"" + std::string(name) + "\"");
  return *found;
}

}  // namespace

const Prop& Props::Get(const std::string& name, const modelling::SourceLine& where) {
  const auto known = known_.find(name);
  if (known != known_.end()) return known->second;
  if (!GameUtil::FileExsit(folder_ / (name + ".txt"))) where.Fail("there is no prop \"" + name + "\"");
  return known_.emplace(name, Make(name)).first->second;
}

Prop Props::Make(const std::string& name) {
  Prop prop;
  prop.path = "Maps/Props/" + name;
  modelling::Shapes shapes;
  Json boxes = Json::array(), children = Json::array();
  for (const modelling::SourceLine& line : modelling::ReadSource(folder_ / (name + ".txt"))) {
    if (line.kind == "layer") {
      const LayerName& layer = LayerOf(line.words.empty() ? "" : line.words[0], line);
      prop.layer = layer.layer;
      prop.breaks = layer.breaks;
    } else if (line.kind == "collider") {
      const Json box{{"center", modelling::Numbers(line.Vector("at", {}))},
                     {"size", modelling::Numbers(line.Vector("size", engine::kOne))}};
      if (line.Has("turn") || line.Has("layer")) {  // one of its own kind
        Json child = Node("Collider", line.Vector("at", {}));
        child["rot"] = modelling::Numbers(line.Vector("turn", {}));
        if (line.Has("layer")) child["layer"] = LayerOf(line.Text("layer"), line).layer;
        child["components"]["BoxCollider"] = {{"size", box["size"]}};
        children.push_back(std::move(child));
      } else {
        boxes.push_back(box);
      }
    } else if (shapes.Knows(line)) {
      shapes.Read(line);
    } else {
      line.Fail("nobody knows what \"" + line.kind + "\" is");
    }
    line.CheckAllRead();
  }
  prop.mesh = shapes.solid.Take();
  const engine::Bounds& bounds = prop.mesh->bounds;
  prop.radius = std::max({-bounds.min.x, bounds.max.x, -bounds.min.z, bounds.max.z});
  const std::pair<engine::Mesh*, engine::Mat4> alone{prop.mesh.get(), {}};
  modelling::Shade({&alone, 1}, 0.55f);
  out_.Mesh(prop.path, *prop.mesh);

  Json model{{"name", name}, {"layer", prop.layer}};
  model["components"]["MeshRenderer"] = {{"mesh", prop.path}, {"materials", {"Maps/Props/Painted"}}, {"casting", 0}};
  if (!boxes.empty()) model["components"]["BoxCollider"] = boxes;
  if (!children.empty()) model["children"] = children;
  out_.Data(prop.path + ".node.json", model);
  return prop;
}

}  // namespace mapgen
