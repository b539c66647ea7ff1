#pragma once

#include "engine/ui/scroll/scroll_view.h"

namespace engine {

// Beside a scroll view whose newest entry is the last one, such as a chat: if the end is visible it stays visible, also
// when entries are added or the view becomes smaller. If the player has scrolled up, the view doesn't move.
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
