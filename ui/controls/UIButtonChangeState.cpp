#include "ui/controls/UIButtonChangeState.h"

void UIButtonChangeState::OnStart() {
  if (std::exchange(mStarted, true)) return;
  if (!mTargetButton) mTargetButton = Node().Get<engine::Button>();
  if (mTargetButton) {
    const Ref<engine::Sprite> sprite = mTargetButton->Node().Get<engine::Sprite>();
    mCuSpriteArr = {sprite ? sprite->sprite : std::string(),
                    mTargetButton->Target(mTargetButton->Node()).pressedSprite};
  }
  const std::size_t bar = SpriteName.find('|');
  if (bar != std::string::npos) mNeSpriteArr = {SpriteName.substr(0, bar), SpriteName.substr(bar + 1)};
}

void UIButtonChangeState::OnClick() {
  OnStart();
  const bool isNew = Diretion == Direction::Forward || (Diretion == Direction::Toggle && mDirection % 2 == 0);
  SetUIbuttonSpriteState(isNew ? mNeSpriteArr : mCuSpriteArr);
  ++mDirection;
}

void UIButtonChangeState::SetUIbuttonSpriteState(const Pair& pair) {
  if (!mTargetButton || pair[0].empty()) return;
  mTargetButton->SetNormalSprite(pair[0]);
  mTargetButton->Target(mTargetButton->Node()).pressedSprite = pair[1];
}
