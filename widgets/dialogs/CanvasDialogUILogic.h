#pragma once

#include "widgets/dialogs/OkCancelDialog.h"

// The dialog over a battle, whose controls are hidden meanwhile.
class CanvasDialogUILogic : public OkCancelDialog {
public:
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  Ref<engine::Label> mDialogDescSubTmp;
};

// With a heading, and a second text.
class CanvasDialogExUILogic : public CanvasDialogUILogic {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  Ref<engine::Label> mTitle;
};
