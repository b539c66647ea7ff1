/*
 * Keeps the tree of nodes: their links, transforms, active state, components, end and search by
 * name. A linked node is listed either in its parent's children or, as a root, in its scene's
 * roots. A change of place marks the world matrices below as stale, and ToWorld() rebuilds them
 * when next asked. A change of activity first updates the flags of the whole subtree, then wakes
 * or puts to sleep the components. End() runs the end hooks while the tree is intact, unlinks the
 * node and passes the subtree to the engine's list of ended objects.
 */
#include "engine/node.h"

#include "engine/engine.h"

#include <algorithm>

namespace engine {

Ref<Node> Node::New(std::string name, Ref<Node> parent) {
  Engine& engine = Engine::Current();
  Node* node = new Node;
  node->name = std::move(name);
  // Link() ignores the scene if there is a parent.
  node->Link(parent.get(), engine.activeScene ? engine.activeScene : &engine.persistent);
  if (parent) node->layer_ = parent->layer_;
  // Set directly: there are no components to wake yet.
  node->activeInTree_ = !parent || parent->activeInTree_;
  return node;
}

// Belongs to no scene, so MarkActive() counts it as inactive until SetParent() puts it into a
// tree.
Ref<Node> Node::NewTemplate(std::string name) {
  Node* node = new Node;
  node->name = std::move(name);
  return node;
}

// ---- Node: parent and children

void Node::Link(Node* parent, engine::Scene* scene) {
  parent_ = parent;
  // Only roots store their scene; Scene() climbs to the root for it, so moving a subtree needs no
  // update below.
  scene_ = parent ? nullptr : scene;
  if (parent) {
    parent->children_.push_back(this);
  } else if (scene) {
    scene->roots.push_back(this);
  }
}

void Node::Unlink() {
  if (parent_)
    std::erase(parent_->children_, this);
  else if (scene_)
    std::erase(scene_->roots, this);
  parent_ = nullptr;
  scene_ = nullptr;
}

void Node::SetParent(Ref<Node> parent, Keep keep) {
  Node* to = parent.get();
  // IsBelow() counts a node as below itself, so this also refuses the node as its own parent.
  if (to && to->IsBelow(*this)) throw std::logic_error("a node can't stand below itself: " + name);
  // The world values must be read now, while the old parent still applies.
  if (keep == Keep::World) {
    const Vec3 position = Position(), scale = WorldScale();
    const Quat rotation = Rotation();
    const Vec3 above = to ? to->WorldScale() : kOne;
    // A world scale of 6 under a parent scale of 2 becomes 3. A parent scale of 0 can't be divided
    // out, so the world scale is kept as it is.
    const auto part = [](float a, float b) { return b == 0 ? a : a / b; };
    scale_ = {part(scale.x, above.x), part(scale.y, above.y), part(scale.z, above.z)};
    position_ = to ? to->PointToLocal(position) : position;
    rotation_ = to ? Inverse(to->Rotation()) * rotation : rotation;
  }
  // Read before Unlink(), which clears it.
  engine::Scene* scene = Scene();
  Unlink();
  // The scene matters only for a node that becomes a root: it stays in its scene, and one without
  // a scene goes to the active scene.
  Link(to, scene ? scene : Engine::Current().activeScene);
  Moved();
  RefreshActive();
}

int Node::SiblingIndex() const {
  // A node without parent and scene searches its own children, doesn't find itself and gets 0.
  const auto& siblings = parent_ ? parent_->children_ : scene_ ? scene_->roots : children_;
  const auto found = std::ranges::find(siblings, this);
  return found == siblings.end() ? 0 : int(found - siblings.begin());
}

void Node::SetSiblingIndex(int index) {
  if (!parent_ && !scene_) return;
  auto& siblings = parent_ ? parent_->children_ : scene_->roots;
  // Removed first, so the index counts the remaining siblings: in a, b, c, moving a to 1 gives b,
  // a, c.
  std::erase(siblings, this);
  siblings.insert(siblings.begin() + Clamp(index, 0, int(siblings.size())), this);
}

bool Node::IsBelow(const Node& other) const {
  for (const Node* node = this; node; node = node->parent_)
    if (node == &other) return true;
  return false;
}

Node& Node::Root() {
  Node* node = this;
  while (node->parent_) node = node->parent_;
  return *node;
}

engine::Scene* Node::Scene() const { return const_cast<Node*>(this)->Root().scene_; }

void Node::SetLayer(int layer) {
  // A watched node is reported for a new layer through the same list as for a move.
  if (std::exchange(layer_, layer) != layer && watched_) Engine::Current().moved_.push_back(this);
}

// ---- Node: position, rotation, scale

void Node::Moved() {
  if (stale_) return;  // all descendants are stale too, since a child's ToWorld() calls its parent's
  stale_ = true;
  // Several moves without a ToWorld() between them count as one.
  ++revision_;
  if (watched_) Engine::Current().moved_.push_back(this);
  for (Node* child : children_) child->Moved();
}

const Mat4& Node::ToWorld() const {
  if (stale_) {
    world_ = Compose(position_, rotation_, scale_);
    // The local matrix stands on the right because it acts first. The climb ends at the first
    // ancestor that isn't stale.
    if (parent_) world_ = parent_->ToWorld() * world_;
    stale_ = false;
  }
  return world_;
}

// Multiplies the rotations themselves, since the axes of the world matrix also contain scale.
Quat Node::Rotation() const { return parent_ ? parent_->Rotation() * rotation_ : rotation_; }

// Multiplies the scales axis by axis and leaves out the rotations between the nodes.
Vec3 Node::WorldScale() const {
  Vec3 scale = scale_;
  for (const Node* node = parent_; node; node = node->parent_) scale = Scale(scale, node->scale_);
  return scale;
}

void Node::SetPosition(Vec3 position) { SetLocalPosition(parent_ ? parent_->PointToLocal(position) : position); }
void Node::SetRotation(Quat rotation) {
  // Normalizing keeps rounding errors from adding up over many calls.
  SetLocalRotation(parent_ ? Normalize(Inverse(parent_->Rotation()) * rotation) : rotation);
}

// ---- Node: active and inactive

void Node::SetActive(bool active) {
  // The node's own switch; whether it is active in the tree also depends on its ancestors.
  active_ = active;
  RefreshActive();
}

void Node::RefreshActive() {
  Node* const self = this;
  RefreshActive({&self, 1});
}

// Sets all flags before the first hook, so that each hook finds the other nodes in their new state. Hooks may change
// anything: destroyed objects stay in memory until the end of the frame, so the pointers remain valid, and the node's
// current flag decides which hook is called.
void Node::RefreshActive(std::span<Node* const> nodes) {
  std::vector<Node*> changed;
  for (Node* node : nodes) node->MarkActive(changed);
  for (Node* node : changed)
    for (std::size_t i = 0; i < node->components_.size(); ++i)
      if (node->activeInTree_)
        node->components_[i]->Wake();
      else
        node->components_[i]->Sleep();
}

void Node::MarkActive(std::vector<Node*>& changed) {
  const bool now = active_ && !ending_ && (parent_ ? parent_->activeInTree_ : scene_ != nullptr);
  // Nothing below can change either, since children look only at this flag and their own state.
  if (now == activeInTree_) return;
  activeInTree_ = now;
  // Parents come before their children, and so do their hooks.
  changed.push_back(this);
  for (Node* child : children_) child->MarkActive(changed);
}

// ---- Node: components and destruction

Component* Node::Attach(std::unique_ptr<Component> made, const ComponentType& type) {
  // The node holds the component by plain pointer until EndAll() hands it on.
  Component* component = made.release();
  component->node_ = this;
  component->type_ = &type;
  component->name = name;
  // Listed before it wakes, so that its hook already finds it on the node.
  components_.push_back(component);
  if (activeInTree_) component->Wake();
  return component;
}

void Node::RunEndHooks() {
  ending_ = true;
  // Index loops again, since hooks may add components or children.
  for (std::size_t i = 0; i < components_.size(); ++i) components_[i]->RunEndHooks();
  for (std::size_t i = 0; i < children_.size(); ++i) children_[i]->RunEndHooks();
}

void Node::EndAll() {
  auto& ended = Engine::Current().ended_;
  for (Component* component : components_) {
    component->EndLife();
    ended.emplace_back(component);
  }
  // Children go into the list before their parent. Links inside the subtree stay as they are.
  for (Node* child : children_) child->EndAll();
  EndLife();
  ended.emplace_back(this);
}

void Node::End() {
  // A repeated call, such as one from the node's own end hook, does nothing.
  if (!Alive() || ending_) return;
  RefreshActive();
  RunEndHooks();
  // Only the top node leaves a list, and only after the hooks, which can still reach its parent.
  Unlink();
  EndAll();
}

// ---- Searching nodes

namespace {
bool Seen(const Node& node, Include include) { return include == Include::All || node.Active(); }

// Depth first: a match deep below the first child wins over the second child. A node that isn't
// seen hides all below it.
Ref<Node> FindOne(const Node& root, std::string_view name, Include include) {
  for (Node* child : root.Children()) {
    if (!Seen(*child, include)) continue;
    if (child->name == name) return child;
    if (Ref<Node> found = FindOne(*child, name, include)) return found;
  }
  return {};
}

// Follows the rest of a path from child to child.
Ref<Node> Follow(Ref<Node> node, std::string_view path, Include include) {
  while (node && !path.empty()) {
    const std::string_view name = path.substr(0, path.find('/'));
    // Drops the name and its slash; the last name has no slash, hence the minimum.
    path.remove_prefix(std::min(path.size(), name.size() + 1));
    const auto children = node->Children();
    const auto found = std::ranges::find_if(children, [&](Node* c) { return c->name == name && Seen(*c, include); });
    node = found == children.end() ? nullptr : *found;
  }
  return node;
}

}  // namespace

Ref<Node> FindBelow(const Node& root, std::string_view name, Include include) {
  const std::size_t slash = name.find('/');
  if (slash == std::string_view::npos) return FindOne(root, name, include);
  // For "tank/gun", finds the first "tank" at any depth, then "gun" among its direct children.
  // Other nodes named "tank" aren't tried.
  return Follow(FindOne(root, name.substr(0, slash), include), name.substr(slash + 1), include);
}

// Appends to `found` without clearing it, parents before children. An empty `part` matches every
// name.
void FindAllBelow(const Node& root, std::string_view part, std::vector<Ref<Node>>& found, Include include) {
  for (Node* child : root.Children()) {
    if (!Seen(*child, include)) continue;
    if (child->name.find(part) != std::string::npos) found.emplace_back(child);
    FindAllBelow(*child, part, found, include);
  }
}

Ref<Node> FindInTree(Node& root, std::string_view name, Include include) {
  const std::string_view first = name.substr(0, name.find('/'));
  name.remove_prefix(std::min(name.size(), first.size() + 1));
  // Unlike in FindBelow(), the root itself may match the first name.
  return Follow(root.name == first ? &root : FindOne(root, first, include), name, include);
}

// Looks only at active nodes, scene by scene, and at the persistent nodes last.
Ref<Node> Find(std::string_view name) {
  const auto among = [name](const std::vector<Node*>& roots) -> Ref<Node> {
    for (Node* root : roots)
      if (Ref<Node> found = root->Active() ? FindInTree(*root, name, Include::Active) : nullptr) return found;
    return {};
  };
  Engine& engine = Engine::Current();
  for (const auto& scene : engine.scenes)
    if (Ref<Node> found = among(scene->roots)) return found;
  return among(engine.persistent.roots);
}

}  // namespace engine
