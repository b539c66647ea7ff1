// Daily gifts for play money: one of each group. Higher VIP levels get better ones (StdGift).
#include "localserver/economy/Charges.h"
#include "localserver/economy/Offers.h"
#include "localserver/economy/Vip.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_RECHARGEEVERYDAY.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

using namespace localserver;
using namespace PROTO_RECHARGEEVERYDAY;

namespace {

// Ids 21 and 27 are both in group 2.
int GroupOf(const StdGift& gift) { return gift.id / 10; }

// The gift of the same group that the player has bought today; 0: none.
Counter BoughtToday(const Player& player, const StdGift& gift) {
  // Holds a gift's id, not a number of purchases. The name contains the group, so buying one gift
  // blocks the others of its group for the day.
  return player.Tally("gift." + std::to_string(GroupOf(gift)), Period::Day);
}

void SendGifts(const Player& player) {
  const std::uint32_t vip = VipLevel(player);
  TSM_CHARGEINFO message;
  for (const StdGift& gift : GetMetaDataMap<StdGift>()) {
    // Both ends of the range are included. These functions compare the values correctly even if
    // one type is signed and the other isn't.
    if (std::cmp_less(vip, gift.viplevel_start) || std::cmp_greater(vip, gift.viplevel_end)) continue;
    // It may be one of a lower VIP level: what replaces it comes tomorrow.
    const std::int64_t id = BoughtToday(player, gift);
    // If gift 21 was bought before the player rose to the level of 22, then 21 is sent as bought
    // in place of 22.
    const StdGift* bought = GetMetaData<StdGift>(id);
    const StdGift& sent = bought ? *bought : gift;
    // isBuy depends on the counter, so the group stays bought even if the stored id no longer has
    // a row.
    message.recharge_list.push_back({.giftid = std::uint32_t(sent.id),
                                     .isBuy = id > 0,
                                     .chargeid = sent.Recharge,
                                     .group_id = std::uint32_t(GroupOf(sent))});
  }
  player.Send(std::move(message));
}

// The paid tag finds the gift through its Recharge column. The seller's "gift.*" also matches tags
// that no row has; these end in the refusal.
const StdGift& GiftOf(const Sale& sale) {
  for (const StdGift& gift : GetMetaDataMap<StdGift>())
    if (gift.Recharge == std::string(sale.item.activity_tag)) return gift;
  throw Refused(eRoom_NotForSale);
}

// The check and the payment both read the contents here, so the order is compared with what is
// really given.
Items ItemsIn(const StdGift& gift) { return ReadPairs(gift, "itemid{}", "count{}", PairRule::SkipEmptyPairs); }

}  // namespace

void DailyGiftFeature(Lobby& lobby) {
  lobby.Part<Charges>().AddSeller({.tag = "gift.*",
                                   .check =
                                       [](const Player& player, const Sale& sale) {
                                         player.Need(FunctionType::DailyGift);
                                         const StdGift& gift = GiftOf(sale);
                                         // The gifts of a lower VIP level may still be on the screen.
                                         if (std::cmp_less(VipLevel(player), gift.viplevel_start) ||
                                             BoughtToday(player, gift) > 0)
                                           throw Refused(eRoom_NotForSale);
                                         return Offered{ItemsIn(gift)};
                                       },
                                   .give =
                                       [](Player& player, const Sale& sale) {
                                         const StdGift& gift = GiftOf(sale);
                                         // Assigns the id instead of counting up. This must happen
                                         // before SendGifts, which reads it for the new list.
                                         BoughtToday(player, gift) = gift.id;
                                         player.Give(ItemsIn(gift));
                                         SendGifts(player);
                                       }});
  lobby.Part<Offers>().Add({.order = 65,
                            .function = FunctionType::DailyGift,
                            .tag = "gift.11",  // they all cost the same
                            .due = [](const Player& player) {
                              // One gift bought today, from whichever group, ends this offer for
                              // the day.
                              return std::ranges::none_of(GetMetaDataMap<StdGift>(), [&](const StdGift& gift) {
                                return BoughtToday(player, gift) > 0;
                              });
                            }});
  // The list depends on the day and the VIP level, so it is sent again when either changes.
  lobby.OnEnter(SendGifts);
  lobby.OnNewDay(SendGifts);
  lobby.Part<VipRises>().listeners.push_back(SendGifts);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_RECHARGEEVERYDAY, CM_GET_CHARGEINFO, SendGifts);
}
