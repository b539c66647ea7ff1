/*
 * Keeps the list of shops and decides what a player may buy in them. Send and Greet call the
 * functions that features have added; the static checks compare the player with the conditions in
 * the tables, and the goods with what the player owns or has room for. Owned gathers changes of
 * ownership and calls the registered functions a little later, if the player is still online.
 */
#include "localserver/economy/Shops.h"

#include "localserver/activities/Passes.h"
#include "localserver/crew/CrewRoom.h"
#include "localserver/economy/Cards.h"
#include "localserver/economy/Vip.h"
#include "localserver/garage/Garage.h"
#include "localserver/match/Ladder.h"
#include "localserver/social/guild/Guilds.h"
#include "rules/economy/ItemKind.h"
#include "rules/economy/ShopConditions.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_ranking.h"
#include "tables/rows_shop.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

namespace localserver {

void Shops::Send(const Player& player, PROTO_SHOP::ESHOP_TYPE type) const {
  if (std::ranges::find(all_, type, &Shop::type) == all_.end()) throw Refused(eRoom_NotForSale);
  for (const Shop& shop : all_)
    if (shop.type == type) shop.send(player);
}

void Shops::Greet(const Player& player) const {
  for (const Shop& shop : all_)
    if (shop.greets) shop.send(player);
}

FunctionType Shops::FunctionOf(std::uint32_t shop) {
  for (const StdShopRank& row : GetMetaDataMap<StdShopRank>())
    if (std::uint32_t(row.id) == shop) return FunctionType(row.FunctionOpen);
  return FunctionType::None;
}

bool Shops::IsOpen(const Player& player, std::uint32_t shop) {
  return MeetsShop(
      shop, [&player](ShopCondition condition, std::int32_t parameter) { return IsMet(player, condition, parameter); });
}
void Shops::NeedOpen(const Player& player, std::uint32_t shop) {
  if (!IsOpen(player, shop)) throw Refused(eShop_Locked);
}

bool Shops::HasAlready(const Player& player, const Items& goods, std::int64_t count) {
  // An item that can be had once blocks the order if several would come at once, even if the
  // player has none. For a lent vehicle the search is for fight_convert_id, the vehicle that it
  // stands in for, so its owner isn't lent it too.
  return std::ranges::any_of(goods, [&](const ItemCount& one) {
    const auto* item = GetMetaData<StdItem>(one.id);
    if (!item) return false;
    if (IsHadOnce(*item)) return count > 1 || one.count > 1 || player.Count(std::uint32_t(one.id)) > 0;
    const bool isVehicle = TurnsInto(item, PROTO_ITEMPACK::ItemType_Vehicle);
    const auto* lent = isVehicle ? GetMetaData<StdVehicle>(item->item_to_param2) : nullptr;
    return lent &&
           Garage::Find(player, std::uint32_t(WayOf(*lent) == VehicleWay::Lent ? lent->fight_convert_id : lent->id));
  });
}

void Shops::NeedNew(const Player& player, const Items& goods, std::int64_t count) {
  if (HasAlready(player, goods, count)) throw Refused(eGarage_HasIt);
  std::int64_t people = 0;
  // Goods with 2 people ordered 3 times need 6 places: with 5 free the order is refused, with 6 it
  // passes.
  for (const ItemCount& one : goods)
    if (TurnsInto(GetMetaData<StdItem>(one.id), PROTO_ITEMPACK::ItemType_Member)) people += one.count * count;
  if (people > CrewRoom(player)) throw Refused(eCrew_Full);
}

void Shops::Owned(const Player& player) {
  // A role already in news_ has a call waiting, so further changes before it runs add none.
  if (owned_.empty() || !player.lobby.Reaches(player.role) || !news_.insert(player.role).second) return;
  // Keeps the role instead of the player, who may be gone when this runs. The role is erased
  // first, even if the player is offline by then, so that later changes, including those made by
  // the functions called here, can schedule a new call.
  player.lobby.schedule.After(0, [this, &lobby = player.lobby, role = player.role] {
    news_.erase(role);
    if (auto online = lobby.Online(role))
      for (const auto& send : owned_) send(*online);
  });
}

bool Shops::IsMet(const Player& player, ShopCondition condition, std::int32_t parameter) {
  switch (condition) {
    case ShopCondition::MilitaryRank: return std::cmp_greater_equal(player.Level(), parameter);
    case ShopCondition::Vip: return std::cmp_greater_equal(VipLevel(player), parameter);
    case ShopCondition::GuildLevel: {
      const auto guild = player.lobby.Part<Guilds>().Of(player.role);
      return guild && std::cmp_greater_equal(guild->level, parameter);
    }
    case ShopCondition::Ladder: {
      // The parameter is the key of a StdSports row, not a score; without that row the condition
      // isn't met.
      const auto* grade = GetMetaData<StdSports>(parameter);
      return grade && player.lobby.Part<Ladder>().ScoreOf(player, Ladder::kAlone) >= grade->min;
    }
    case ShopCondition::BattlePass: return player.lobby.Part<Passes>().Of(player, PassKind::Battle).level >= parameter;
    case ShopCondition::MonthCards:
      // A parameter above 0 asks for both cards, whatever its size.
      return parameter <= 0 || (HasCard(player, Cards::kMonth) && HasCard(player, Cards::kSecondMonth));
    default: return true;  // unknown conditions don't count
  }
}

}  // namespace localserver
