/*
 * Declares the dialog for a long text, which is filled from a BigDialogData and answers through
 * its OK or Cancel callback.
 */
#pragma once

#include "ui/Screen.h"
#include "widgets/dialogs/DialogData.h"

// A long text below a heading.
class BigDiaLogUILogic : public Dialog<BigDialogData> {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnCloseWindow(Ref<engine::Node>) override;
  void OnOkClick(Ref<engine::Node>);
  void OnCancelClick(Ref<engine::Node>);

  Ref<engine::Label> mTitleLab, mDiaLogLab;
  Ref<engine::Button> mOKBtn, mCancelBtn;
  Ref<engine::Node> mCloseBtn;
};
