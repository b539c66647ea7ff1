#pragma once

#include "ui/lists/CellList.h"

#include <cstdint>
#include <vector>

// The badges of a player's complete sets of vehicles, in any layout with a `SetSigns`
// (data/ui/common/SetSigns.ui).
class SetSigns {
public:
  void Show(const Ref<engine::Node>& row, const std::vector<std::uint32_t>& sets);  // of StdCollection

private:
  class Sign;
  CellList<Sign> mSigns;
  Ref<engine::Node> mRow;
};
