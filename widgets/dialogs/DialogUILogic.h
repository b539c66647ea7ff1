#pragma once

#include "widgets/dialogs/OkCancelDialog.h"

// The plain dialog of the lobby, and of loading screens: one of these stays until it is closed.
class DialogUILogic : public OkCancelDialog {
public:
  void ShowUI(const Param& param) override;
  void HideUI() override;

  // Whether one is visible, and whether the loading screen waits for it to close.
  enum Visible : std::int32_t { kHidden, kShown, kLoadingWaits };
  static Visible IsDialogVisible();
  static void SetDialogVisible(Visible visible);

  void PrePopAllUI() override;

protected:
  void OnDestory() override { SetDialogVisible(kHidden); }
};

// With a title, and room for a second text.
class CDNDialogUILogic : public DialogUILogic {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  Ref<engine::Label> mDialogDescWifi, mTitleLabel;
};
