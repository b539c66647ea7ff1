/*
 * Shows an item's tip while a widget is pressed. Init stores the icon and item in a component on
 * the widget itself, where the shared press handler finds them again, so no object has to live on
 * for the callback.
 */
#include "widgets/tips/CommonTipShowLogic.h"

#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/controls/UIEventListener.h"
#include "widgets/tips/TipData.h"

namespace {

struct ExplainedItem : engine::Component {
  std::shared_ptr<const engine::Texture> icon;
  std::uint32_t item = 0;
};

void OnPressCallbackItem(Ref<engine::Node> held, bool press) {
  const auto explained = held->Get<ExplainedItem>();
  const auto* row = explained ? GetMetaData<StdItem>(explained->item) : nullptr;
  // A release hides the tip, and so does an item without a row.
  if (!press || !row) return UISubsystem::HideTip();
  TipData tip(explained->icon, *row);
  tip.Owner = held;
  UISubsystem::ShowTip(tip);
}

}  // namespace

void CommonTipShowLogic::Init(const Ref<engine::Node>& obj, std::shared_ptr<const engine::Texture> icon,
                              std::uint32_t item) {
  const auto listener = UIEventListener::Get(obj);
  if (!listener) return;
  const auto explained = obj->GetOrAdd<ExplainedItem>();
  explained->icon = std::move(icon);
  explained->item = item;
  // Removed first, so that a widget which gets another item still has the handler only once.
  listener->onPress -= &OnPressCallbackItem;
  listener->onPress += &OnPressCallbackItem;
}
