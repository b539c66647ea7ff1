#pragma once

#include "engine/ui/controls/toggle.h"
#include "ui/Screen.h"
#include "widgets/dialogs/DialogData.h"

// A question that the player can silence for the day.
class DialogCheckUILogic : public Dialog<DialogCheckParam> {
public:
  bool CanReflesh() const override { return false; }  // would remove the player's tick
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnCloseWindow(Ref<engine::Node>) override { OnClickCloseButton(); }
  void OnClickToggle(Ref<engine::UIToggle> toggle);
  void OnClickOKButton() { Answer(DialogClikeType::E_ClickOK); }
  void OnClickCloseButton() { Answer(DialogClikeType::E_ClickCancel); }
  void Answer(DialogClikeType button);

  Ref<engine::UIToggle> mShowToggle;
};
