#pragma once

#include "engine/ui/controls/button.h"

#include <array>
#include <string>

// Gives a button another pair of pictures with each click: those for its normal and its pressed state.
class UIButtonChangeState : public engine::Component, public engine::TouchHandler {
public:
  static constexpr std::string_view kName = "UIButtonChangeState";
  enum class Direction : std::int32_t { Reverse = -1, Toggle = 0, Forward = 1 };
  using Pair = std::array<std::string, 2>;

  Ref<engine::Button> mTargetButton;       // its own node's, unless one is set
  Direction Diretion = Direction::Toggle;  // Forward: the new pair; Reverse: the old one; Toggle: in turns
  std::string SpriteName;                  // the new pair, as "normal|pressed"
  static void Describe(auto& v) {
    v("mTargetButton", &UIButtonChangeState::mTargetButton);
    v("Diretion", &UIButtonChangeState::Diretion);
    v("SpriteName", &UIButtonChangeState::SpriteName);
  }

  void OnClick();
  void SetUIbuttonSpriteState(const Pair& pair);
  void OnStart() override;

private:
  void OnClick(const engine::Pointer&) override { OnClick(); }

  Pair mCuSpriteArr, mNeSpriteArr;  // the old pair, the new one
  bool mStarted = false;
  int mDirection = 0;  // clicks so far
};
