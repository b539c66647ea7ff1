/*
 * Asks the player for a text and passes it to the OK callback once the dialog is closed.
 */
#include "widgets/dialogs/DialogInputUILogic.h"

#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"

void DialogInputUILogic::LoadResource() {
  need("DialogDescTmp", mDesLab);
  need("InputLab", mInputLab);
  need("OKButton", mOkBtnObj).click(this, &DialogInputUILogic::OnOkClick);
  need("CancelButton", mCancelBtnObj).click(this, &DialogInputUILogic::OnCancelClick);
  ClosesWith("CloseButton", "mask");
}

void DialogInputUILogic::ReloadDatas() {
  if (!mData) return;
  const auto caption = [](const std::string& text, std::string_view fallback) {
    return text.empty() ? L(fallback) : text;
  };
  // exchange stores the new question and returns the previous one. Asking A after A leaves the
  // field alone, while B after A empties it.
  if (std::exchange(mQuestion, mData->mDesStr) != mData->mDesStr && mInputLab) mInputLab->SetValue("");
  UIHelper::SetLabelInfo(mDesLab, mData->mDesStr);
  UIHelper::SetLabelInfo(mOkBtnObj, caption(mData->mOKStr, "ID_OK"));
  UIHelper::SetLabelInfo(mCancelBtnObj, caption(mData->mCancelStr, "ID_Cancel"));
}

void DialogInputUILogic::OnOkClick(Ref<engine::Node>) {
  // The dialog closes before the field is checked, so OK closes it even without an input field,
  // but then no callback runs.
  if (const auto asked = Close(); asked && mInputLab) asked->mOnOKCallBack(mInputLab->Value());
}
void DialogInputUILogic::OnCancelClick(Ref<engine::Node>) {
  if (const auto asked = Close()) asked->mOnCancelCallBack();
}
