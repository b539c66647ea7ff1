/*
 * Links the cells of a recycling list to wrapper objects that screens work with. ReloadDatas
 * installs the callbacks for new and filled cells and then sets the count, in that order, because
 * the refill depends on them. The cell's number is the key throughout: items_ holds each wrapper
 * at that index.
 */
#include "ui/lists/UIWrapContentEx.h"

#include "engine/ui/scroll/scroll_view.h"
#include "ui/Refreshing.h"

#include <algorithm>

void UIWrapContentEx::ReloadDatas(const Object& objTemplate, int count, EWrapDirection direction,
                                  OnInitializeItemT onUpdate, OnDelegateNewItem onNewItem, const WrapReload& options) {
  const auto wrap = [onNewItem](const Object& object) {
    std::shared_ptr<IUIWrapItem> item = onNewItem(object);
    // A null from onNewItem is replaced, so that the fill callback has a wrapper to refer to.
    return item ? item : std::make_shared<TestItem>(object);
  };
  cellTemplate = objTemplate;
  if (options.rowOrColumnLimit > 0) perLine = options.rowOrColumnLimit;
  leastCells = options.uiShowCount;
  SetDirection(direction);
  if (options.isForceRefresh)
    for (int i = 0; i < std::min(count, CellCount()); ++i)
      if (const Object cell = Cell(i); cell && !cell->ActiveSelf()) items_[std::size_t(i)] = wrap(cell);

  onNewCell = [this, wrap](engine::Node& cell, int number) {
    // Drops wrappers from this number on, or pads with null, so that the new one lands exactly at
    // its cell's number.
    items_.resize(std::size_t(number));
    items_.push_back(wrap(&cell));
  };
  onInitializeItemT_ = std::move(onUpdate);
  onFill = [this](engine::Node& cell, int number, int index) {
    if (const std::shared_ptr<IUIWrapItem> item = items_[std::size_t(number)])
      onInitializeItemT_(&cell, *item, number, index);
  };
  // Refreshing can hold the view in place only if the list had entries before; an empty one may
  // still open at startIndex.
  const bool stays = Refreshing::Ins().Stays() && Count() > 0;
  RefreshChildPositions(count, !stays && (options.isResetPosition || !options.isAllowRefrshSv), options.startIndex);
  OnReloadDatasFinished();
}

// A direction along the view's other axis counts as forwards.
void UIWrapContentEx::SetDirection(EWrapDirection direction) {
  backwards = direction == (sideways ? EWrapDirection::RightToL : EWrapDirection::BottomToT);
  if (const Ref<engine::ScrollView> view = View()) view->fromEnd = backwards;
}

void UIWrapContentEx::RefreshChildPositions(int dataCount, bool isResetPosition, int startIndex) {
  // A start past the end opens at the last entry: 12 of 10 becomes 9, and without entries it is 0.
  SetCount(dataCount, isResetPosition && startIndex >= 0 ? std::min(startIndex, std::max(dataCount - 1, 0)) : kNothing);
}

void UIWrapContentEx::SetSlideArea(int count, EWrapDirection direction) {
  SetDirection(direction);
  SetCount(count, kNothing, Fill::Changed);
}

float UIWrapContentEx::itemSize() const {
  const engine::Vec2 step = CellSize() + gap;
  return sideways ? step.x : step.y;
}

void UIWrapContentEx::GetRealAndWrapIndex(int& wrapIndex, int& realIndex, int dataCount) const {
  const int first = FirstIndex();
  // Limited to the last start that still leaves an entry for each cell: with 20 entries and 8
  // cells, 15 becomes 12.
  if (first != kNothing) realIndex = std::clamp(first, 0, std::max(dataCount - CellCount(), 0));
  wrapIndex = 0;
  for (int i = 0; i < CellCount(); ++i)
    if (IndexOf(i) == first) wrapIndex = i;
}
