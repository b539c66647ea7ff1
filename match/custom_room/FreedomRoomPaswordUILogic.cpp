#include "match/custom_room/FreedomRoomPaswordUILogic.h"

void FreedomRoomPaswordUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("PasswordInput", mInput);
  need("SureButton").click(this, &FreedomRoomPaswordUILogic::OnSureBtn);
}
void FreedomRoomPaswordUILogic::ReloadDatas() { mInput->SetValue(""); }

void FreedomRoomPaswordUILogic::OnSureBtn() {
  if (mData && !mInput->Value().empty()) EnterRoom(*mData, mInput->Value());
}
