#include "ui/controls/UIButtonExtend.h"

void UIButtonExtend::SetState(engine::ButtonState state, bool immediate) {
  Button::SetState(state, immediate);
  SetHeightLight(state == engine::ButtonState::Disabled && disableSelect);
}

void UIButtonExtend::SetHeightLight(bool flag) {
  if (desableHighLight) desableHighLight->SetActive(flag);
  if (enableHighLight) enableHighLight->SetActive(!flag);
}
