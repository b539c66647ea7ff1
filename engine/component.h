#pragma once

#include "engine/fields.h"
#include "engine/object.h"

#include <memory>
#include <string_view>
#include <type_traits>

namespace engine {

class Component;

// Type information of a component class. One constant per class; its address identifies the class.
struct ComponentType {
  std::string_view name;  // as scene files write it
  std::unique_ptr<Component> (*create)();
  bool updates, lateUpdates;  // whether the class has the hook at all: the others cost nothing per frame
  // Copies and loads its stored fields: from a file, from another component of the class; and lists the assets that a
  // file refers to.
  void (*read)(Component& component, const FieldInput& in);
  void (*copy)(Component& component, const Component& from, const NodeLinks& links);
  void (*findAssets)(const FieldInput& in, std::vector<AssetReference>& references);
};

// Behaviour of a node. Derive, override the hooks you need, and name stored fields once:
//
//   struct BunkerBroken : Component {
//     static constexpr std::string_view kName = "BunkerBroken";
//     int mInstanceID = -1;
//     static void Describe(auto& v) { v("mInstanceID", &BunkerBroken::mInstanceID); }
//     void OnStart() override;
//   };
//   …
//   RegisterComponent<BunkerBroken>();   // in the subject's register function, if scene files use it
//
// Components on inactive nodes don't run: the first hook is called when the node first becomes active. Hooks may add
// and destroy anything, including themselves. Exceptions are reported, and the frame continues.
class Component : public Object {
public:
  virtual void OnAwake() {}
  virtual void OnEnable() {}
  virtual void OnStart() {}       // before its first update
  virtual void OnUpdate() {}      // each frame, in order of creation
  virtual void OnLateUpdate() {}  // after every update and routine
  virtual void OnDisable() {}
  virtual void OnDestroy() {}  // managers that this class uses may be gone by now

  class Node& Node() const { return *node_; }
  const ComponentType& Type() const { return *type_; }

  bool Enabled() const { return enabled_; }
  void SetEnabled(bool enabled);
  bool Running() const { return running_; }  // enabled, on an active node

private:
  friend class engine::Node;
  friend class Engine;
  friend void DestroyNow(Ref<Object> object);
  void Wake();  // runs the hooks that are due now that the node is active
  void Sleep();
  void RunEndHooks();

  class Node* node_ = nullptr;
  const ComponentType* type_ = nullptr;
  bool enabled_ = true, awake_ = false, running_ = false, started_ = false;
};

namespace detail {
// Whether C overrides a hook: the address of an inherited member keeps the base's type.
template <class C> constexpr bool kUpdates = !std::is_same_v<decltype(&C::OnUpdate), void (Component::*)()>;
template <class C> constexpr bool kLateUpdates = !std::is_same_v<decltype(&C::OnLateUpdate), void (Component::*)()>;

template <class C> constexpr std::string_view NameOf() {
  if constexpr (requires { C::kName; })
    return C::kName;
  else
    return {};
}
template <class C> std::unique_ptr<Component> Create() { return std::make_unique<C>(); }
template <class C> void Read(Component& component, const FieldInput& in) {
  ReadVisitor<C> visitor{in, static_cast<C&>(component), {"enabled"}};
  if constexpr (Described<C>) C::Describe(visitor);
  in.ReportUnknown(visitor.known);
}
template <class C> void Copy(Component& component, const Component& from, const NodeLinks& links) {
  CopyVisitor<C> visitor{static_cast<const C&>(from), static_cast<C&>(component), links};
  if constexpr (Described<C>) C::Describe(visitor);
}
}  // namespace detail

template <class C> inline constexpr ComponentType kComponentType{
    detail::NameOf<C>(), &detail::Create<C>, detail::kUpdates<C>, detail::kLateUpdates<C>,
    &detail::Read<C>,    &detail::Copy<C>,   &FindAssets<C>};

// Scene files name components by text. Each subject registers its own from its register function.
void RegisterComponent(const ComponentType& type);
template <class C> void RegisterComponent() { RegisterComponent(kComponentType<C>); }
const ComponentType* FindComponentType(std::string_view name);

}  // namespace engine
