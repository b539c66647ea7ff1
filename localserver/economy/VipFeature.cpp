// The rewards of VIP levels: packages, a shop, and a daily gift (StdVip).
#include "base/Format.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/economy/Shops.h"
#include "localserver/economy/Vip.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/social/Abstracts.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_VIP.h"
#include "rules/economy/ItemSums.h"
#include "rules/economy/VipRewards.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_shop.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_VIP;

namespace {

// The packages of a level that the player has taken: bits of EPACKAGE_STATUS.
Counter PackagesOf(const Player& player, std::uint32_t level) {
  // One lifetime tally for each level, so packages of different levels don't affect each other.
  return player.Tally(Format("vip.packages.{0}", level), Period::Ever);
}
Counter GiftToday(const Player& player) { return player.Tally("vip.gift", Period::Day); }

// For requests that can't go on without a row: an unknown level ends in a refusal instead of a
// null pointer.
const StdVip& Row(std::uint32_t level) {
  const StdVip* row = VipRewards::RowOf(level);
  if (!row) throw Refused(eRoom_NotForSale);
  return *row;
}

void SendGift(const Player& player) { player.Send(TSM_VIP_DAY_AWARD_STATUS{.Getted = GiftToday(player) > 0}); }

void SendAll(Player& player) {
  // Sends the whole VIP screen on entering: level, packages of all levels with what was taken,
  // then shop and gift. The level is worked out once, so the level and exp in the message belong
  // together.
  const VipState state = VipOf(player);
  TSM_VIP_INFO info{.level = state.level, .exp = state.exp};
  // Stops at the first level without a row, so levels must be numbered from 0 without gaps to be
  // listed.
  for (std::uint32_t level = 0; const StdVip* row = VipRewards::RowOf(level); ++level)
    info.list.push_back({.level = level,
                         .status = std::uint32_t(PackagesOf(player, level)),
                         .FreeList = ListOf<TItem>(VipRewards::Free(*row)),
                         .BuyList = ListOf<TItem>(VipRewards::Package(*row)),
                         .CurrencyType = std::uint32_t(row->CostType),
                         .CurrencyCount = std::uint32_t(row->CostPrice)});
  player.Send(std::move(info));
  SendVipShop(player);
  SendGift(player);
}

// Players can take each package of the levels that they have reached once.
void TakePackage(Player& player, std::uint32_t level, EPACKAGE_STATUS which) {
  player.Need(FunctionType::VIP);
  const StdVip& row = Row(level);
  Counter taken = PackagesOf(player, level);
  // The level comes from the client, so it is checked against the level that the points give.
  // Lower levels stay open for packages that were not taken yet.
  if (level > VipLevel(player) || (taken & which)) throw Refused(eRoom_NotForSale);
  const bool bought = which == ePackage_Buy;
  const Items goods = bought ? VipRewards::Package(row) : VipRewards::Free(row);
  // A level without such a package is refused before any payment.
  if (goods.empty()) throw Refused(eRoom_NotForSale);
  // Payment comes before the mark and the goods, so if it throws, the package is neither marked
  // nor given.
  if (bought) player.Pay(VipRewards::PackagePrice(row));
  // Adding works as setting the bit only because the check above found it clear. Adding it a
  // second time would carry into another bit.
  taken += which;
  player.Give(goods);
  player.Send(TSM_VIP_UPDATE_PACKAGE{.level = level, .status = std::uint32_t(taken)});
}

void Buy(Player& player, const TCM_BUY_ITEM& request) {
  player.Need(FunctionType::VIP);
  // Only the shop of the current level is searched. The request just names an ID; item, price and
  // limit come from the shop's own entry.
  const auto shop = VipRewards::Shop(Row(VipLevel(player)));
  const auto item = std::ranges::find(shop, request.ID, &TVipItem::ID);
  if (item == shop.end()) throw Refused(eRoom_NotForSale);
  // The day's count belongs to the ID, not to the level. If the shops of two levels use the same
  // ID, purchases before a level rise still count after it.
  Counter bought = BoughtInVipShop(player, item->ID);
  if (bought >= item->BuyCountMax) throw Refused(eRoom_TooMuch);
  // Comes before the payment, so a refusal here costs the player nothing.
  Shops::NeedNew(player, {{item->ItemID, item->ItemCount}});
  player.Pay({MoneyItem(item->CurrencyType), item->CurrencyCount});
  ++bought;
  player.Give({item->ItemID, item->ItemCount});
  Did(player, PROTO_TASKCOND::ETaskCondType_ActivityBuy);
  player.Send(TSM_VIP_UPDATE_ITEM{.ID = item->ID, .BuyCount = std::uint32_t(bought)});
}

// One day's gift of the current level, multiplied. Days that were missed at a lower level are also
// paid at the level that the player has now.
Items GiftsFor(const Player& player, std::int64_t days) {
  return Times(VipRewards::EachDay(Row(VipLevel(player))), days);
}

// What the player could take and hasn't, since the last day on which they were here. Marks it as taken.
Items RestOfGifts(const Player& player) {
  // Today's counter is 0 or 1 and is taken off the paid days. With 3 paid days, a player who
  // hasn't taken today's gift gets 3 gifts, and one who has gets 2.
  Counter taken = GiftToday(player);
  const std::int64_t days = player.lobby.PaidDays(Run::kForever) - taken;
  if (days <= 0 || !player.MayUse(FunctionType::VIP)) return {};
  // Today is among the days paid here, so it is marked, and TakeGift then refuses until the next
  // day. A gift already taken today is not counted twice.
  if (!taken) ++taken;
  return GiftsFor(player, days);
}

void TakeGift(Player& player) {
  player.Need(FunctionType::VIP);
  Counter taken = GiftToday(player);
  const Items gift = GiftsFor(player, 1);
  // A level without a daily gift is refused too, and today stays unmarked.
  if (taken || gift.empty()) throw Refused(eSign_NotNow);
  ++taken;
  player.Give(gift);
  SendGift(player);
}

}  // namespace

void VipFeature(Lobby& lobby) {
  lobby.OnEnter(SendAll);
  // Purchases and the gift are tallied by day, so a player who stays online past the change of day
  // needs both again. The packages are tallied forever and are not resent.
  lobby.OnNewDay([](Player& player) {
    SendVipShop(player);
    SendGift(player);
  });
  lobby.Part<UnclaimedRewards>().Add("ID_SourceName_35", RestOfGifts);
  // Both requests share TakePackage; the bit passed here decides which goods are given and whether
  // they cost anything.
  lobby.On([](Player& player, const TCM_GET_PACKAGE& request) { TakePackage(player, request.level, ePackage_Free); });
  lobby.On([](Player& player, const TCM_BUY_PACKAGE& request) { TakePackage(player, request.level, ePackage_Buy); });
  lobby.On(Buy);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_VIP, CM_GET_DAY_AWARD, TakeGift);
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_VipLv,
        [](const Player& player, const StdTaskComplete&) { return VipLevel(player); });
  lobby.Part<Abstracts>().parts.push_back(
      [](const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown) { shown.vip_level = VipLevel(player); });
  lobby.Cheat("vip", [](Player& player, const Lobby::Words& words) {
    GainVip(player, words.Number<std::int64_t>(0, 100));
    return Format("VIP {0}", VipLevel(player));
  });
}
