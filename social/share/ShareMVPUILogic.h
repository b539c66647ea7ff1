#pragma once

#include "social/share/ShareScreen.h"

// A picture of the player's last battle for his friends: his vehicle, and what he did in it.
class ShareMVPUILogic final : public ShareScreen {
public:
  void ReloadDatas() override;

private:
  void ShowBattle();
};
