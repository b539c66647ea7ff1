#pragma once

#include "ui/WidgetHelper.h"
#include "widgets/items/PublicItemScrollViewControl.h"

// A row of rewards inside a screen, which lays out `RewardObj CommonRewardUILogic`.
class CommonRewardUILogic {
public:
  void Init(const Ref<engine::Node>& root);
  // `pivot`: their alignment if they don't fill the row, E_Left or E_Center.
  void RefreshReward(const ItemDatas& items, UIHelper::PivotType pivot = UIHelper::PivotType::E_Left);

  Ref<engine::Node> Root;

private:
  Ref<engine::ScrollView> mScrollView;
  std::unique_ptr<PublicItemScrollViewControl> mItems;
};
