#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// All sets of vehicles, the player's progress in each, and the rewards of complete ones: a panel of the research
// screen.
class HandBookUILogic : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  class HBVehicleItem;
  class HBPropertyItem;
  class TypeItempProfile;

  CellList<TypeItempProfile> mListItemProfile;
};
