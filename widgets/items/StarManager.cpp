/*
 * Shows a number of stars by adding instances of the first one when there are too few and hiding
 * the surplus, so the list grows but never shrinks.
 */
#include "widgets/items/StarManager.h"

#include "engine/ui/arrange.h"
#include "ui/binding.h"

StarManager::StarManager(const Ref<engine::Node>& grid) : mGrid(grid) {
  const Ref<engine::Sprite> first = UIBinding::GetUIComponet<engine::Sprite>(grid, "StageStar");
  if (first) mStarItems.push_back(first);
  UpdateStartCount(0);
}

void StarManager::UpdateStartCount(int count, int starColor) {
  if (mStarItems.empty()) return;
  // Going from 1 star to a count of 3 adds two; a later count of 1 only hides them.
  while (int(mStarItems.size()) < count)
    mStarItems.push_back(UIBinding::NewUIObjectInstance(&mStarItems[0]->Node())->Get<engine::Sprite>());
  for (int i = 0; i < int(mStarItems.size()); ++i) {
    UISetters::UpdateActive(mStarItems[std::size_t(i)], i < count);
    UISetters::UpdateSprite(mStarItems[std::size_t(i)], starColor == 1 ? "tp_wupin_xing3" : "tp_wupin_xing1");
  }
  UISetters::UpdateGridReposition(mGrid ? mGrid->Get<engine::Grid>() : nullptr);
}
