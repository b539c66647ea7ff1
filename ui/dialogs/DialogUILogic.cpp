#include "ui/dialogs/DialogUILogic.h"

#include "core/state/RunDatas.h"
#include "ui/UIHelper.h"

namespace {

struct Shown : RunDatas<Shown> {
  DialogUILogic::Visible visible = DialogUILogic::kHidden;
};

}  // namespace

DialogUILogic::Visible DialogUILogic::IsDialogVisible() { return Shown::Ins().visible; }
void DialogUILogic::SetDialogVisible(Visible visible) { Shown::Ins().visible = visible; }

void DialogUILogic::ShowUI(const Param& param) {
  SetDialogVisible(kShown);
  OkCancelDialog::ShowUI(param);
}

void DialogUILogic::HideUI() {
  const bool loadingWaits = IsDialogVisible() == kLoadingWaits;
  SetDialogVisible(kHidden);
  OkCancelDialog::HideUI();
  if (loadingWaits) UIHelper::CloseLoadingUI();
}

// ---- with a title

void CDNDialogUILogic::LoadResource() {
  need("DialogDescWifi", mDialogDescWifi);
  need("TitleLabel", mTitleLabel);
  DialogUILogic::LoadResource();
}

void CDNDialogUILogic::ReloadDatas() {
  DialogUILogic::ReloadDatas();
  if (!mData) return;
  UpdateLabel(mDialogDescWifi, mData->Desc2);
  UpdateLabel(mTitleLabel, mData->Title);
  PlaceButtons(135, -90);
}
