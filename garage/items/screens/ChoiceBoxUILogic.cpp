/*
 * Shows the content of a box and, where the type allows it, sends the player's choice to the
 * server. ReadBox derives the items and the number of choices from mData, ReloadDatas draws
 * everything, and ShowChoice redraws just the selection. A preview of an inner box puts the
 * current one with its selection on mOuter, and closing takes it back, so the window itself closes
 * only at the outermost level. Whenever mData changes, ReadBox has to run before ReloadDatas,
 * because the selected indices refer to mAwardItems.
 */
#include "garage/items/screens/ChoiceBoxUILogic.h"

#include "base/Format.h"
#include "engine/ui/arrange.h"
#include "net/session/NetSubsystem.h"
#include "rules/economy/Crates.h"
#include "state/garage/items/ItemData.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/items/ItemDialogUILogic.h"

#include <algorithm>

using ChoiceBoxType = PreviewChoiceBoxUIType;

namespace {

bool IsBox(const ItemCount& item) { return KindOfBox(GetMetaData<StdItem>(item.id)) != BoxKind::None; }

}  // namespace

void ChoiceBoxUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ItemGrid", mItems);
  mItems.OnNew([this](ChoiceBoxItem& item) { item.onChoiceThis = {this, &ChoiceBoxUILogic::OnChoiceItem}; });
  need("ConfirmButton").click(this, &ChoiceBoxUILogic::OnClickConfirm);
  need("PreviewButton").click(this, &ChoiceBoxUILogic::OnClickPreviewButton);
  need("OddsButton", mOdds);
}

void ChoiceBoxUILogic::OnNewData() {
  // New data starts at the outermost level; levels left over from an earlier preview would lead
  // back to the wrong box.
  mOuter.clear();
  ReadBox();
}

// A box inside another can only be looked at, whatever its type, so the state of mOuter matters as
// much as mData.
bool ChoiceBoxUILogic::MayChoose() const {
  return mOuter.empty() && mData->Type != ChoiceBoxType::E_OnlyPreview &&
         mData->Type != ChoiceBoxType::E_StorageOnlyPreview;
}

void ChoiceBoxUILogic::ReadBox() {
  mChoicedList.clear();
  mAwardItems.clear();
  mChooseCount = 1;
  const std::int64_t id = mData->mItemInfo ? mData->mItemInfo->mItemData->item_to_param2 : 0;
  if (mData->Type == ChoiceBoxType::E_StorageOnlyPreview) {
    if (const auto crate = ContentsOf(id)) mAwardItems = crate->all;
  } else if (const auto box = ChoicesOf(id)) {
    mAwardItems = box->offered;
    if (MayChoose()) {  // the choice applies to each of the boxes that are opened
      mChooseCount = std::size_t(box->count);
      // With a count of 2 and a UseCount of 3, the player still selects two items, but an offered
      // stack of 10 is shown as 30.
      for (ItemCount& item : mAwardItems) item.count *= mData->UseCount;
    }
  }
  UpdateScrollViewReposition("ItemView");
}

void ChoiceBoxUILogic::ReloadDatas() {
  if (!mData) return;
  const bool byChance = mData->Type == ChoiceBoxType::E_StorageOnlyPreview;
  UpdateLabel("TitleLabel", L(byChance ? "ID_Storage_GoodsProviewTitle" : "ID_ChoiceBoxTitle"));
  const bool several = MayChoose() && mData->UseCount > 1;
  UpdateLabel("Tip", byChance && mData->mItemInfo ? L(mData->mItemInfo->mItemData->item_desc)
                     : several                    ? Format(L("ID_ChooesBoxTip2"), mChooseCount, mData->UseCount)
                                                  : Format(L("ID_ChooesBoxTip1"), mChooseCount));
  FitItems();
  UpdateActive("ConfirmButton", MayChoose() && !mAwardItems.empty());
  mOdds->ShowBox(mData->mItemInfo ? mData->mItemInfo->mItemData : nullptr);
  UpdateActive("PreviewButton", std::ranges::any_of(mAwardItems, IsBox));
  ShowChoice();
}

