/*
 * Keeps OK disabled for the first ten seconds of each new question and shows the seconds left.
 */
#include "widgets/dialogs/CustomDialogUILogic.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "ui/language/StringMessageLoc.h"

void CustomDialogUILogic::LoadResource() {
  need("ProtectTime", protectTime_);
  OkCancelDialog::LoadResource();
}

void CustomDialogUILogic::OnNewData() {
  startTime_ = Clock::Now();
  timeFlag_ = false;
}

void CustomDialogUILogic::OnUpdate(float) {
  constexpr int kGuardTime = 10;
  if (timeFlag_) return;
  // Whole seconds are subtracted: after 3.7 s, 7 are left, and OK is enabled once 10 s have
  // passed.
  const int left = kGuardTime - int(Clock::Now() - startTime_);
  timeFlag_ = left <= 0;
  UpdateEnabled(GetUIComponet<engine::Button>(mRoot, "OKButton"), timeFlag_);
  UpdateLabel(protectTime_, timeFlag_ ? std::string() : Format(L("ID_XGuardTime"), left));
}

void CustomDialogUILogic::HideUI() {
  // A dialog that is merely covered keeps its finished countdown.
  if (!IsCovered()) timeFlag_ = false;
  OkCancelDialog::HideUI();
}
