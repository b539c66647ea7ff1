/*
 * Derives a player's VIP level from a lifetime tally of points and tells the player and other
 * features when it rises. The level itself is not stored: VipOf works it out from the tally and
 * the VIP rows at each call. GainVip adds points, compares the level before and after, and on a
 * rise resends the shop and calls the VipRises listeners.
 */
#include "localserver/economy/Vip.h"

#include "localserver/activities/TaskCounts.h"
#include "protocol/PROTO_VIP.h"
#include "rules/economy/VipRewards.h"
#include "tables/rows_shop.h"

namespace localserver {

namespace {
Counter PointsOf(const Player& player) { return player.Tally("vip.points", Period::Ever); }
}  // namespace

VipState VipOf(const Player& player) {
  // Takes the cost of each level off the points. If levels 0 and 1 cost 100 and 200, 250 points
  // give level 1 with exp 150. The last level has no next row, so the loop stops there and exp
  // keeps growing.
  std::int64_t points = PointsOf(player);
  VipState state;
  for (const StdVip* row;
       (row = VipRewards::RowOf(state.level)) && VipRewards::RowOf(state.level + 1) && points >= row->lvUpNeedExp;
       ++state.level)
    points -= row->lvUpNeedExp;
  state.exp = std::uint32_t(points);
  return state;
}

void GainVip(Player& player, std::int64_t exp) {
  // Must be read before the tally changes, as the level is derived from it.
  const std::uint32_t before = VipLevel(player);
  PointsOf(player) += exp;
  const VipState now = VipOf(player);
  player.Send(PROTO_VIP::TSM_VIP_UPDATE_LV{.level = now.level, .exp = now.exp});
  if (now.level == before) return;
  SendVipShop(player);
  for (const auto& send : player.lobby.Part<VipRises>().listeners) send(player);
  // Counts levels, not rises: going from 2 to 5 at once reports 3.
  Did(player, PROTO_TASKCOND::ETaskCondType_VipLvUp, now.level - before);
  Did(player, PROTO_TASKCOND::ETaskCondType_VipLv);
}

Counter BoughtInVipShop(const Player& player, std::uint32_t slot) {
  return player.Tally("vip.shop." + std::to_string(slot), Period::Day);
}

void SendVipShop(const Player& player) {
  const StdVip* row = VipRewards::RowOf(VipLevel(player));
  if (!row) return;
  PROTO_VIP::TSM_VIP_ITEM shop{.List = VipRewards::Shop(*row)};
  for (PROTO_VIP::TVipItem& one : shop.List) one.BuyCount = std::uint32_t(BoughtInVipShop(player, one.ID));
  player.Send(std::move(shop));
}

}  // namespace localserver
