#pragma once

#include "social/share/ShareScreen.h"

#include <cstdint>

// A picture of the player's last battle for their friends: their vehicle, and what they did in it.
class ShareMVPUILogic final : public ShareScreen {
public:
  void ReloadDatas() override;

private:
  void ShowBattle();
  void ShowShares(std::uint64_t damage, std::uint64_t allDamage, std::uint64_t kills, std::uint64_t allKills);
};
