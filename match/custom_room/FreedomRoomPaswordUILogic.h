#pragma once

#include "state/match/custom_room/CustomRoomRequests.h"
#include "ui/Screen.h"

// Asks for the password of a room, and stays until the server has let them in.
class FreedomRoomPaswordUILogic : public Dialog<RoomDoor> {
public:
  bool CanReflesh() const override { return false; }  // would empty it
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnSureBtn();
  Ref<engine::InputField> mInput;
};
