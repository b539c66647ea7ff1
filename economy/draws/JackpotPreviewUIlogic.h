/*
 * Shows the possible prizes of a draw, either as one plain grid or as groups with titles. The
 * parameter's type decides which of two scroll views is visible, and both fill their cells through
 * the same ShowItem.
 */
#pragma once

#include "economy/draws/JackpotPreview.h"
#include "economy/draws/PossiblePrize.h"
#include "ui/LooseCell.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/lists/CellList.h"

// UIHelper::ShowJackpotPreview opens it.
class JackpotPreviewUIlogic : public Dialog<JackpotPreviewUI::JackpotPreviewParam> {
public:
  void LoadResource() override {
    ClosesWith("CloseButton");
    need("ScrollView", mItems);
    need("PreviewTable", mGroups);
  }
  void ReloadDatas() override {
    // Without a parameter there is nothing to show, so the dialog closes itself.
    if (!mData) return UISubsystem::CloseUI(this);
    const bool grouped = mData->JackpotType == JackpotPreviewUI::PreviewType::E_Group;
    const auto& lists = mData->JackpotPreviewList;
    UpdateActive("ScrollView", !grouped);
    UpdateActive("GroupScrollView", grouped);
    // Only the visible view is filled. The plain one takes the first list and ignores others;
    // without lists it becomes empty.
    if (grouped)
      mGroups.Show(lists, &PreviewItem::Show);
    else
      mItems.Show(lists.empty() ? std::vector<PublicItemData>() : lists.front().TypeItemList, &ShowItem);
  }

private:
  static void ShowItem(PossiblePrize& cell, const PublicItemData& item) { cell.ShowReward({item.ID, item.Count}); }
  class PreviewItem : public LooseCell<> {
  public:
    using LooseCell<>::LooseCell;
    void LoadUI() override { need("ItemGrid", mItems); }
    void Show(const JackpotPreviewUI::PreviewData& group) {
      // A group without a title shows only its items.
      UpdateActive("HeadLabel", !group.TypeTitle.empty());
      UpdateLabel("HeadLabel", L(group.TypeTitle));
      mItems.Show(group.TypeItemList, &ShowItem);
    }

  private:
    CellList<PossiblePrize> mItems;
  };

  CellList<PossiblePrize> mItems;
  CellList<PreviewItem> mGroups;
};
