#pragma once

#include "base/Callback.h"
#include "base/Slots.h"
#include "engine/node.h"

#include <array>
#include <functional>
#include <memory>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

namespace engine {

// One frame runs these in order. What an engine module does each frame hangs on its phase.
enum class Phase {
  Input,     // keys and touches of this frame; finished work of other threads
  Start,     // OnStart of components that are new or woke up
  Update,    // OnUpdate
  Routines,  // steps of what spans frames
  Late,      // OnLateUpdate
  Sound,
  Draw,      // cameras and renderers become the list that the display draws
  FrameEnd,  // routines that wait for the end of the frame
  Destroy,   // objects that were destroyed during the frame are freed
  Loads,     // finished loads call back; scenes change here
  Count
};

// Times of the running frame, in seconds.
struct FrameTime {
  double now = 0;         // since the engine started; continues while the computer sleeps
  float delta = 0;        // since the last frame
  float smoothDelta = 0;  // mean of the last 8 frames, each at most 0.1
  std::uint64_t frame = 0;
  int targetFps = 30;
};

struct Surroundings;

// A scene is a list of root nodes and how its surroundings look.
struct Scene {
  std::string name;
  std::vector<Node*> roots;
  std::shared_ptr<Surroundings> surroundings;  // see SceneSurroundings; null until something asks
};

// The running engine. There is one at a time; a test makes a new one and starts clean. Modules (physics, input, assets,
// …) are made on first use and go with it:
//
//   struct Input { … };                       // may take an Engine& to hang on a phase
//   engine::Module<Input>().touches
class Engine : public Tracked {
public:
  Engine();
  ~Engine() override;
  Engine(const Engine&) = delete;
  Engine& operator=(const Engine&) = delete;
  static Engine& Current();
  static bool Exists();

  // Runs one frame that took `delta` seconds.
  void Step(double delta);
  void At(Phase phase, VoidFunctionCallback run) { phases_[std::size_t(phase)].push_back(std::move(run)); }

  FrameTime time;
  bool quit = false;                       // the program should end after this frame
  Scene persistent{"persistent", {}, {}};  // survives every scene switch
  std::vector<std::unique_ptr<Scene>> scenes;
  Scene* activeScene = nullptr;  // where new nodes go

  template <class M> M& Get() { return modules_.Of<M>(*this); }

  // Ends all nodes of a scene and forgets it.
  void Unload(Scene& scene);
  void MoveToScene(std::span<Node* const> nodes, Scene& scene);  // as roots; all are added before the first hook runs

  // The watched nodes (see Node::Watch) that moved or changed their layer since the last call.
  std::vector<Node*> TakeMoved() { return std::exchange(moved_, {}); }

private:
  friend class Node;
  friend class Component;
  friend void Destroy(Ref<Object> object);
  friend void DestroyNow(Ref<Object> object);

  void RunStarts();
  void RunHooks(std::vector<Component*>& list, void (Component::*hook)(), const char* context);
  void FreeDestroyed();
  void Clear(Scene& scene);

  std::array<std::vector<VoidFunctionCallback>, std::size_t(Phase::Count)> phases_;
  std::array<float, 8> recent_{};
  std::vector<Component*> starting_, updating_, lateUpdating_;
  std::vector<Node*> moved_;
  std::vector<Ref<Object>> destroying_;         // at the end of this frame
  std::vector<std::unique_ptr<Object>> ended_;  // hooks have run; the memory goes at the end of the frame
  Slots modules_;
};

template <class M> M& Module() { return Engine::Current().Get<M>(); }
inline const FrameTime& Time() { return Engine::Current().time; }

// Keeps a root, with all below it, over every scene switch.
void KeepForever(Node& root);

// Work of other threads that must end on the main thread; runs at the start of the next frame.
namespace MainThread {
bool Current();  // the thread that made the engine; true everywhere before there is one
void Post(std::function<void()> work);
}  // namespace MainThread

}  // namespace engine
