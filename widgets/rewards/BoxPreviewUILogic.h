/*
 * Shows the name of a box and a cell for each of its rewards, both taken from the BoxPreviewParam
 * in mData; without one, the widgets stay as they are.
 */
#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"
#include "widgets/rewards/RewardData.h"

// UIHelper::ShowBoxPreview opens it.
class BoxPreviewUILogic : public Dialog<BoxPreviewParam> {
public:
  void LoadResource() override {
    ClosesWith("CloseButton");
    need("ItemWrap", BoxItemWrap);
  }
  void ReloadDatas() override {
    if (!mData) return;
    UpdateLabel("TitleLabel", mData->Name);
    BoxItemWrap.Show(mData->RewardInfo, &PublicRewardItem::ShowReward);
  }

private:
  CellList<PublicRewardItem> BoxItemWrap;
};
