// Gifts that players compose of one item from each group, while their event runs.
#include "base/Format.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Shops.h"
#include "localserver/lobby/NeedRow.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_SELECT_PACKET.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <set>

using namespace localserver;

namespace {

namespace packet = PROTO_SELECT_PACKET;

constexpr std::string_view kChoice = "choice";

// Refuses if the event isn't on, so that callers can use `begin` without a check. SendChoices asks
// Activities itself, because an empty list must go out even then.
Run ChoiceRun(const Player& player) {
  const auto run = player.lobby.Part<Activities>().Now(player, kChoice);
  if (!run || !run->IsOn()) throw Refused(eRoom_NotForSale);
  return *run;
}

// The start of the run is part of the lookup, so the purchase limit counts from 0 again in the
// next run.
Counter GiftsBought(const Player& player, const StdSelectGift& gift, const Run& run) {
  return player.Tally(Format("choice.{0}", gift.ID), run.begin);
}

packet::TPacketData GiftRecord(const Player& player, const StdSelectGift& gift, const Run& run) {
  return {.id = std::uint32_t(gift.ID),
          .count = std::uint32_t(GiftsBought(player, gift, run)),
          .activity_id = std::uint32_t(gift.ActivityID)};
}

void SendChoices(const Player& player) {
  packet::TSM_PACKET_LIST message;
  const auto run = player.lobby.Part<Activities>().Now(player, kChoice);
  if (run && run->IsOn())
    for (const StdSelectGift& gift : GetMetaDataMap<StdSelectGift>())
      message.packet_list.push_back(GiftRecord(player, gift, *run));
  player.Send(std::move(message));
}

// The items of a gift: exactly one of each group. Refuses other choices, and players who have reached the purchase
// limit.
Items GiftItems(const Player& player, const StdSelectGift& gift, const std::vector<std::int64_t>& chosen) {
  player.Need(FunctionType::GiftOfChoice);
  // With a limit of 3, the fourth attempt finds 3 and is refused. ChoiceRun also refuses here if
  // the event is over.
  if (GiftsBought(player, gift, ChoiceRun(player)) >= gift.PurchaseLimit) throw Refused(eRoom_TooMuch);
  // `groups` collects the groups chosen from, `open` those that the gift has.
  std::set<std::int32_t> groups, open;
  for (const StdSelectGiftAward& award : GetMetaDataMap<StdSelectGiftAward>())
    if (award.StdSelectGiftId == gift.ID) open.insert(award.Group);
  Items items;
  for (const std::int64_t id : chosen) {
    const auto* award = GetMetaData<StdSelectGiftAward>(id);
    // insert reports false for a second item of the same group, which also covers an id that is
    // sent twice.
    if (!award || award->StdSelectGiftId != gift.ID || !groups.insert(award->Group).second)
      throw Refused(eRoom_NotForSale);
    items.push_back({award->Item, award->Number});
  }
  // Catches missing groups: choices from groups 1 and 2 are too few for a gift with 1, 2 and 3.
  if (groups != open) throw Refused(eRoom_NotForSale);
  Shops::NeedNew(player, items);
  return items;
}

// Checks neither the choice nor the limit: callers pass what GiftItems has just returned. The
// purchase is counted before the record is made, so the client gets the new count.
void GiveGift(Player& player, const StdSelectGift& gift, const Items& items) {
  const Run run = ChoiceRun(player);
  Counter bought = GiftsBought(player, gift, run);
  ++bought;
  player.Give(items);
  // Free gifts, with neither currency nor product, don't count for the task.
  if (gift.currency || !gift.Product.empty()) Did(player, PROTO_TASKCOND::ETaskCondType_ActivityBuy);
  packet::TSM_PACKET_UPDATE message;
  message.packet.Make() = GiftRecord(player, gift, run);
  player.Send(std::move(message));
}

// Buys a gift for in-game money, or gives a free one. Gifts for play money need an order.
template <class T> void BuyGift(Player& player, const T& request) {
  const StdSelectGift& gift = NeedRow<StdSelectGift>(request.packet_id);
  if (!gift.Product.empty()) throw Refused(eRoom_NotForSale);
  // The choice and the limit are checked before the price is taken.
  const Items items = GiftItems(player, gift, {request.item_idx.begin(), request.item_idx.end()});
  if (gift.currency) player.Pay({MoneyItem(std::uint32_t(gift.currency)), gift.Number});
  GiveGift(player, gift, items);
}

Items GiftItems(const Player& player, const Sale& sale) {
  const StdSelectGift& gift = NeedRow<StdSelectGift>(sale.Id(0));
  // The first number is the gift, the others are the chosen rows: 7, 21, 34 means gift 7 with rows
  // 21 and 34. Id(0) has already refused an empty list, so begin() + 1 is valid.
  return GiftItems(player, gift, {sale.ids.begin() + 1, sale.ids.end()});
}

}  // namespace

void ChoiceFeature(Lobby& lobby) {
  Activities& events = lobby.Part<Activities>();
  events.On(kChoice);
  events.OnSend(SendChoices);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_SELECT_PACKET, packet::CM_PACKET_REQUEST, SendChoices);
  // Both requests go the same way: the gift's row decides whether it costs something, not the kind
  // of request.
  lobby.On([](Player& player, const packet::TCM_PACKET_BUY& request) { BuyGift(player, request); });
  lobby.On([](Player& player, const packet::TCM_GET_REAWARD& request) { BuyGift(player, request); });
  lobby.Part<Charges>().AddSeller(
      {.tag = "choice.*",
       .word = "1|",
       .costs = [](const Sale& sale) { return NeedRow<StdSelectGift>(sale.Id(0)).Product; },
       .check = [](const Player& player, const Sale& sale) { return Offered{GiftItems(player, sale)}; },
       .give =
           [](Player& player, const Sale& sale) {
             // GiftItems runs again for the payment, since the run or the limit may have ended
             // after the order. It throws before anything is counted or given.
             GiveGift(player, NeedRow<StdSelectGift>(sale.Id(0)), GiftItems(player, sale));
           }});
}
