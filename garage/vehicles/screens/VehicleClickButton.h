#pragma once

#include "engine/ui/controls/button.h"
#include "ui/WidgetHelper.h"
#include "ui/cells.h"

#include <string>
#include <utility>

// A tab for a class of vehicles, with its icon and a red dot; the selected tab can't be pressed. Its layout is a
// `VehicleClickButton`, or any button that has the same objects.
class VehicleClickButton : public ItemBase {
public:
  using Click = Callback<void(int id)>;
  VehicleClickButton(int id, Ref<engine::Node> object, Click click)
      : ItemBase(id, std::move(object)), ItemOnClickCallBack(std::move(click)) {}

  void LoadUI() override {
    need("Red", RedObj);
    need("Label", Label);
    need("TypeIcon", Icon);
    RefreshRedState(false);
    AddWidgetClickCallback(RootObj, {*this, [this](Ref<engine::Node>) { ItemOnClickCallBack(BaseID()); }});
  }
  void RestItem() override { ActiveItem(false); }

  // An empty text or sprite hides its widget.
  void ReloadData(int id, const std::string& label, const std::string& icon) {
    ItemID = id;
    UIHelper::UpdateLabel(Label, label);
    UIHelper::UpdateSprite(Icon, icon);
    ActiveItem(true);
  }
  void RefreshClickState(int selected) {
    if (RootObj) UIHelper::SetButtonEnabled(RootObj->Get<engine::Button>(), ItemID != selected);
  }
  void RefreshRedState(bool show) { UpdateActive(RedObj, show); }

private:
  const Click ItemOnClickCallBack;
  Ref<engine::Node> RedObj;
  Ref<engine::Label> Label;
  Ref<engine::Sprite> Icon;
};
