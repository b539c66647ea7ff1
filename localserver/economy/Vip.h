#pragma once

#include "localserver/lobby/Player.h"

#include <functional>
#include <vector>

namespace localserver {

// Payments increase the VIP level (StdVip). Every cent is a point.
struct VipState {
  std::uint32_t level = 0, exp = 0;  // exp: since this level was reached
};
VipState VipOf(const Player& player);
inline std::uint32_t VipLevel(const Player& player) { return VipOf(player).level; }
void GainVip(Player& player, std::int64_t exp);
// Features whose offers depend on the level: lobby.Part<VipRises>().listeners.push_back(SendGifts);
struct VipRises {
  std::vector<std::function<void(Player& player)>> listeners;
};

Counter BoughtInVipShop(const Player& player, std::uint32_t slot);  // today
void SendVipShop(const Player& player);                             // each level has its own shop

}  // namespace localserver
