#pragma once

#include "ui/UIWrapContentEx.h"
#include "ui/dialogs/RecordDialog.h"
#include "ui/items/PublicItemScrollViewControl.h"
#include "ui/rewards/RewardData.h"

// A group of rewards: what it is called, and its items.
class DropAwardItem : public CellBase {
public:
  using CellBase::CellBase;
  void LoadUI() override;
  void ReloadItemData(const MetaDataBase* data);  // a row of another table, or none, leaves it empty

private:
  Ref<engine::Label> DropItemTitleLabel, DropItemDesLabel;
  std::unique_ptr<PublicItemScrollViewControl> PublicItemControl;
};

// UIHelper::ShowDropRewardPreview opens it.
class RewardDropUILogic : public RecordDialog<RewardDropParam> {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  std::shared_ptr<IUIWrapItem> OnNewItem(Ref<engine::Node> object) { return MakeCell<DropAwardItem>(object); }
  void OnUpdateItem(Ref<engine::Node>, IUIWrapItem& item, int, int realIndex);

  Ref<engine::Label> TitleLabel;
  Ref<UIWrapContentEx> DropWrap;
  Ref<engine::Node> DropItemTemplate;
};
