#pragma once

#include "engine/ui/scroll/scroll_list.h"

// The recycled list of screens over a battle.
class CanvasWarpContent : public engine::ScrollList {
public:
  static constexpr std::string_view kName = "CanvasWarpContent";
  using OnInitializeItem = Callback<void(Ref<engine::Node> go, int dataIndex)>;
  OnInitializeItem onInitializeItem;
  int viewCount = 5;  // lines that have items at least

  void Init(int dataCount);                     // from the first entry on; nothing without entries
  void ResetPosition() { Refresh(Fill::All); }  // fills them all again; the view stays
  void Clear() { SetCount(0); }

  // ---- Nothing in the game calls what follows.
  void setDataCount(int count) { SetCount(count, kNothing, Fill::Changed); }
};
