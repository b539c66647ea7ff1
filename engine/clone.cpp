/*
 * Copies a node tree in two passes. The first creates every node and component, and the second
 * walks the original and the copy side by side to take over the stored fields. A link into the
 * original tree is turned into a way of child indices, which is then followed from the root of the
 * copy. All of this pairs things by position, so nothing may add, remove or reorder children or
 * components before the second pass is done.
 */
#include "engine/engine.h"
#include "engine/node.h"

#include <algorithm>

namespace engine {

// Creates all nodes and components; CopyFields follows, since fields may link to any node of the tree.
Node* Node::CopyTree(Node* parent) const {
  Node* copy = new Node;
  copy->name = name;
  copy->layer_ = layer_;
  copy->tag = tag;
  copy->active_ = active_;
  copy->position_ = position_;
  copy->rotation_ = rotation_;
  copy->scale_ = scale_;
  copy->Link(parent, nullptr);
  for (const Component* component : components_) copy->Attach(component->Type().create(), component->Type());
  for (const Node* child : children_) child->CopyTree(copy);
  return copy;
}

void Node::CopyFields(const Node& from, const NodeLinks& links) {
  for (std::size_t i = 0; i < components_.size(); ++i) {
    // Set directly and not through SetEnabled, so that no hook runs on a half-filled copy.
    components_[i]->enabled_ = from.components_[i]->enabled_;
    components_[i]->Type().copy(*components_[i], *from.components_[i], links);
  }
  for (std::size_t i = 0; i < children_.size(); ++i) children_[i]->CopyFields(*from.children_[i], links);
}

Ref<Node> CloneTemplate(const Node& original) {
  Node* copy = original.CopyTree(nullptr);
  copy->CopyFields(original, {original, *copy});
  return copy;
}

Ref<Node> Clone(const Node& original, Ref<Node> parent) {
  Ref<Node> copy = CloneTemplate(original);
  copy->SetParent(parent, Keep::Local);  // only now do its components wake up
  return copy;
}

// ---- NodeLinks

Ref<Node> NodeLinks::Of(const Ref<Node>& node) const {
  if (!node || !node->IsBelow(from_)) return node;
  // Filled from the node upwards and read from the back. For child 2 of the root's child 0 it
  // holds {2, 0}, so the second loop goes to child 0 first and then to its child 2.
  std::vector<int> way;
  for (Node* step = node.get(); step != &from_; step = step->Parent().get()) way.push_back(step->SiblingIndex());
  Node* copy = &to_;
  for (; !way.empty(); way.pop_back()) copy = copy->Children()[std::size_t(way.back())];
  return copy;
}

Component* NodeLinks::Of(Component* component) const {
  if (!component) return nullptr;
  const Ref<Node> node = Of(Ref<Node>(&component->Node()));
  // A node can have several components of one class, so the position in the list identifies the
  // counterpart. For a component outside the tree the node stays the same, and so this finds the
  // component itself.
  const auto from = component->Node().Components();
  const auto index = std::size_t(std::ranges::find(from, component) - from.begin());
  return node->Components()[index];
}

}  // namespace engine
