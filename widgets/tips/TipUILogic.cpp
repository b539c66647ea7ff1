/*
 * Fills the item tooltip from a TipData: the cell, the name in the colour of its quality, the
 * description, and one label that joins properties and source.
 */
#include "widgets/tips/TipUILogic.h"

#include "resources/looks/Quality.h"
#include "ui/WidgetHelper.h"
#include "widgets/tips/ItemProperties.h"

void TipUILogic::LoadResource() {
  need("Tip", mTipRoot);
  need("ItemNameBig", mNameLebal);
  need("ItemDesc", mDescLabel);
  need("Source", mSourceLabel);
  Ref<engine::Node> item;
  need("PublicItem", item);
  // Click and press are off for this cell, which sits inside a tooltip.
  mPublicItem = MakeCell<PublicItemUI>(item, ItemInput{.click = false, .press = false});
}

void TipUILogic::ShowUI(const Param& param) {
  InitUI();
  const auto data = param.As<TipData>();
  if (!data) return;
  mPublicItem->Init(ItemData::CreatItemData(std::uint32_t(data->itemData->id), 0), PublicItemUI::kNoCount);
  UpdateLabel(mNameLebal, data->Name, UICommonUtil::QualityColor(data->itemData->item_quality));
  UIHelper::UpdateLabel(mDescLabel, data->Desc);
  std::string more = DescribeProperties(*data->itemData);
  // Without properties the source starts on the first line, with no line break before it.
  if (data->isShowSource) more += (more.empty() ? "" : "\n") + data->Source;
  UIHelper::UpdateLabel(mSourceLabel, more);
  Open(data->Owner, data->mType);
}
