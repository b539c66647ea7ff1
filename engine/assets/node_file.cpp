/*
 * Turns the JSON of stored nodes into trees of `Node` and wraps such a tree as a template asset.
 * Loading a template only parses its file. The first call of `Root` has `Builder` make the nodes
 * and then read their components, and a `use` on the way calls `Root` of another template and
 * clones the result. `FindNodeAssets` walks the same JSON without building anything, so that
 * references can be loaded beforehand.
 */
#include "engine/assets/node_file.h"

#include "base/Guard.h"
#include "engine/engine.h"
#include "engine/render/renderer.h"

#include <stdexcept>

namespace engine {
namespace {

constexpr int kDeepest = 200;  // levels of nodes: limits the recursion

// The stored fields of a node, except its components and children.
struct NodeFields {
  std::string name, tag, use;
  int layer = 0;
  bool active = true;
  Vec3 pos, scale = kOne;
  Quat rot;

  static void Describe(auto& v) {
    v("name", &NodeFields::name);
    v("tag", &NodeFields::tag);
    v("use", &NodeFields::use);
    v("layer", &NodeFields::layer);
    v("active", &NodeFields::active);
    v("pos", &NodeFields::pos);
    v("rot", &NodeFields::rot);
    v("scale", &NodeFields::scale);
  }
};

// Calls `each(name, fields, index)` for the stored components; several of one class are stored as an array.
template <class F> void ForComponents(const FieldInput& node, F&& each) {
  const nlohmann::json* components = node.Member("components");
  if (!components) return;
  for (const auto& [name, stored] : components->items()) {
    if (!stored.is_array())
      each(name, stored, 0);
    else
      for (std::size_t i = 0; i < stored.size(); ++i) each(name, stored[i], i);
  }
}

void FindNodeAssets(const FieldInput& node, std::vector<AssetReference>& references, int depth = 0) {
  if (const nlohmann::json* use = node.Member("use")) node.Of(*use).AddReference(NodeTemplate::kKind, references);
  ForComponents(node, [&](const std::string& name, const nlohmann::json& fields, std::size_t) {
    if (const ComponentType* type = FindComponentType(name)) type->findAssets(node.Of(fields), references);
  });
  const nlohmann::json* children = node.Member("children");
  if (!children || depth == kDeepest) return;
  for (const nlohmann::json& child : *children) FindNodeAssets(node.Of(child), references, depth + 1);
}

// Fields may link to any node of the file, so all nodes are created before the first field is read.
class Builder {
public:
  explicit Builder(const FieldScope& scope) : scope_(scope) {}

  Ref<Node> Build(const nlohmann::json& stored) {
    scope_.root = Make(stored, {}, 0);
    // Each component has its own `Guard`, so one with bad fields doesn't keep the others from
    // being read. `unread_` points into `stored`, which must outlive this loop.
    for (const auto& [component, fields] : unread_)
      Guard(scope_.file, [&] {
        const FieldInput in(*fields, scope_);
        if (const nlohmann::json* enabled = in.Member("enabled")) component->SetEnabled(enabled->get<bool>());
        component->Type().read(*component, in);
      });
    return scope_.root;
  }

private:
  Ref<Node> Make(const nlohmann::json& stored, Ref<Node> parent, int depth) {
    const FieldInput in(stored, scope_);
    Ref<Node> node;
    // A `use` that throws leaves a plain node in its place, without the stored fields, components
    // and children, so that the rest of the tree can still be built.
    const bool valid = Guard(scope_.file, [&] { node = CloneUsed(in, parent); });
    if (!node) node = parent ? Node::New({}, parent) : Node::NewTemplate();
    if (!valid) return node;
    // An error in the node's own fields skips its components and children, but the node stays and
    // its siblings go on.
    Guard(scope_.file, [&] {
      ReadNode(in, *node);
      ForComponents(in, [&](const std::string& name, const nlohmann::json& fields, std::size_t index) {
        const ComponentType* type = FindComponentType(name);
        if (type)
          unread_.emplace_back(ComponentAt(*node, *type, index), &fields);
        else if (unknown_.insert(name).second)
          ReportException(scope_.file, "unknown component \"" + name + "\"");
      });
      const nlohmann::json* children = in.Member("children");
      // The root has depth 0, so a node at depth 200 may exist but may not have a `children`
      // member, even an empty one.
      if (children && depth == kDeepest) throw std::runtime_error("nodes lie too deep in each other");
      if (children)
        for (const nlohmann::json& child : *children) Make(child, node, depth + 1);
    });
    return node;
  }

