#pragma once

#include "widgets/items/PublicRewardItem.h"

#include <vector>

// Rewards in a grid that scrolls, as many cells as there are rewards: for short lists. The root is the scroll view; its
// "ItemInfoGrid" holds the first cell, "ItemInfoTemplate". For long lists there is PublicItemScrollViewControl.
// Nothing in the game uses this.
class ItemScrollViewControl {
public:
  explicit ItemScrollViewControl(const Ref<engine::Node>& root, PublicItemUI::Clicked clickCallback = {});

  void RefreshRewardItemInfo(std::size_t index, int itemId, std::uint32_t count);
  void RestItemScrollViewControl();  // hides all
  void Reposition();                 // after the last one: lays them out and goes back to the start

private:
  Ref<engine::ScrollView> mItemInfoScrollView;
  Ref<engine::Grid> mItemInfoGrid;
  Ref<engine::Node> mItemTemplate;
  PublicItemUI::Clicked mItemOnClickCallBack;
  std::vector<std::shared_ptr<PublicRewardItem>> mCurrentRewardItems;
};
