/*
 * Asks a question with a tick box. The player's tick is written into the question's Check, and
 * Answer passes it on with the button pressed, after closing. Cancel, the close button and the
 * mask all give the same answer.
 */
#include "widgets/dialogs/DialogCheckUILogic.h"

#include "ui/WidgetHelper.h"

void DialogCheckUILogic::LoadResource() {
  need("Toggle", mShowToggle);
  need("OKButton").click(this, &DialogCheckUILogic::OnClickOKButton);
  for (const char* refuses : {"CancelButton", "CloseButton", "mask"})
    need(refuses).click(this, &DialogCheckUILogic::OnClickCloseButton);
  if (mShowToggle) mShowToggle->onChange = {this, &DialogCheckUILogic::OnClickToggle};
}

void DialogCheckUILogic::ReloadDatas() {
  // Without a question there is nothing to show, so the dialog closes itself.
  if (!mData) return OnCloseWindow({});
  UIHelper::SetToggleValue(mShowToggle, mData->Check == 1);
  UIHelper::SetLabelInfo(mShowToggle, mData->DialogToggleLabel);
  UpdateLabel("DialogDesc", mData->DialogDes);
}

void DialogCheckUILogic::OnClickToggle(Ref<engine::UIToggle> toggle) {
  if (mData) mData->Check = toggle->Value();
}

void DialogCheckUILogic::Answer(DialogClikeType button) {
  if (const auto asked = Close()) asked->ClickCallBack(button, asked->Check);
}
