/*
 * Passes the typed password to EnterRoom with the room the dialog was opened for; an empty input
 * gives a toast instead, and each reload clears the field.
 */
#include "match/custom_room/FreedomRoomPaswordUILogic.h"

#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

void FreedomRoomPaswordUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("PasswordInput", mInput);
  need("SureButton").click(this, &FreedomRoomPaswordUILogic::OnSureBtn);
}
void FreedomRoomPaswordUILogic::ReloadDatas() { mInput->SetValue(""); }

void FreedomRoomPaswordUILogic::OnSureBtn() {
  if (mInput->Value().empty()) return UIHelper::ShowToast({L("ID_FreedomModeInputPasword")});
  if (mData) EnterRoom(*mData, mInput->Value());
}
