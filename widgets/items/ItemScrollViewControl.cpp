/*
 * Keeps a growing set of reward cells copied from one hidden template. A caller hides the old
 * cells with RestItemScrollViewControl, fills indexes from 0 up, then calls Reposition, as filling
 * a cell doesn't lay out the grid.
 */
#include "widgets/items/ItemScrollViewControl.h"

#include "engine/ui/arrange.h"
#include "engine/ui/scroll/scroll_view.h"

ItemScrollViewControl::ItemScrollViewControl(const Ref<engine::Node>& root, PublicItemUI::Clicked clickCallback)
    : mItemInfoScrollView(root ? root->Get<engine::ScrollView>() : nullptr),
      mItemInfoGrid(UIBinding::GetUIComponet<engine::Grid>(root, "ItemInfoGrid")),
      mItemTemplate(UIBinding::GetUIGameObject(root, "ItemInfoTemplate")),
      mItemOnClickCallBack(std::move(clickCallback)) {
  UISetters::UpdateActive(mItemTemplate, false);
}

void ItemScrollViewControl::RefreshRewardItemInfo(std::size_t index, int itemId, std::uint32_t count) {
  if (!mItemTemplate) return;
  // Creates cells up to the index: with 2 cells, index 4 adds three. Those skipped in between must
  // be filled by their own calls.
  while (mCurrentRewardItems.size() <= index)
    mCurrentRewardItems.push_back(
        MakeCell<PublicRewardItem>(itemId, UIBinding::NewUIObjectInstance(mItemTemplate), mItemOnClickCallBack));
  mCurrentRewardItems[index]->RefreshRewardInfo(itemId, count);
}

void ItemScrollViewControl::RestItemScrollViewControl() {
  // Hidden cells stay in the vector, and the next fill uses them again.
  for (const auto& item : mCurrentRewardItems) item->SetActive(false);
  Reposition();
}

void ItemScrollViewControl::Reposition() {
  UISetters::UpdateGridReposition(mItemInfoGrid);
  UISetters::UpdateScrollViewReposition(mItemInfoScrollView);
}
