#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// All sets of vehicles, what the player has of each, and what a complete one brings: a panel of the research screen.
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
