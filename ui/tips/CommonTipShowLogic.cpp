/*
 * Makes a node show an item's tip when pressed and hide it on release.
 */
#include "ui/tips/CommonTipShowLogic.h"

#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/binding.h"
#include "ui/tips/TipData.h"

void CommonTipShowLogic::Init(const Ref<engine::Node>& obj, std::shared_ptr<const engine::Texture> icon,
                              std::uint32_t item) {
  UIBinding::AddWidgetPressCallback(obj, [icon, item](const Ref<engine::Node>& held, bool press) {
    // Looked up at each press; an item without a row hides the tip, as a release does.
    const auto* row = GetMetaData<StdItem>(item);
    if (!press || !row) return UISubsystem::HideTip();
    TipData tip(icon, *row);
    tip.Owner = held;
    UISubsystem::ShowTip(tip);
  });
}
