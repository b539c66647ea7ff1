/*
 * Turns a range of line numbers into an entry count for the base list, whose fills go on to
 * onInitializeItem.
 */
#include "ui/lists/WrapContentEx.h"

#include <cstdlib>

void WrapContentEx::SortBasedOnScrollMovement() {
  if (!IsCreatChildren) return;
  std::vector<Ref<engine::Node>> cells;
  for (engine::Node* child : Node().Children())
    if (child->ActiveSelf()) cells.push_back(child);
  TakeCells(std::move(cells));
  ResetChildPositions();
}

void WrapContentEx::ResetChildPositions() {
  onFill = [this](engine::Node& cell, int number, int index) { onInitializeItem(&cell, number, index); };
  // Both ends count, in either order: -4..0 with 3 per line gives 15.
  SetCount((std::abs(maxIndex - minIndex) + 1) * perLine, 0);
}

void WrapContentEx::OnLateUpdate() {
  if (IsInit) ScrollList::OnLateUpdate();
}
