#pragma once

#include "match/custom_room/CustomTeamItem.h"
#include "ui/lists/CellList.h"

#include <string>

// The spectators of a room, and the free places. A panel of the room's screen.
class FreedomRoomWatchUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

  TFunctionCallback<const CustomTeamItem&> OnSeat;

private:
  void OnPerson(const std::string& role);

  CellList<CustomTeamItem> mSeats;
};
