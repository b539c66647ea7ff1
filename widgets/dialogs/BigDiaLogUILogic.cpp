/*
 * Shows a long text with an OK button and an optional Cancel button. Each answer closes the dialog
 * first and then runs the callback of the question that Close returns; if it returns none, nothing
 * runs.
 */
#include "widgets/dialogs/BigDiaLogUILogic.h"

#include "ui/WidgetHelper.h"

void BigDiaLogUILogic::LoadResource() {
  need("TitleLabel", mTitleLab);
  need("DiaLogDesLab", mDiaLogLab);
  need("OKButton", mOKBtn).click(this, &BigDiaLogUILogic::OnOkClick);
  need("CancelButton", mCancelBtn).click(this, &BigDiaLogUILogic::OnCancelClick);
  need("WindowCloseButton", mCloseBtn).click(this, &BigDiaLogUILogic::OnCloseWindow);
}

void BigDiaLogUILogic::ReloadDatas() {
  if (!mData) return;
  UIHelper::SetLabelInfo(mTitleLab, mData->mTitle);
  UIHelper::SetLabelInfo(mDiaLogLab, mData->mDesc);
  // Comes after the new text is set, because the scroll position depends on its length.
  UpdateScrollViewReposition("TextView");
  UIHelper::SetLabelInfo(mOKBtn, mData->mOKStr);
  UIHelper::SetLabelInfo(mCancelBtn, mData->mCancelStr);
  UpdateActive(mCloseBtn, !mData->mCancelStr.empty());
}

void BigDiaLogUILogic::OnCloseWindow(Ref<engine::Node> clicked) {
  // A question without a Cancel caption has only one answer, so closing the window counts as OK.
  if (mData && mData->mCancelStr.empty())
    OnOkClick(clicked);
  else
    OnCancelClick(clicked);
}

void BigDiaLogUILogic::OnOkClick(Ref<engine::Node>) {
  if (const auto asked = Close()) asked->mOKCallback();
}
void BigDiaLogUILogic::OnCancelClick(Ref<engine::Node>) {
  if (const auto asked = Close()) asked->mCancelCallback();
}
