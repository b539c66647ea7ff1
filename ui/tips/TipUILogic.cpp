/*
 * Fills the tip's labels and icon from an item's data, then opens it with the owner and type in
 * that data.
 */
#include "ui/tips/TipUILogic.h"

#include "ui/WidgetHelper.h"
#include "ui/tips/ItemProperties.h"

void TipUILogic::LoadResource() {
  // ShowUI calls this each time, but the widgets are looked up once.
  if (bInitUI()) return;
  need("Tip", mTipRoot);
  need("ItemNameBig", mNameLebal);
  need("ItemDesc", mDescLabel);
  need("Source", mSourceLabel);
  find("ItemIcon", mIcon);
  bInitUI(true);
}

void TipUILogic::ShowUI(const Param& param) {
  LoadResource();
  const auto data = param.As<TipData>();
  if (!data) return;
  UpdateSprite(mIcon, data->itemData->item_icon);
  UpdateLabel(mNameLebal, data->Name);
  UIHelper::UpdateLabel(mDescLabel, data->Desc);
  std::string more = DescribeProperties(*data->itemData);
  // The line break is added only if properties stand above the source.
  if (data->isShowSource) more += (more.empty() ? "" : "\n") + data->Source;
  UIHelper::UpdateLabel(mSourceLabel, more);
  Open(data->Owner, data->mType);
}
