#pragma once

#include "garage/paint/screens/PaintItemUI.h"
#include "state/garage/vehicles/AVehicle.h"
#include "ui/lists/CellList.h"
#include "widgets/crew/CommanderCells.h"

class SimpleMemberItem;

// The set-up of another player's vehicle: its paints, their commanders, their crew. Only data that they have shared is
// shown.
class ViewAllPCMUILogic : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override;
  void Init(const AVehicle& vehicle);

private:
  CellList<PaintItemUI> mItems;
  CellList<CommanderCard> mCommanderItemList;
  CellList<SimpleMemberItem> mMemberItemList;
};
