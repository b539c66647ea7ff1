#pragma once

#include "engine/ui/controls/toggle.h"
#include "ui/dialogs/DialogData.h"
#include "ui/dialogs/RecordDialog.h"

// A question that the player can silence for the day.
class DialogCheckUILogic : public RecordDialog<DialogCheckParam> {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  bool ClosesOnBackKey() const override { return false; }
  void OnClickToggle(Ref<engine::UIToggle> toggle);
  void OnClickOKButton(Ref<engine::Node>) { Answer(DialogClikeType::E_ClickOK); }
  void OnClickCloseButton(Ref<engine::Node>) { Answer(DialogClikeType::E_ClickCancel); }
  void Answer(DialogClikeType button);

  Ref<engine::UIToggle> mShowToggle;
  Ref<engine::Label> mDialogDesc;
};
