/*
 * Fills a row of reward items and sets its alignment in the scroll view. Init must come first:
 * until then RefreshReward has no widgets and does nothing.
 */
#include "widgets/rewards/CommonRewardUILogic.h"

void CommonRewardUILogic::Init(const Ref<engine::Node>& root) {
  Root = root;
  mScrollView = UIBinding::GetUIComponet<engine::ScrollView>(root, "CommonRewardScrollView");
  mItems = std::make_unique<PublicItemScrollViewControl>(root, 0, 1, EWrapDirection::LeftToR,
                                                         ItemListNames{"CommonRewardGrid", "PublicWrapItem"});
}

void CommonRewardUILogic::RefreshReward(const ItemDatas& items, UIHelper::PivotType pivot) {
  // 0.5 centres the row; 0 keeps it at the start.
  if (mScrollView) mScrollView->align = pivot == UIHelper::PivotType::E_Center ? 0.5f : 0;
  if (mItems) mItems->RefreshItems(items);
}
