/*
 * Draws one tab and its selected state. A click passes the tab's number to the callback and then
 * runs OnSelected, which scales the highlight and recolours the caption.
 */
#include "ui/tabs/CommonTabItem.h"

#include "ui/WidgetHelper.h"

using engine::Color;

void CommonTabItem::LoadUI() {
  find("RedPoint", mRedPoint);
  need("Label", mLabel);
  find("Highlight", mHighlight);
  find("BG", mBG);
  UpdateAlpha(mBG, 0);
  UpdateAlpha(mLabel, 0);
}

void CommonTabItem::OnClickItem(Ref<engine::Node>) {
  // The callback runs first, so this tab ends up drawn as selected whatever the callback did to
  // it.
  OnClickCallback(ItemDataT<std::uint32_t>());
  OnSelected(true);
}

void CommonTabItem::OnSelected(bool active) {
  constexpr Color kSelected{0xD7 / 255.0f, 0xDF / 255.0f, 0xEB / 255.0f, 1},
      kOther{137 / 255.0f, 153 / 255.0f, 169 / 255.0f, 1};
  // A layout without a highlight keeps its caption colour as well.
  if (!mHighlight) return;
  UpdateLocalScale(UIHelper::ObjectOf(mHighlight), active ? 1.0f : 0.0f);
  UpdateColor(mLabel, active ? kSelected : kOther);
}

void CommonTabItem::SetRedPoint(bool show) {
  mIsShowRedPoint = show;
  UpdateActive(mRedPoint, show);
}

void CommonTabItem::SetTabBG(bool isFirst) {
  const auto show = [](const Ref<engine::Sprite>& target, const char* name) {
    // A sprite that already has this name keeps its present size.
    if (!target || target->sprite == name) return;
    UpdateSprite(target, name);
    UpdateSizeDelta(target, target->NaturalSize());
  };
  show(mBG, isFirst ? "btn_danxuan3" : "btn_danxuan1");
  show(mHighlight, isFirst ? "btn_danxuan4" : "btn_danxuan2");
  UIHelper::SetTransformLocalPosition(UIHelper::ObjectOf(mLabel), isFirst ? -4.0f : 0.0f, UIHelper::Axis::E_X);
}
