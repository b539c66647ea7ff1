#pragma once

#include "io/input/BattleCover.h"
#include "ui/RecordDialog.h"
#include "widgets/dialogs/DialogData.h"

// A text with an OK and a Cancel button, or one of them. The controls of a battle are hidden meanwhile.
class OkCancelDialog : public RecordDialog<DialogData> {
public:
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void LoadResource() override;
  void ReloadDatas() override;

  // The dialog above all screens, outside their stack: it gets the Back key.
  static Ref<OkCancelDialog> InFront();

protected:
  virtual bool MayAnswer() const { return true; }  // OK counts
  void PlaceButtons(float side, float height);     // side: of each from the middle, when there are two

  void OnCloseWindow(Ref<engine::Node>) override;
  void OnOKClick(Ref<engine::Node>);
  void OnCancelClick(Ref<engine::Node>);

  Ref<engine::Label> mOKDesc, mCancelDesc, mDialogDescTmp;
  Ref<engine::Node> mOkButton, mCancelButton, mCloseButton;

private:
  std::optional<BattleCover> mCover;
};
