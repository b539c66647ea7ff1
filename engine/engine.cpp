/*
 * Drives the frame and decides when objects start, end and are freed. Step runs the phases in a
 * fixed order, with the component hooks between them, and ends queued objects near the end of the
 * frame. Ended objects keep their memory until FreeDestroyed has taken them out of the lists of
 * plain pointers. Other threads hand in work through a locked list that the next Step empties. One
 * engine is current at a time, and Aside exchanges it together with the pointers and posted work
 * that belong to it.
 */
#include "engine/engine.h"

#include "base/Guard.h"
#include "engine/several.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <numeric>

namespace engine {
namespace {

Engine* sCurrent = nullptr;

// Its address identifies the thread. Without the alignment, about one build in several hundred gives a program that
// can't start: mold 1.10 ends the area that becomes read-only at this byte, which may be just before a page boundary.
alignas(64) thread_local constinit char tThread = 0;
// Atomic, since other threads read it in MainThread::Current. It keeps its value when the engine
// goes.
constinit std::atomic<const char*> sMainThread = nullptr;

struct Posted {
  std::mutex lock;
  std::vector<std::function<void()>> work;
};
// Never freed, since threads may post after the engine is destroyed or while the program exits.
Posted& PostedWork() {
  static Posted& posted = *new Posted;
  return posted;
}

// A pointer outside the engine that belongs to the current one. `swap` gets the value to put in
// and returns the one to keep.
struct EnginePointer {
  void* where;
  SwapPointer swap;
};
std::vector<EnginePointer>& EnginePointers() {
  static std::vector<EnginePointer> all;
  return all;
}

void RunPosted() {
  std::vector<std::function<void()>> work;
  {
    // Held only while the list is taken. Work may therefore post more work without a deadlock, and
    // that runs in the next frame.
    std::scoped_lock hold(PostedWork().lock);
    work.swap(PostedWork().work);
  }
  for (const auto& step : work) Guard("MainThread.Post", step);
}

}  // namespace

Engine::Engine() {
  if (sCurrent) throw std::logic_error("there is an engine already");
  sCurrent = this;
  sMainThread = &tThread;
  scenes.push_back(std::make_unique<Scene>());
  activeScene = scenes.back().get();
}

Engine::~Engine() {
  while (!scenes.empty()) Unload(*scenes.back());
  Clear(persistent);
  FreeDestroyed();
  // Modules go after the nodes, so that end hooks and destructors above can still use them. The
  // second FreeDestroyed takes what ended while the modules went.
  modules_.Clear();
  FreeDestroyed();
  std::scoped_lock hold(PostedWork().lock);
  // Work left here would otherwise run in the next engine.
  PostedWork().work.clear();
  sCurrent = nullptr;
}

Engine& Engine::Current() {
  if (!sCurrent) throw std::logic_error("the engine does not run");
  return *sCurrent;
}
bool Engine::Exists() { return sCurrent != nullptr; }

void PerEngine(void* where, SwapPointer swap) {
  if (std::ranges::find(EnginePointers(), where, &EnginePointer::where) == EnginePointers().end())
    EnginePointers().push_back({where, swap});
}

void Aside::Swap() {
  std::swap(sCurrent, engine_);
  // Pointers that were registered since the last swap get an empty entry, so the engine that comes
  // in starts without them.
  pointers_.resize(EnginePointers().size());
  for (std::size_t i = 0; i < pointers_.size(); ++i)
    pointers_[i] = EnginePointers()[i].swap(EnginePointers()[i].where, pointers_[i]);
  std::scoped_lock hold(PostedWork().lock);
  PostedWork().work.swap(posted_);
}

void Engine::Step(double delta) {
  time.now += delta;
  time.delta = float(delta);
  // A ring of the last 8 frames: frame 9 overwrites slot 1. The limit keeps one long pause from
  // spoiling the mean.
  recent_[time.frame % recent_.size()] = std::min(time.delta, 0.1f);
  ++time.frame;
  // Counts the frames so far, at least 1 since `frame` has just grown. After frames of 0.02 and
  // 0.5 seconds the mean is (0.02 + 0.1) / 2 = 0.06.
  const std::size_t known = std::min<std::size_t>(time.frame, recent_.size());
  time.smoothDelta = std::accumulate(recent_.begin(), recent_.begin() + std::ptrdiff_t(known), 0.0f) / float(known);

  const auto run = [this](Phase phase) {
    auto& steps = phases_[std::size_t(phase)];
    // A step may add steps to its own phase, and they run in the same pass. It is called through a
    // copy, since growing the vector would move the original.
    for (std::size_t i = 0; i < steps.size(); ++i) Guard("Engine.Step", VoidFunctionCallback(steps[i]));
  };
  RunPosted();
  run(Phase::Input);
  run(Phase::Start);
  RunStarts();
  run(Phase::Update);
  RunHooks(updating_, &Component::OnUpdate, "OnUpdate");
  run(Phase::Routines);
  run(Phase::Late);
  RunHooks(lateUpdating_, &Component::OnLateUpdate, "OnLateUpdate");
  run(Phase::Sound);
  run(Phase::Draw);
  run(Phase::FrameEnd);
  // Taken out first: what the end hooks pass to Destroy waits for the next frame and doesn't
  // change the list during the loop.
  const std::vector<Ref<Object>> destroying = std::move(destroying_);
  destroying_.clear();
  for (const auto& object : destroying) DestroyNow(object);
  run(Phase::Destroy);
  FreeDestroyed();
  run(Phase::Loads);
}

void Engine::RunStarts() {
  // Components that wake up during the pass start in it too.
  for (std::size_t i = 0; i < starting_.size(); ++i) {
    Component* component = starting_[i];
    // Skips components that fell asleep before their start, which Wake lists again, and second
    // entries.
    if (!component->running_ || component->started_) continue;
    // Set before the hook, so a component whose OnStart throws still counts as started and gets
    // its updates.
    component->started_ = true;
    Guard(component->Type().name, [component] { component->OnStart(); });
  }
  starting_.clear();
}

void Engine::RunHooks(std::vector<Component*>& list, void (Component::*hook)(), const char* context) {
  // Components that wake during the pass are appended and wait for the next frame. The loop uses
  // indices, since appending may move the list.
  const std::size_t count = list.size();
  const std::string_view name = context;  // finds the length once, not for each component
  for (std::size_t i = 0; i < count; ++i) {
    Component* component = list[i];
    if (component->running_ && component->started_) Guard(name, [component, hook] { (component->*hook)(); });
  }
}

void Engine::FreeDestroyed() {
  if (ended_.empty()) return;
  const auto ended = [](const Object* object) { return !object->Alive(); };
  for (auto* list : {&starting_, &updating_, &lateUpdating_}) std::erase_if(*list, ended);
  std::erase_if(moved_, ended);
  // Destructors may destroy further objects.
  while (!ended_.empty()) {
    // Moved to a local list, whose end frees the objects while their destructors can append to
    // `ended_`.
    auto ended = std::move(ended_);
    ended_.clear();
  }
}

void Engine::Clear(Scene& scene) {
  while (!scene.roots.empty()) scene.roots.back()->End();
}

void Engine::MoveToScene(std::span<Node* const> nodes, Scene& scene) {
  // Copied, since the span may be the list of children that this changes.
  const std::vector<Node*> all(nodes.begin(), nodes.end());
  for (Node* node : all) {
    node->Unlink();
    node->Link(nullptr, &scene);
  }
  Node::RefreshActive(all);
}

void Engine::Unload(Scene& scene) {
  Clear(scene);
  // Only after Clear, so the scene is still active while its hooks run. Afterwards the last
  // remaining scene takes over, or none.
  if (activeScene == &scene) activeScene = nullptr;
  std::erase_if(scenes, [&scene](const auto& one) { return one.get() == &scene; });
  if (!activeScene && !scenes.empty()) activeScene = scenes.back().get();
}

void KeepForever(Node& root) {
  root.SetParent({}, Keep::World);
  Node* const one = &root;
  Engine::Current().MoveToScene({&one, 1}, Engine::Current().persistent);
}

bool MainThread::Current() {
  // Read once, so that both tests see the same value.
  const char* main = sMainThread;
  return !main || main == &tThread;
}

// Works without an engine too: the work then waits for the first Step of the next one.
void MainThread::Post(std::function<void()> work) {
  std::scoped_lock hold(PostedWork().lock);
  PostedWork().work.push_back(std::move(work));
}

}  // namespace engine
