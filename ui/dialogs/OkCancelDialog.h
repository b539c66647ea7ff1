#pragma once

#include "battle/hud/BattleCover.h"
#include "ui/dialogs/DialogData.h"
#include "ui/dialogs/RecordDialog.h"

// A text with an OK and a Cancel button. Closing it otherwise answers nothing. The controls of a battle hide meanwhile.
class OkCancelDialog : public RecordDialog<DialogData> {
public:
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  virtual bool MayAnswer() const { return true; }  // OK counts
  void PlaceButtons(float side, float height);     // side: of each from the middle, when there are two

  void OnOKClick(Ref<engine::Node>);
  void OnCancelClick(Ref<engine::Node>);

  Ref<engine::Label> mOKDesc, mCancelDesc, mDialogDescTmp;
  Ref<engine::Node> mOkButton, mCancelButton, mCloseButton;

private:
  std::optional<BattleCover> mCover;
};
