// Daily, weekly and monthly packs (StdDailyGift). Buyers then claim the packs and the bonus of their period. A free
// daily gift is for all players (data/server/pack_bonuses.tsv).
#include "localserver/economy/Charges.h"
#include "localserver/economy/Vip.h"
#include "localserver/lobby/NeedRow.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_GIFT_PACK.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>
#include <utility>

using namespace localserver;
using namespace PROTO_GIFT_PACK;

namespace {

// Types other than month and week, the free daily gift among them, count by the day.
Period PeriodOf(std::int64_t type) {
  return type == emGiftPack_Month ? Period::Month : type == emGiftPack_Week ? Period::Week : Period::Day;
}

// Refuses a type without packs instead of returning an empty list, so a caller may take the first
// element unchecked. The pointers lead to rows of the table itself.
std::vector<const StdDailyGift*> PacksOf(std::int64_t type) {
  std::vector<const StdDailyGift*> packs;
  for (const StdDailyGift& row : GetMetaDataMap<StdDailyGift>())
    if (row.type == type) packs.push_back(&row);
  if (packs.empty()) throw Refused(eRoom_NotForSale);
  return packs;
}

// The returned Counter writes through to the player's tally, which is why GivePack can raise it
// directly with ++. The count starts again with each new period of the pack's type.
Counter BoughtNow(const Player& player, const StdDailyGift& pack) {
  return player.Tally("pack.bought." + std::to_string(pack.id), PeriodOf(pack.type));
}
// Packs that are paid and not claimed yet: they never expire.
Counter Waiting(const Player& player, const StdDailyGift& pack) {
  return player.Tally("pack.waits." + std::to_string(pack.id), Period::Ever);
}
// Whether the bonus of this day, week or month has been earned. Like the packs it then waits until it is claimed.
Counter BonusEarned(const Player& player, std::int64_t type) {
  // All packs of a type share this count. It goes up with each pack bought, but only the step from
  // 0 to 1 earns a bonus (GivePack).
  return player.Tally("pack.bonus." + std::to_string(type), PeriodOf(type));
}
Counter BonusWaits(const Player& player, std::int64_t type) {
  return player.Tally("pack.bonus.waits." + std::to_string(type), Period::Ever);
}

// None if the operator has left this bonus out.
Items BonusItems(const Player& player, std::int64_t type) {
  // The first row with this type decides; later ones for the same type are ignored.
  for (const DataRow& row : ServerRows(player.lobby, "pack_bonuses.tsv"))
    if (row.Number("gift_type") == type) return row.ItemList("items");
  return {};
}

// A paid pack that waits comes before everything else. With buyNum 2, the first purchase shows
// emNotGet, its claim brings back emNotBuy, and after the second purchase and claim it is
// emAlreadyGet.
emGiftPackStatus StatusOf(const Player& player, const StdDailyGift& pack) {
  return Waiting(player, pack) > 0 ? emNotGet : BoughtNow(player, pack) < pack.buyNum ? emNotBuy : emAlreadyGet;
}
// The free gift needs no purchase: without any count it is ready at once. Claiming raises
// BonusEarned, which turns it into emAlreadyGet until the next day.
emGiftPackStatus BonusStatus(const Player& player, std::int64_t type) {
  if (BonusWaits(player, type) > 0) return emNotGet;
  if (BonusEarned(player, type) > 0) return emAlreadyGet;
  return type == emGiftPack_Daily_Free ? emNotGet : emNotBuy;
}

// Sends the whole state in two messages, packs and then bonuses. Each purchase or claim ends with
// this call, so the player sees the new counters.
void SendPacks(const Player& player) {
  TSM_GIFT_PACK_INFO packs;
  for (const StdDailyGift& pack : GetMetaDataMap<StdDailyGift>())
    packs.gift_pack_list.push_back({.std_id = std::uint32_t(pack.id),
                                    .status = StatusOf(player, pack),
                                    .buy_count = std::uint32_t(BoughtNow(player, pack))});
  player.Send(std::move(packs));
  TSM_EXTEND_GIFT_PACK_INFO bonuses;
  for (const auto type : {emGiftPack_Day, emGiftPack_Week, emGiftPack_Month, emGiftPack_Daily_Free})
    if (!BonusItems(player, type).empty())
      bonuses.extend_list.push_back({.gift_type = type, .status = BonusStatus(player, type)});
  player.Send(std::move(bonuses));
}

// ---- buying

Items ItemsIn(const StdDailyGift& pack) { return ReadPairs(pack, "itemid{}", "count{}", PairRule::StopAtEmptyPair); }

// Returns what is in it for certain.
Items CheckPack(const Player& player, const StdDailyGift& pack) {
  player.Need(FunctionType::GiftPack);
  // cmp_less compares the values correctly even if one side is signed and the other unsigned,
  // where a plain < could convert a negative number to a huge one.
  if (std::cmp_less(VipLevel(player), pack.viplevel) || BoughtNow(player, pack) >= pack.buyNum)
    throw Refused(eRoom_NotForSale);
  return ItemsIn(pack);
}
// Only the counters change here. The items follow when the player claims the pack, so nothing is
// rolled or stored at the purchase.
void GivePack(const Player& player, const StdDailyGift& pack) {
  ++BoughtNow(player, pack);
  ++Waiting(player, pack);
  // The first weekly pack raises the count to 1 and adds one waiting bonus; a second and third
  // raise it to 2 and 3 and add none.
  if (++BonusEarned(player, pack.type) == 1) ++BonusWaits(player, pack.type);
}

// Registers two sellers. Id(0) of the sale is a pack's id for the first and a gift type for the
// second.
void SellPacks(Charges& charges) {
  charges.AddSeller(
      {.tag = "pack.*",
       .word = "GiftPack:",
       .costs = [](const Sale& sale) { return NeedRow<StdDailyGift>(sale.Id(0)).Product; },
       .check = [](const Player& player,
                   const Sale& sale) { return Offered{CheckPack(player, NeedRow<StdDailyGift>(sale.Id(0)))}; },
       .give =
           [](Player& player, const Sale& sale) {
             GivePack(player, NeedRow<StdDailyGift>(sale.Id(0)));
             SendPacks(player);
           }});
  // All packs of a period at once, unless one of them has already been bought.
  charges.AddSeller({.tag = "packs.*",
                     .word = "GiftPackOneKey:",
                     .costs = [](const Sale& sale) { return PacksOf(sale.Id(0))[0]->BuyEmAll; },
                     .check =
                         [](const Player& player, const Sale& sale) {
                           Offered all;
                           for (const StdDailyGift* pack : PacksOf(sale.Id(0))) {
                             std::ranges::copy(CheckPack(player, *pack), std::back_inserter(all.items));
                             // Stricter than CheckPack, which refuses only at the limit: a pack
                             // with buyNum 2 that was bought once can still be sold alone, but not
                             // as part of the whole set.
                             if (BoughtNow(player, *pack) > 0) throw Refused(eRoom_NotForSale);
                           }
                           return all;
                         },
                     .give =
                         [](Player& player, const Sale& sale) {
                           // Each pack counts toward the same bonus, so the whole set earns one at
                           // most.
                           for (const StdDailyGift* pack : PacksOf(sale.Id(0))) GivePack(player, *pack);
                           SendPacks(player);
                         }});
}

// ---- claiming

void ClaimPack(Player& player, const TCM_GET_GIFT_PACK& request) {
  const StdDailyGift& pack = NeedRow<StdDailyGift>(request.std_id);
  Counter waiting = Waiting(player, pack);
  if (waiting <= 0) throw Refused(eSign_NotNow);
  // One request claims one pack; if two wait, the second needs another request.
  --waiting;
  Items items = ItemsIn(pack);
  constexpr std::uint32_t kCertain = 10000;
  // The chance is in parts of 10000: with 2500, remainders 0 to 2499 add the extra item, and 10000
  // adds it every time. Both extras are rolled separately, so a pack may yield none, one or both.
  for (const auto& [item, count, chance] : {std::tuple(pack.EXitemid1, pack.EXcount1, pack.EXprobability1),
                                            std::tuple(pack.EXitemid2, pack.EXcount2, pack.EXprobability2)})
    if (item && count && player.lobby.Random() % kCertain < std::uint32_t(chance)) items.push_back({item, count});
  player.Give(Summed(items));
  SendPacks(player);
}

void ClaimPackBonus(Player& player, const TCM_GET_GIFT_EXTEND& request) {
  player.Need(FunctionType::GiftPack);
  const Items items = BonusItems(player, request.gift_type);
  if (items.empty() || BonusStatus(player, request.gift_type) != emNotGet) throw Refused(eSign_NotNow);
  // BonusStatus has already returned emNotGet. Without a waiting bonus it does so only for the
  // free gift, so the other branch can't hand out a bonus that wasn't earned.
  if (Counter waits = BonusWaits(player, request.gift_type); waits > 0)
    --waits;
  else
    ++BonusEarned(player, request.gift_type);  // the free one
  player.Give(items);
  SendPacks(player);
}

}  // namespace

// The packs are sent again on a new day because the counters of the day, week or month may have
// started afresh.
void GiftPackFeature(Lobby& lobby) {
  SellPacks(lobby.Part<Charges>());
  lobby.OnEnter(SendPacks);
  lobby.OnNewDay(SendPacks);
  lobby.On(ClaimPack);
  lobby.On(ClaimPackBonus);
}
