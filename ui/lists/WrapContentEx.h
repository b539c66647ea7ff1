#pragma once

#include "engine/ui/scroll/scroll_list.h"

// A recycled grid over cells that its screen has created. The range of line numbers defines the number of entries.
class WrapContentEx : public engine::ScrollList {
public:
  static constexpr std::string_view kName = "WrapContentEx";
  Callback<void(Ref<engine::Node> go, int wrapIndex, int realIndex)> onInitializeItem;
  int minIndex = 0, maxIndex = 0;  // of the lines
  bool IsCreatChildren = true;     // still looks for its cells
  bool IsInit = true;              // false: other code is moving the cells

  void ResetChildPositions();

  void OnLateUpdate() override;

  // ---- Nothing in the game calls what follows.
  void SortBasedOnScrollMovement();  // takes the children that are switched on as its cells, and fills them
};
