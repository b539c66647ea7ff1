#include "widgets/dialogs/CustomDialogUILogic.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "ui/language/StringMessageLoc.h"

void CustomDialogUILogic::LoadResource() {
  need("ProtectTime", mProtectTime);
  OkCancelDialog::LoadResource();
}

void CustomDialogUILogic::ReloadDatas() {
  OkCancelDialog::ReloadDatas();
  PlaceButtons(135, -50);
}

void CustomDialogUILogic::OnNewData() {
  StartTime = Clock::Now();
  mTimeFlag = false;
}

void CustomDialogUILogic::OnUpdate(float) {
  constexpr int kGuardTime = 10;
  if (mTimeFlag) return;
  const int left = kGuardTime - int(Clock::Now() - StartTime);
  mTimeFlag = left <= 0;
  UpdateEnabled(GetUIComponet<engine::Button>(mRoot, "OKButton"), mTimeFlag);
  UpdateLabel(mProtectTime, mTimeFlag ? std::string() : Format(L("ID_XGuardTime"), left));
}

void CustomDialogUILogic::HideUI() {
  if (!IsCovered()) mTimeFlag = false;
  OkCancelDialog::HideUI();
}
