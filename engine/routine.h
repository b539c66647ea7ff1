#pragma once

#include "base/Tracked.h"

#include <functional>
#include <memory>

namespace engine {

// Work that takes several frames, as a list of steps. It begins in the next frame, and stops early if its owner is
// destroyed or a step throws.
//
//   Routine(*this)
//       .Do([this] { answer_ = Download(url); })
//       .Until([this] { return answer_->Done(); })
//       .Wait(2)
//       .Do([this] { Show(answer_->text); });
//
// What takes no waiting follows within the same frame.
class Routine {
public:
  explicit Routine(const Tracked& owner);
  Routine& Do(std::function<void()> step);
  Routine& Until(std::function<bool()> done);  // asked once a frame; may do a frame's part of the work too
  Routine& Wait(double seconds);
  Routine& NextFrame();
  Routine& FrameEnd();  // continues when the frame's pictures are finished

  bool Done() const;
  void Stop();  // the step that runs is the last

private:
  friend struct Routines;
  struct State;
  std::shared_ptr<State> state_;
};

}  // namespace engine
