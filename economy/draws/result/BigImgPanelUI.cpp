/*
 * Shows one item in large until its time runs out or the background is clicked. ShowUI starts the
 * countdown and keeps the callback; the owner has to call Step with the elapsed time, or the panel
 * closes by click only. Both ways end in CloseUI.
 */
#include "economy/draws/result/BigImgPanelUI.h"

#include "resources/looks/Vehicles.h"
#include "rules/economy/ItemClass.h"
#include "state/garage/items/ItemPicture.h"
#include "tables/rows_item.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"

namespace ShopUI {

void BigImgPanelUI::LoadUI() {
  stars_ = StarManager(Part<engine::Node>("StartGrid"));
  AddWidgetClickCallback(Part<engine::Node>("BGSprite"), {*this, [this](const Ref<engine::Node>&) { CloseUI(); }});
  CancelUI();
}

void BigImgPanelUI::ShowUI(const StdItem& item, VoidFunctionCallback closed) {
  constexpr float kShown = 3;  // s
  bigImgTime_ = kShown;
  onCloseCallback_ = std::move(closed);
  UpdateTexture("IconTexture", PictureOfItem(item));
  const int type = VehicleClassOf(item);
  const std::string kind = type > 0 ? UICommonUtil::GetVehicleSpriteName(type) : "";
  UpdateActive("VehicleType", !kind.empty());
  if (!kind.empty()) UpdateSprite("VehicleType", kind);
  UpdateLabel("Name", L(item.item_name));
  UpdateActive("StartGrid", item.item_star > 0);
  stars_.UpdateStartCount(item.item_star, item.StarColour);
  UpdateActive(RootObj, true);
  UICommonUtil::PlayAnimation(RootObj);
  UIHelper::PlayParitcle(Part<engine::Node>("razi_ui_shangcheng_chouzhong_kapai"), true);
}

void BigImgPanelUI::CancelUI() {
  bigImgTime_ = 0;
  onCloseCallback_ = {};
  UpdateActive(RootObj, false);
}

void BigImgPanelUI::CloseUI() {
  // The callback is taken out before CancelUI clears it and runs last, so it may call ShowUI for
  // the next item without having its new state wiped.
  const VoidFunctionCallback closed = std::exchange(onCloseCallback_, {});
  CancelUI();
  closed();
}

void BigImgPanelUI::Step(float seconds) {
  // Zero means closed, so later steps don't close again. With 0.01 s left, a step of 0.02 s gives
  // -0.01 and closes.
  if (bigImgTime_ > 0 && (bigImgTime_ -= seconds) <= 0) CloseUI();
}

}  // namespace ShopUI
