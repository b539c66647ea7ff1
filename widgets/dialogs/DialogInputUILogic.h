#pragma once

#include "ui/Screen.h"
#include "widgets/dialogs/DialogData.h"

// Asks for a text. It keeps what was typed when the same question was asked the last time.
class DialogInputUILogic : public Dialog<DiaLogInputData> {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnCloseWindow(Ref<engine::Node> clicked) override { OnCancelClick(clicked); }
  void OnOkClick(Ref<engine::Node>);
  void OnCancelClick(Ref<engine::Node>);

  std::string mQuestion;  // the last one
  Ref<engine::Label> mDesLab;
  Ref<engine::InputField> mInputLab;
  Ref<engine::Button> mOkBtnObj, mCancelBtnObj;
};
