#pragma once

#include "social/share/ShareScreen.h"

// A picture of the player's last battle for their friends: their vehicle, and what they did in it.
class ShareMVPUILogic final : public ShareScreen {
public:
  void ReloadDatas() override;

private:
  void ShowBattle();
};
