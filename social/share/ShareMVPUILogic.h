#pragma once

#include "lobby/showroom/PreviewController.h"
#include "ui/Screen.h"

// A picture of the player's last battle for his friends: his vehicle, and what he did in it. It goes into his folder.
class ShareMVPUILogic final : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;
  void HideUI() override;

private:
  void ShowBattle();

  PreviewController mPreview;
};
