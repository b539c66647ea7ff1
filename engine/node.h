#pragma once

#include "engine/component.h"
#include "engine/math/types.h"
#include "engine/object.h"

#include <concepts>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace engine {

struct Scene;

enum class Keep { World, Local };    // which pose stays when the parent changes
enum class Include { Active, All };  // whether a search sees inactive nodes

// An object of a scene and its place in it. Nodes form trees. A root belongs to a scene or to none: a tree without a
// scene is a template, whose components don't run.
//
// The world pose is computed on demand and cached until the node or an ancestor moves.
class Node final : public Object {
public:
  // A new node below `parent`, or at the root of the active scene.
  static Ref<Node> New(std::string name = {}, Ref<Node> parent = {});
  // A new root outside any scene.
  static Ref<Node> NewTemplate(std::string name = {});

  std::string tag;

  int Layer() const { return layer_; }  // 0 … 31; filters cameras and physics queries
  void SetLayer(int layer);             // those of its children stay

  // Tree. Children keep their order.
  Ref<Node> Parent() const { return parent_; }
  void SetParent(Ref<Node> parent, Keep keep = Keep::World);
  std::span<Node* const> Children() const { return children_; }  // valid until the tree changes
  Ref<Node> Child(std::size_t index) const { return index < children_.size() ? children_[index] : nullptr; }
  int SiblingIndex() const;
  void SetSiblingIndex(int index);        // clamped to the siblings there are
  bool IsBelow(const Node& other) const;  // or the node itself
  engine::Scene* Scene() const;           // null in a template
  Node& Root();

  bool ActiveSelf() const { return active_; }
  bool Active() const { return activeInTree_; }  // with all above it, in a scene
  void SetActive(bool active);

  // Pose against the parent.
  Vec3 LocalPosition() const { return position_; }
  Quat LocalRotation() const { return rotation_; }
  Vec3 LocalEuler() const { return ToEuler(rotation_); }
  Vec3 LocalScale() const { return scale_; }
  void SetLocalPosition(Vec3 position) {
    position_ = position;
    Moved();
  }
  void SetLocalRotation(Quat rotation) {
    rotation_ = rotation;
    Moved();
  }
  void SetLocalEuler(Vec3 degrees) { SetLocalRotation(FromEuler(degrees)); }
  void SetLocalScale(Vec3 scale) {
    scale_ = scale;
    Moved();
  }
  void SetLocalPose(Vec3 position, Quat rotation) {
    position_ = position;
    rotation_ = rotation;
    Moved();
  }

  // Pose in the world.
  const Mat4& ToWorld() const;
  Vec3 Position() const { return ToWorld().Column(3); }
  Quat Rotation() const;
  Vec3 Euler() const { return ToEuler(Rotation()); }
  Vec3 WorldScale() const;  // of the axes; exact unless turned nodes below are stretched unevenly
  void SetPosition(Vec3 position);
  void SetRotation(Quat rotation);
  void SetEuler(Vec3 degrees) { SetRotation(FromEuler(degrees)); }
  void SetPose(Vec3 position, Quat rotation) {
    SetPosition(position);
    SetRotation(rotation);
  }
  Vec3 Right() const { return Rotation() * kRight; }
  Vec3 Up() const { return Rotation() * kUp; }
  Vec3 Forward() const { return Rotation() * kForward; }
  Vec3 PointToWorld(Vec3 local) const { return TransformPoint(ToWorld(), local); }
  Vec3 PointToLocal(Vec3 world) const { return TransformPoint(Inverse(ToWorld()), world); }
  Vec3 DirectionToWorld(Vec3 local) const { return Rotation() * local; }
  Vec3 DirectionToLocal(Vec3 world) const { return Inverse(Rotation()) * world; }
  void LookAt(Vec3 point, Vec3 up = kUp) { SetRotation(LookRotation(point - Position(), up)); }

  // Increases whenever the world pose may have changed: compare it to see whether derived data is outdated.
  std::uint32_t Revision() const { return revision_; }

  // After this, `Engine::TakeMoved` reports when the node's world pose or layer has changed.
  void Watch() {
    watched_ = true;
    ToWorld();
  }

  // Components, in the order in which they were added.
  template <std::derived_from<Component> C> Ref<C> Add() {
    return static_cast<C*>(Attach(std::make_unique<C>(), kComponentType<C>));
  }
  Ref<Component> Add(const ComponentType& type) { return Attach(type.create(), type); }
  template <class C> Ref<C> Get() const {
    for (const auto& component : components_)
      if (auto* found = dynamic_cast<C*>(component)) return found;
    return {};
  }
  template <class C> Ref<C> GetOrAdd() {
    Ref<C> found = Get<C>();
    return found ? found : Add<C>();
  }
  std::span<Component* const> Components() const { return components_; }  // valid until one is added or destroyed

  // All of a class on this node and below it: parents before children, siblings in order.
  template <class C> void Collect(std::vector<Ref<C>>& found, Include include = Include::Active) const {
    if (include == Include::Active && !activeInTree_) return;
    for (Component* component : components_)
      if (auto* one = dynamic_cast<C*>(component)) found.push_back(one);
    for (const Node* child : children_) child->Collect(found, include);
  }
  template <class C> Ref<C> GetBelow(Include include = Include::Active) const {
    if (include == Include::Active && !activeInTree_) return {};
    if (Ref<C> own = Get<C>()) return own;
    for (const Node* child : children_)
      if (Ref<C> found = child->GetBelow<C>(include)) return found;
    return {};
  }

private:
  friend class Engine;
  friend void DestroyNow(Ref<Object> object);
  friend class Component;
  friend Ref<Node> CloneTemplate(const Node& original);
  Node() = default;
  Node* CopyTree(Node* parent) const;
  void CopyFields(const Node& from, const NodeLinks& links);
  Component* Attach(std::unique_ptr<Component> component, const ComponentType& type);
  void Moved();
  void Link(Node* parent, engine::Scene* scene);
  void Unlink();
  void RefreshActive();  // after the node's flag, parent or scene changed
  static void RefreshActive(std::span<Node* const> nodes);
  void MarkActive(std::vector<Node*>& changed);
  // The end of a whole tree: first all hooks, then all handles.
  void End();
  void RunEndHooks();
  void EndAll();

  Node* parent_ = nullptr;
  engine::Scene* scene_ = nullptr;  // of a root
  std::vector<Node*> children_;
  std::vector<Component*> components_;
  int layer_ = 0;
  Vec3 position_, scale_ = kOne;
  Quat rotation_;
  mutable Mat4 world_;
  mutable bool stale_ = true;  // world_ must be computed again
  bool active_ = true, activeInTree_ = false, watched_ = false, ending_ = false;
  std::uint32_t revision_ = 0;
};

// A copy of the node with all below it, under `parent` or at the root of the active scene. Stored fields are copied,
// meshes and materials shared; links inside the tree lead to the copies.
Ref<Node> Clone(const Node& original, Ref<Node> parent = {});
Ref<Node> CloneTemplate(const Node& original);  // outside any scene

// Search by name, depth first, parents before children. A name may be a path: "Body/Turret".
Ref<Node> FindBelow(const Node& root, std::string_view name, Include include = Include::All);
Ref<Node> FindInTree(Node& root, std::string_view name, Include include = Include::All);  // the root counts too
void FindAllBelow(const Node& root, std::string_view part, std::vector<Ref<Node>>& found,
                  Include include = Include::All);
// In all loaded scenes; sees active nodes only.
Ref<Node> Find(std::string_view name);

}  // namespace engine
