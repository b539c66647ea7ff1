/*
 * Runs queues of steps across frames. A Routine only appends steps to its shared State; the
 * Routines module calls Run on the listed states in two phases of the frame, and each state works
 * through its steps until one has to wait or belongs to the other phase.
 */
#include "engine/routine.h"

#include "base/Guard.h"
#include "engine/engine.h"

#include <algorithm>
#include <deque>

namespace engine {

struct Routine::State {
  struct Step {
    std::function<bool()> done;
    Phase phase = Phase::Routines;
  };
  std::weak_ptr<const void> owner;
  std::deque<Step> steps;

  void Run(Phase phase) {
    while (!steps.empty() && steps.front().phase == phase) {
      const Step step = steps.front();  // copied, since it may stop the routine or destroy its owner
      bool done = false;
      if (owner.expired() || !Guard("Routine", [&] { done = step.done(); })) steps.clear();
      if (!done) return;
      // The step may have called Stop, which leaves nothing to remove.
      if (!steps.empty()) steps.pop_front();
    }
  }
};

struct Routines {
  std::vector<std::shared_ptr<Routine::State>> running;

  explicit Routines(Engine& engine) {
    for (const Phase phase : {Phase::Routines, Phase::FrameEnd}) engine.At(phase, [this, phase] { Run(phase); });
  }
  void Run(Phase phase) {
    const auto now = running;  // copied, since steps may start further routines
    for (const auto& routine : now) routine->Run(phase);
    // A routine without steps leaves the list for good, so steps added after that don't run.
    std::erase_if(running, [](const auto& routine) { return routine->steps.empty(); });
  }
};

Routine::Routine(const Tracked& owner) : state_(std::make_shared<State>()) {
  state_->owner = owner.Life();
  Module<Routines>().running.push_back(state_);
}

Routine& Routine::Until(std::function<bool()> done) {
  state_->steps.push_back({std::move(done)});
  return *this;
}

Routine& Routine::Do(std::function<void()> step) {
  return Until([step = std::move(step)] { return step(), true; });
}

Routine& Routine::Wait(double seconds) {
  // The end is shared because Run calls a fresh copy of the step each time. It is set when the
  // step is first asked, so the wait starts after the steps before it.
  return Until([seconds, end = std::make_shared<double>(-1)] {
    if (*end < 0) *end = Time().now + seconds;
    return Time().now >= *end;
  });
}

Routine& Routine::NextFrame() {
  // Answers false when first asked and true the next time.
  return Until([first = std::make_shared<bool>(true)] { return !std::exchange(*first, false); });
}

Routine& Routine::FrameEnd() {
  state_->steps.push_back({[] { return true; }, Phase::FrameEnd});
  return *this;
}

bool Routine::Done() const { return state_->steps.empty() || state_->owner.expired(); }
void Routine::Stop() { state_->steps.clear(); }

}  // namespace engine
