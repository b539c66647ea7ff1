/*
 * Turns a named scene file into a running Scene. LoadScene numbers the load and asks an asset
 * store for the file; when that answers, SceneLoad::Enter builds the nodes, creates the scene and
 * moves them into it. The numbers live in the module SceneLoads, which lets a Single load outdate
 * those requested before it.
 */
#include "engine/scene.h"

#include "base/Guard.h"
#include "engine/assets/node_file.h"
#include "engine/assets/request.h"
#include "engine/render/frame_list.h"

#include <algorithm>
#include <stdexcept>

namespace engine {
namespace {

struct SceneFile : Asset {
  std::unique_ptr<NodeFile> nodes;  // null when the file was damaged
  nlohmann::json surroundings;

  void FindAssets(std::vector<AssetReference>& references) const override {
    if (!nodes) return;
    nodes->FindAssets(references);
    nodes->Read(surroundings, [&](const FieldInput& in) { engine::FindAssets<Surroundings>(in, references); });
  }
};

std::shared_ptr<Asset> LoadSceneFile(const AssetFile& file) {
  nlohmann::json content = ParseJson(file.bytes);
  auto scene = std::make_shared<SceneFile>();
  scene->surroundings = content.value("surroundings", nlohmann::json::object());
  // The list is wrapped as the children of one nameless top object, so that Enter can build it as
  // a single node. A file without "nodes" makes at() throw, while missing surroundings become an
  // empty object.
  scene->nodes = std::make_unique<NodeFile>(nlohmann::json{{"children", std::move(content.at("nodes"))}}, file);
  return scene;
}

std::shared_ptr<Asset> NoScene() { return std::make_shared<SceneFile>(); }

struct SceneLoads {
  Callback<void(Scene&, LoadMode)> loaded;
  std::uint64_t asked = 0;      // number of requested loads
  std::uint64_t firstLive = 0;  // loads with lower numbers are outdated and dropped
};

// With the list A, kept, B, scene A goes first; then kept is in front and B goes from the back.
// The loop relies on Unload taking the scene out of the list.
void EndScenesBut(const Scene& kept) {
  auto& scenes = Engine::Current().scenes;
  while (scenes.size() > 1) Engine::Current().Unload(scenes.front().get() == &kept ? *scenes.back() : *scenes.front());
}

}  // namespace

constinit const AssetKind kSceneKind{"scene", {".scene.json"}, &LoadSceneFile, &NoScene};

std::shared_ptr<const SceneLoad> LoadScene(std::string name, LoadMode mode, std::shared_ptr<AssetStore> from) {
  if (!from) from = assets::Store().shared_from_this();
  const std::string path = "Scenes/" + name;
  if (!from->Exists(kSceneKind, path)) return nullptr;
  auto load = std::make_shared<SceneLoad>();
  load->number_ = ++Module<SceneLoads>().asked;
  load->request_ = from->LoadAsync(kSceneKind, path, [=](const std::shared_ptr<Asset>& file) {
    from->Unload(path);
    load->Enter(name, mode, file.get());
  });
  return load;
}

float SceneLoad::Progress() const {
  const auto request = request_.lock();
  return request ? request->Progress() * 0.95f : 1;  // the rest is for creating the nodes
}

void SceneLoad::Enter(const std::string& name, LoadMode mode, Asset* file) {
  // Set first, so that an early return or an exception from Build leaves the load Failed.
  state_ = State::Failed;
  const auto* stored = static_cast<SceneFile*>(file);
  // If loads 1 and 2 are pending and 2, a Single one, enters first, firstLive becomes 2 and load 1
  // is dropped here, while a load 3 still enters.
  if (!stored || !stored->nodes || number_ < Module<SceneLoads>().firstLive) return;
  const Ref<Node> top = stored->nodes->Build();

  Engine& engine = Engine::Current();
  Scene& scene = *engine.scenes.emplace_back(std::make_unique<Scene>());
  scene.name = name;
  scene.surroundings = std::make_shared<Surroundings>();
  Guard(stored->nodes->place, [&] {
    stored->nodes->Read(stored->surroundings, [&](const FieldInput& in) { ReadField(in, *scene.surroundings); });
  });
  if (mode == LoadMode::Single) {
    Module<SceneLoads>().firstLive = number_;
    engine.activeScene = &scene;
    EndScenesBut(scene);
  }
  // Just the children move; the top node was the wrapper from LoadSceneFile and goes once they
  // have left it.
  engine.MoveToScene(top->Children(), scene);
  DestroyNow(top);
  state_ = State::Done;
  OnSceneLoaded()(scene, mode);
}

Callback<void(Scene&, LoadMode)>& OnSceneLoaded() { return Module<SceneLoads>().loaded; }

Scene* FindScene(std::string_view name) {
  const auto& scenes = Engine::Current().scenes;
  const auto found = std::ranges::find(scenes, name, [](const auto& scene) { return std::string_view(scene->name); });
  return found == scenes.end() ? nullptr : found->get();
}

}  // namespace engine
