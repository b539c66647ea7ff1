#pragma once

#include "engine/ui/scroll/scroll_view.h"

namespace engine {

// Beside a scroll view whose newest entry is the last one: whoever sees the end goes on seeing it, also when more is
// added or the view becomes smaller. Whoever reads further up isn't disturbed.
class FollowEnd : public Component {
public:
  static constexpr std::string_view kName = "FollowEnd";
  static void Describe(auto&) {}
  void Look();  // whether the end is seen now, before anything else changes its size
  void OnLateUpdate() override;

private:
  bool seen_ = false;
  Vec2 offset_;  // at which it was seen
};

}  // namespace engine
