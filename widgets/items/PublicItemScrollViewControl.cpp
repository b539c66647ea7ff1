/*
 * Shows a vector of items through a wrapping list, which asks for cells and contents by callback.
 * RefreshRewardItemInfo stores the items and reloads the list; OnNewCell then makes a cell through
 * NewItem, and OnFillCell passes the entry for an index to OnUpdateData. Derived classes can
 * change either step.
 */
#include "widgets/items/PublicItemScrollViewControl.h"

PublicItemScrollViewControl::PublicItemScrollViewControl(const Ref<engine::Node>& root, int wrapShowCount,
                                                         int columnCount, EWrapDirection wrapDirection,
                                                         const ItemListNames& names)
    : mWrapShowCount(wrapShowCount),
      mColumnCount(columnCount),
      mWrapDirection(wrapDirection),
      mItemInfoWrap(UIBinding::GetUIComponet<UIWrapContentEx>(root, names.list)),
      mItemTemplate(UIBinding::GetUIGameObject(root, names.cell)) {
  UISetters::UpdateActive(mItemTemplate, false);
}

void PublicItemScrollViewControl::RefreshRewardItemInfo(std::vector<PublicItemData> items) {
  // Stored before the reload, because OnFillCell reads from this vector, and kept afterwards for
  // the cells filled later.
  mWrapItemData = std::move(items);
  if (mItemInfoWrap)
    mItemInfoWrap->ReloadDatas(mItemTemplate, int(mWrapItemData.size()), mWrapDirection,
                               {this, &PublicItemScrollViewControl::OnFillCell},
                               {this, &PublicItemScrollViewControl::OnNewCell},
                               {.uiShowCount = mWrapShowCount, .rowOrColumnLimit = mColumnCount});
}

void PublicItemScrollViewControl::RefreshItems(const ItemDatas& items) {
  std::vector<PublicItemData> shown;
  // Null entries are dropped, so indexes in the list can differ from those in `items`. A count of
  // 0 hides the number instead of showing "0".
  for (const auto& item : items)
    if (item)
      shown.push_back({.ID = item->ItemStdID(),
                       .Count = item->mItem.Num,
                       .MaxCount = item->mItem.Num ? PublicItemUI::kPlainCount : PublicItemUI::kNoCount});
  RefreshRewardItemInfo(std::move(shown));
}

std::shared_ptr<PublicItemUI> PublicItemScrollViewControl::NewItem(const Ref<engine::Node>& cell) {
  return MakeCell<PublicWrapItemUI>(cell);
}

void PublicItemScrollViewControl::OnFillCell(Ref<engine::Node>, IUIWrapItem& cell, int, int realIndex) {
  // A negative index becomes a huge unsigned number and fails this test too. The cast to
  // PublicItemUI holds because cells come from NewItem, which returns that type.
  if (std::size_t(realIndex) < mWrapItemData.size())
    OnUpdateData(static_cast<PublicItemUI&>(cell), mWrapItemData[std::size_t(realIndex)]);
}

void PublicItemScrollViewControl::OnUpdateData(PublicItemUI& cell, const PublicItemData& item) {
  // Creates the item anew at each fill, so a cell never holds on to the item of another index.
  cell.Init(ItemData::CreatItemData(item.ID, item.Count), item.MaxCount, item.CountColor);
}
