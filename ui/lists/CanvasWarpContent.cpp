/*
 * Passes each fill on to onInitializeItem by entry index, without the cell's number.
 */
#include "ui/lists/CanvasWarpContent.h"

void CanvasWarpContent::Init(int dataCount) {
  if (dataCount <= 0) return;
  leastCells = viewCount * perLine;
  onFill = [this](engine::Node& cell, int, int index) { onInitializeItem(&cell, index); };
  SetCount(dataCount, 0);
}
