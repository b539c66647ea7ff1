#pragma once

#include "crew/commanders/screens/CommanderCells.h"
#include "garage/paint/screens/PaintItemUI.h"
#include "garage/vehicles/AVehicle.h"
#include "ui/lists/CellList.h"

class SimpleMemberItem;

// How another player has set up their vehicle: its paints, their commanders, their crew. Only those stand there that
// they have told of.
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
