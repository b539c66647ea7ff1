/*
 * Finds component classes by name and moves components through their life. Wake and Sleep compare
 * the flags with what is due, so that repeated calls run no hook twice, and Wake enters the
 * component in the engine's lists, which Engine::Step goes through. Destroy only queues an object,
 * while DestroyNow runs its end hooks and leaves the memory to the engine.
 */
#include "engine/component.h"

#include "base/Guard.h"
#include "engine/engine.h"

#include <map>

namespace engine {
namespace {
struct ComponentTypes {
  std::map<std::string_view, const ComponentType*> byName;
};
}  // namespace

// A second type of the same name replaces the first.
void RegisterComponent(const ComponentType& type) { Module<ComponentTypes>().byName[type.name] = &type; }

const ComponentType* FindComponentType(std::string_view name) {
  const auto& types = Module<ComponentTypes>().byName;
  const auto found = types.find(name);
  return found == types.end() ? nullptr : found->second;
}

void Component::SetEnabled(bool enabled) {
  enabled_ = enabled;
  if (!node_->Active()) return;
  if (enabled)
    Wake();
  else
    Sleep();
}

void Component::Wake() {
  Engine& engine = Engine::Current();
  // Happens even for a disabled component, which gets OnAwake but no OnEnable.
  if (!awake_) {
    awake_ = true;
    if (type_->updates) engine.updating_.push_back(this);
    if (type_->lateUpdates) engine.lateUpdating_.push_back(this);
    Guard(type_->name, [this] { OnAwake(); });
  }
  // Tested after OnAwake, since that hook may disable the component, deactivate the node or have
  // woken the component already.
  if (running_ || !enabled_ || !node_->Active()) return;
  running_ = true;
  // A component that sleeps and wakes before its start is listed twice; RunStarts skips the second
  // entry.
  if (!started_) engine.starting_.push_back(this);
  Guard(type_->name, [this] { OnEnable(); });
}

void Component::Sleep() {
  if (!running_) return;
  running_ = false;
  Guard(type_->name, [this] { OnDisable(); });
}

void Component::RunEndHooks() {
  Sleep();
  if (!awake_) return;
  awake_ = false;
  Guard(type_->name, [this] { OnDestroy(); });
}

void DestroyNow(Ref<Object> object) {
  if (!object) return;
  if (Ref<Node> node = RefCast<Node>(object)) return node->End();
  Component& component = static_cast<Component&>(*object);
  component.RunEndHooks();
  std::erase(component.node_->components_, &component);
  if (!component.Alive()) return;  // its own hook destroyed it
  component.EndLife();
  // From here `ended_` owns the component. The memory stays until FreeDestroyed, because the
  // engine's lists still point to it.
  Engine::Current().ended_.emplace_back(&component);
}

void Destroy(Ref<Object> object) {
  if (object) Engine::Current().destroying_.push_back(std::move(object));
}

}  // namespace engine
