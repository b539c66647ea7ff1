/*
 * Lists groups of rewards, each with a title, a description and its items. The screen hands one
 * table row per group to a DropAwardItem, which turns the row's item columns into a list of its
 * own.
 */
#include "ui/rewards/RewardDropUILogic.h"

#include "base/Format.h"
#include "tables/rows_lottery.h"
#include "ui/language/StringMessageLoc.h"

// ---- one group

void DropAwardItem::LoadUI() {
  need("DropItemTitle", DropItemTitleLabel);
  need("DropItemDes", DropItemDesLabel);
  Ref<engine::Node> view;
  need("ItemView", view);
  // ReloadItemData uses this control without a check, so LoadUI has to run first.
  PublicItemControl = std::make_unique<PublicItemScrollViewControl>(view);
}

void DropAwardItem::ReloadItemData(const MetaDataBase* data) {
  const auto* row = dynamic_cast<const StdMedalExchangepreview*>(data);
  std::vector<PublicItemData> items;
  // Reads the columns item1 to item7 and leaves out ids of 0 or less: 5, 0, 9 in the first three
  // become two entries, 5 and 9. Without a row the loop doesn't run, and the empty list clears
  // what a reused cell showed before.
  for (int i = 1; row && i <= 7; ++i)
    if (const int id = row->GetIntProperty(Format("item{0}", i)); id > 0)
      items.push_back({.ID = std::uint32_t(id), .MaxCount = PublicItemUI::kNoCount});
  PublicItemControl->RefreshRewardItemInfo(std::move(items));
  UpdateLabel(DropItemTitleLabel, row ? L(row->name) : "");
  UpdateLabel(DropItemDesLabel, row ? L(row->describe) : "");
}

// ---- the screen

void RewardDropUILogic::LoadResource() {
  need("AwardTitle", TitleLabel);
  need("DropWrap", DropWrap);
  need("DropItem", DropItemTemplate);
  need("CloseButton").click(this, &RewardDropUILogic::OnCloseWindow);
}

void RewardDropUILogic::ReloadDatas() {
  if (!mData) return;
  UpdateLabel(TitleLabel, mData->RewardTitle);
  if (DropWrap)
    DropWrap->ReloadDatas(DropItemTemplate, int(mData->AwardDataList.size()), EWrapDirection::TopToB,
                          {this, &RewardDropUILogic::OnUpdateItem}, {this, &RewardDropUILogic::OnNewItem});
}

void RewardDropUILogic::OnUpdateItem(Ref<engine::Node>, IUIWrapItem& item, int, int realIndex) {
  if (mData) static_cast<DropAwardItem&>(item).ReloadItemData(mData->AwardDataList[std::size_t(realIndex)]);
}
