#include "ui/dialogs/OkCancelDialog.h"

using engine::Node;

void OkCancelDialog::LoadResource() {
  need("OKLabel", mOKDesc);
  need("CancelLabel", mCancelDesc);
  need("DialogDescTmp", mDialogDescTmp);
  need("OKButton", mOkButton).click(this, &OkCancelDialog::OnOKClick);
  need("CancelButton", mCancelButton).click(this, &OkCancelDialog::OnCancelClick);
  need("CloseButton", mCloseButton).click(this, &OkCancelDialog::OnCloseWindow);
}

void OkCancelDialog::ShowUI(const Param& param) {
  UISubsystem::LoseFocus();
  if (!mCover) mCover.emplace(BattleCover::kHidesControls);
  RecordDialog::ShowUI(param);
}

void OkCancelDialog::HideUI() {
  RecordDialog::HideUI();
  mCover.reset();
}

void OkCancelDialog::ReloadDatas() {
  if (!mData) return;
  UpdateLabel(mDialogDescTmp, mData->Desc);
  UpdateLabel(mOKDesc, mData->OKStr);
  UpdateLabel(mCancelDesc, mData->CancelStr);
  UpdateActive(mOkButton, !mData->OKStr.empty());
  UpdateActive(mCancelButton, !mData->CancelStr.empty());
  PlaceButtons(135, -50);
}

void OkCancelDialog::PlaceButtons(float side, float height) {
  const bool two = mData && !mData->CancelStr.empty();
  UpdatePosition(mOkButton, {two ? side : 0, height, 0});
  UpdatePosition(mCancelButton, {-side, height, 0});
}

void OkCancelDialog::OnOKClick(Ref<Node>) {
  if (!MayAnswer()) return;
  if (const auto asked = Close()) asked->OKCallback();
}
void OkCancelDialog::OnCancelClick(Ref<Node>) {
  if (const auto asked = Close()) asked->CancelCallback();
}
