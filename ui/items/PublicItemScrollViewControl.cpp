/*
 * Shows a list of items in a wrapping scroll view. RefreshRewardItemInfo stores the list and
 * starts the reload; the wrap then calls back with a cell and an index, and OnFillCell looks the
 * item up in the stored list.
 */
#include "ui/items/PublicItemScrollViewControl.h"

PublicItemScrollViewControl::PublicItemScrollViewControl(const Ref<engine::Node>& root, int wrapShowCount,
                                                         int columnCount, EWrapDirection wrapDirection)
    : mWrapShowCount(wrapShowCount),
      mColumnCount(columnCount),
      mWrapDirection(wrapDirection),
      mItemInfoWrap(UIBinding::GetUIComponet<UIWrapContentEx>(root, "ItemWrap")),
      mItemTemplate(UIBinding::GetUIGameObject(root, "PublicItem")) {
  // The template serves the wrap as a pattern for cells, so it stays hidden itself.
  UISetters::UpdateActive(mItemTemplate, false);
}

void PublicItemScrollViewControl::RefreshRewardItemInfo(std::vector<PublicItemData> items) {
  // Stored first, because the fill callback reads it.
  mWrapItemData = std::move(items);
  if (mItemInfoWrap)
    mItemInfoWrap->ReloadDatas(mItemTemplate, int(mWrapItemData.size()), mWrapDirection,
                               {this, &PublicItemScrollViewControl::OnFillCell},
                               {this, &PublicItemScrollViewControl::OnNewCell},
                               {.uiShowCount = mWrapShowCount, .rowOrColumnLimit = mColumnCount});
}

std::shared_ptr<PublicItemUI> PublicItemScrollViewControl::NewItem(const Ref<engine::Node>& cell) {
  return MakeCell<PublicWrapItemUI>(cell);
}

void PublicItemScrollViewControl::OnFillCell(Ref<engine::Node>, IUIWrapItem& cell, int, int realIndex) {
  // The cast turns a negative index into a huge one, so this check rejects both ends.
  if (std::size_t(realIndex) < mWrapItemData.size())
    OnUpdateData(static_cast<PublicItemUI&>(cell), mWrapItemData[std::size_t(realIndex)]);
}

void PublicItemScrollViewControl::OnUpdateData(PublicItemUI& cell, const PublicItemData& item) {
  cell.Init(ItemData::CreatItemData(item.ID, item.Count), item.MaxCount, item.CountColor);
}
