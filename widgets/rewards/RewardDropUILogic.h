#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicItemUI.h"
#include "widgets/rewards/RewardData.h"

// A group of rewards: what it is called, and its items.
class DropAwardItem : public Named<CellBase> {
public:
  using Named<CellBase>::Named;
  void LoadUI() override { need("ItemWrap", items_); }
  void ReloadItemData(const MetaDataBase* data);  // a row of another table, or none, leaves it empty

private:
  CellList<PublicItemUI> items_;
};

// UIHelper::ShowDropRewardPreview opens it.
class RewardDropUILogic : public Dialog<RewardDropParam> {
public:
  void LoadResource() override {
    ClosesWith("CloseButton");
    need("DropWrap", dropWrap_);
  }
  void ReloadDatas() override {
    if (!mData) return;
    UpdateLabel("AwardTitle", mData->RewardTitle);
    dropWrap_.Show(mData->AwardDataList, &DropAwardItem::ReloadItemData);
  }

private:
  CellList<DropAwardItem> dropWrap_;
};
