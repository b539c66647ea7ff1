#pragma once

#include "ui/cells.h"

// What the options let the player choose: a box that is ticked, or one button of several. "Selection" is seen while it
// is chosen, and "Label" is brighter then.
class OptionButton : public CellBase {
public:
  OptionButton(Ref<engine::Node> object, std::string text, VoidFunctionCallback press)
      : CellBase(std::move(object)), text_(std::move(text)), press_(std::move(press)) {}

  void LoadUI() override;
  void ActiveButton(bool active);
  void EnableButton(bool enable) { UpdateActive(RootObj, enable); }

private:
  void OnClickButton(Ref<engine::Node>) { press_(); }

  std::string text_;
  VoidFunctionCallback press_;
  Ref<engine::Label> label_;
  Ref<engine::Sprite> selected_;
};
