#pragma once

#include <functional>
#include <utility>
#include <vector>

namespace engine {

class Engine;

// Several engines in one program, on one thread: whole games side by side, for tests. Each steps aside while another
// runs.
//
//   Aside first, second;
//   Engine a; first.Swap();
//   Engine b; second.Swap();
//   first.Swap(); a.Step(0.05); first.Swap();
class Aside {
public:
  Aside() = default;
  Aside(const Aside&) = delete;
  Aside& operator=(const Aside&) = delete;
  void Swap();  // exchanges the running game with the one stored here, if any

private:
  Engine* engine_ = nullptr;
  std::vector<void*> pointers_;  // as PerEngine got to know them
  std::vector<std::function<void()>> posted_;
};

// Everything that exists once per engine, such as the game on it, and is found by a static pointer registers that
// pointer here before it is set. It then changes with the engine.
using SwapPointer = void* (*)(void* where, void* value);
void PerEngine(void* where, SwapPointer swap);
template <class T> void PerEngine(T*& pointer) {
  PerEngine(&pointer, [](void* where, void* value) -> void* {
    return std::exchange(*static_cast<T**>(where), static_cast<T*>(value));
  });
}

}  // namespace engine
