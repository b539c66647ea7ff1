/*
 * Shows the name and the rewards of a box in a wrapping list, which calls OnNewItem for cells and
 * OnUpdateItem to fill them.
 */
#include "ui/rewards/BoxPreviewUILogic.h"

#include "ui/items/PublicRewardItem.h"

void BoxPreviewUILogic::LoadResource() {
  need("TitleLabel", BoxName);
  need("ItemWrap", BoxItemWrap);
  need("ItemTemplate", ItemTemplate);
  need("BGSpriteButton").click(this, &BoxPreviewUILogic::OnCloseWindow);
}

void BoxPreviewUILogic::ReloadDatas() {
  if (!mData) return;
  UpdateLabel(BoxName, mData->Name);
  if (BoxItemWrap)
    BoxItemWrap->ReloadDatas(ItemTemplate, int(mData->RewardInfo.size()), EWrapDirection::LeftToR,
                             {this, &BoxPreviewUILogic::OnUpdateItem}, {this, &BoxPreviewUILogic::OnNewItem});
}

std::shared_ptr<IUIWrapItem> BoxPreviewUILogic::OnNewItem(Ref<engine::Node> object) {
  return MakeCell<PublicRewardItem>(0, object);
}

void BoxPreviewUILogic::OnUpdateItem(Ref<engine::Node>, IUIWrapItem& item, int, int realIndex) {
  if (!mData) return;
  // The index isn't checked here: it must stay below the count that ReloadDatas gave the list. The
  // cast below holds because OnNewItem makes only PublicRewardItem cells.
  const ItemCount& reward = mData->RewardInfo[std::size_t(realIndex)];
  static_cast<PublicRewardItem&>(item).RefreshRewardInfo(reward.id, std::uint32_t(reward.count));
}
