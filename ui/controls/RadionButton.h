#pragma once

#include "engine/node.h"
#include "engine/ui/label.h"

#include <string>

// The look of a radio button, on an object with a sprite "BtnSelect" and a caption "BtnNameLabel".
// Nothing in the game uses this.
class RadionButton {
public:
  explicit RadionButton(Ref<engine::Node> object) : mObj(std::move(object)) {
    if (!mObj) return;
    if (const auto select = FindBelow(*mObj, "BtnSelect")) mBtnSelect = select->Get<engine::Sprite>();
    if (const auto name = FindBelow(*mObj, "BtnNameLabel")) mBtnNameLabel = name->Get<engine::Label>();
  }

  Ref<engine::Node> GetObj() const { return mObj; }
  void SetBtnName(std::string text) {
    if (mBtnNameLabel) mBtnNameLabel->SetText(std::move(text));
  }
  void SetSelectState(bool flag) {
    if (mBtnSelect) mBtnSelect->color = flag ? engine::Color{} : engine::Color{0, 0, 0, 1};
  }

private:
  Ref<engine::Node> mObj;
  Ref<engine::Sprite> mBtnSelect;
  Ref<engine::Label> mBtnNameLabel;
};