// The view fits its items. From the third line on it scrolls.
void ChoiceBoxUILogic::FitItems() {
  constexpr std::size_t kColumns = 5;
  constexpr float kLine = 158, kGap = 10;
  const auto view = Find<engine::Place>("ItemView");
  if (!view) return;
  // Rounds up to whole lines. Seven items give (7 + 4) / 5 = 2 lines and a height of 2 * 168 - 10
  // = 326. Twelve would need three lines but stay at two, and an empty box still gets one line,
  // 158 high.
  const std::size_t lines = std::clamp<std::size_t>((mAwardItems.size() + kColumns - 1) / kColumns, 1, 2);
  view->size.y = float(lines) * (kLine + kGap) - kGap;
  engine::ArrangeSoon(*Find<engine::Node>("Window"));
}

void ChoiceBoxUILogic::ShowChoice() {
  mItems.Show(
      mAwardItems,
      [this](ChoiceBoxItem& cell, const ItemCount& item, int index) {
        cell.Show(item, index, std::ranges::count(mChoicedList, std::uint32_t(index)) > 0);
      },
      kKeepPlace);
  // The preview shows what is in the box that was chosen last.
  UpdateEnabled(Find<engine::Button>("PreviewButton"),
                !mChoicedList.empty() && IsBox(mAwardItems[mChoicedList.back()]));
}

// Where nothing can be chosen, only boxes can be selected, to preview their contents.
void ChoiceBoxUILogic::OnChoiceItem(int index) {
  if (!mData || index < 0 || std::size_t(index) >= mAwardItems.size()) return;
  // A tap on a selected item deselects it. Otherwise the oldest selection gives way when the list
  // is full: with two allowed and 0 and 3 selected, a tap on 4 leaves 3 and 4.
  const bool chosen = std::erase(mChoicedList, std::uint32_t(index)) > 0;
  if (!chosen) {
    if (mChoicedList.size() >= mChooseCount) mChoicedList.erase(mChoicedList.begin());
    // In a preview, a tap on something that isn't a box adds nothing here, but the previous
    // selection has already been dropped, so none remains.
    if (MayChoose() || IsBox(mAwardItems[std::size_t(index)])) mChoicedList.push_back(std::uint32_t(index));
  }
  ShowChoice();
}

void ChoiceBoxUILogic::OnClickConfirm() {
  if (!mData || !MayChoose()) return;
  if (mChoicedList.size() < mChooseCount) return UIHelper::ShowToast({L("ID_ChoiceMore")});
  // The request is built from the data that Close returns. The indices are positions in the
  // offered list, in the order of selection.
  if (const auto box = Close(); box && box->mItemInfo)
    NetSubsystem::Send(PROTO_ITEMPACK::TCM_ITEM_USE{.ItemID = box->mItemInfo->ItemID(),
                                                    .Num = box->UseCount,
                                                    .chooseidx = {mChoicedList.begin(), mChoicedList.end()}});
}

void ChoiceBoxUILogic::OnClickPreviewButton() {
  if (!mData || mChoicedList.empty()) return;
  // This refers into mAwardItems, so it must not be used once ReadBox has refilled that list.
  const ItemCount& inside = mAwardItems[mChoicedList.back()];
  auto item = ItemData::CreatItemData(std::uint32_t(inside.id), std::uint32_t(inside.count));
  if (!item) return;
  const bool random = KindOfBox(item->mItemData) == BoxKind::Random;
  ChoiceBoxItemData box{random ? ChoiceBoxType::E_StorageOnlyPreview : ChoiceBoxType::E_OnlyPreview, std::move(item),
                        std::uint32_t(inside.count)};
  // Saves the selection before ReadBox clears it. The level also has to be on mOuter by then,
  // since MayChoose looks there and ReadBox must treat the inner box as a mere preview.
  mOuter.push_back({std::exchange(mData, std::make_shared<ChoiceBoxItemData>(std::move(box))), mChoicedList});
  ReadBox();
  ReloadDatas();
}

void ChoiceBoxUILogic::OnCloseWindow(Ref<engine::Node> clicked) {
  if (mOuter.empty()) return RecordDialog::OnCloseWindow(clicked);
  const Outer outer = std::move(mOuter.back());
  // The level has to go before ReadBox runs. If it were still there, MayChoose would return false,
  // the amounts would not be multiplied by UseCount and mChooseCount would stay 1.
  mOuter.pop_back();
  mData = outer.box;
  ReadBox();
  // Restored only now because ReadBox empties the selection.
  mChoicedList = outer.chosen;
  ReloadDatas();
}