  // Templates are built on demand, which is how a cycle shows: when A uses B and B uses A, `Root`
  // of A leads to `Root` of B and back to `Root` of A, which throws. The `Guard` in `Make` catches
  // that, so B gets a plain node there.
  Ref<Node> CloneUsed(const FieldInput& in, Ref<Node> parent) {
    const nlohmann::json* use = in.Member("use");
    if (!use) return {};
    const auto used = std::static_pointer_cast<NodeTemplate>(in.Of(*use).LoadAsset(NodeTemplate::kKind));
    if (!used) return {};
    return parent ? Clone(*used->Root(), parent) : CloneTemplate(*used->Root());
  }

  static void ReadNode(const FieldInput& in, Node& node) {
    // Starts from the node's present values, so that members missing from the JSON keep what a
    // cloned template has set. With {"use": "Common/Models/Wheel", "pos": [-1, 0, 0]} the position
    // changes and the scale stays the wheel's.
    NodeFields fields{
        node.name,           node.tag, {}, node.Layer(), node.ActiveSelf(), node.LocalPosition(), node.LocalScale(),
        node.LocalRotation()};
    // `Make` handles these two itself; naming them keeps `ReportUnknown` from listing them. `use`
    // is among the `NodeFields` for the same reason, as its value isn't used here.
    ReadVisitor<NodeFields> read{in, fields, {"components", "children"}};
    NodeFields::Describe(read);
    in.ReportUnknown(read.known);
    node.name = fields.name;
    node.tag = fields.tag;
    node.SetLayer(fields.layer);
    node.SetActive(fields.active);
    node.SetLocalPose(fields.pos, fields.rot);
    node.SetLocalScale(fields.scale);
  }

  // The node may already have the component from a template that it uses.
  static Component* ComponentAt(Node& node, const ComponentType& type, std::size_t index) {
    // `index` counts down only at components of the same class. With index 1 and two such
    // components, the first lowers it to 0 and the second is returned; with only one, a new
    // component is added.
    for (Component* component : node.Components())
      if (&component->Type() == &type && index-- == 0) return component;
    return node.Add(type).get();
  }

  FieldScope scope_;
  std::vector<std::pair<Component*, const nlohmann::json*>> unread_;
  std::set<std::string> unknown_;  // component names that were already reported
};

}  // namespace

void NodeFile::Read(const nlohmann::json& value, const std::function<void(const FieldInput& in)>& read) const {
  // `open` keeps the store alive during the call. The scope lives on this stack, so `read` must
  // not keep its input.
  const auto open = store.lock();
  const FieldScope scope{place, open ? *open : assets::Store(), {}};
  read({value, scope});
}

void NodeFile::FindAssets(std::vector<AssetReference>& references) const {
  Read(content, [&](const FieldInput& in) { FindNodeAssets(in, references); });
}

Ref<Node> NodeFile::Build() const {
  Ref<Node> root;
  Read(content, [&](const FieldInput& in) { root = Builder(in.Scope()).Build(content); });
  return root;
}

// ---- templates

namespace {
std::shared_ptr<Asset> LoadTemplate(const AssetFile& file) {
  return std::make_shared<NodeTemplate>(std::make_unique<NodeFile>(ParseJson(file.bytes), file));
}
std::shared_ptr<Asset> DamagedTemplate() { return std::make_shared<NodeTemplate>(std::unique_ptr<NodeFile>()); }

Ref<Node> MakeDamaged() {
  const Ref<Node> node = Node::NewTemplate();
  const Ref<MeshRenderer> renderer = node->Add<MeshRenderer>();
  renderer->mesh = std::static_pointer_cast<Mesh>(Mesh::kKind.placeholder());
  renderer->materials = {std::static_pointer_cast<Material>(Material::kKind.placeholder())};
  return node;
}
}  // namespace

constinit const AssetKind NodeTemplate::kKind{"template", {".node.json"}, &LoadTemplate, &DamagedTemplate};

NodeTemplate::NodeTemplate(std::unique_ptr<NodeFile> file) : file_(std::move(file)) {}
NodeTemplate::NodeTemplate(Ref<Node> root) : root_(root) {}

NodeTemplate::~NodeTemplate() {
  if (Engine::Exists()) DestroyNow(root_);
}

void NodeTemplate::FindAssets(std::vector<AssetReference>& references) const {
  if (file_) file_->FindAssets(references);
}

Ref<Node> NodeTemplate::Root() {
  if (root_) return root_;
  if (building_) throw std::runtime_error("the template \"" + name + "\" uses itself");
  building_ = true;
  root_ = file_ ? file_->Build() : MakeDamaged();
  if (root_->name.empty()) root_->name = name;
  // From here on `FindAssets` adds nothing. The JSON had to stay until now, because `Builder`
  // points into it.
  file_.reset();
  building_ = false;
  return root_;
}

}  // namespace engine
