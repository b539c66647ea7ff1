// The week of a vehicle, an event: the activity centre shows its tasks (data/server/activity_lines.tsv), and this
// feature sells a pack for the vehicle.
#include "base/Format.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Shops.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ERROR.h"
#include "protocol/PROTO_TASKVEHICLE.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

using namespace localserver;
using namespace PROTO_ERROR;
using namespace PROTO_TASKVEHICLE;

namespace {

constexpr std::string_view kVehicleWeek = "vehicle";

// `row` and `gift` point into the tables, while `run` is a copy that holds the times.
struct ShownVehicle {
  const StdVehicleActive* row;
  const StdVehicleActiveGiftList* gift;  // null: none
  Run run;
};
// Empty if the activity has no run for the player, or if the run's `param` finds no table row. A
// result doesn't mean that the run is on: `NeedGift` checks that before selling.
std::optional<ShownVehicle> VehicleOfTheWeek(const Player& player) {
  const auto run = player.lobby.Part<Activities>().Now(player, kVehicleWeek);
  const auto* row = run ? GetMetaData<StdVehicleActive>(run->param) : nullptr;
  if (!row) return std::nullopt;
  const StdVehicleActiveGiftList* gift = nullptr;
  // If several gifts name this group, the last one in the table's order wins.
  for (const StdVehicleActiveGiftList& one : GetMetaDataMap<StdVehicleActiveGiftList>())
    if (one.GiftGroup == row->ID) gift = &one;
  return ShownVehicle{row, gift, *run};
}

Items ItemsIn(const StdVehicleActiveGiftList& gift) {
  return ReadPairs(gift, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyId);
}
// `shown.gift` must not be null. The counter belongs to the gift's ID together with the beginning
// of the run; callers read it and also increment it.
Counter GiftsBought(const Player& player, const ShownVehicle& shown) {
  return player.Tally(Format("vehicle gift {0}", shown.gift->ID), shown.run.begin);
}
// Players who own the vehicle already don't need its pack.
bool HasItAlready(const Player& player, const StdVehicleActiveGiftList& gift) {
  return Shops::HasAlready(player, ItemsIn(gift));
}

TTaskVehicleGroup Describe(const Player& player, const ShownVehicle& shown) {
  TTaskVehicleGroup group{.group_id = std::uint32_t(shown.row->ID),
                          .vehicle_id = std::uint32_t(shown.row->Vehicle),
                          .activity_id = player.lobby.Part<Activities>().IdOf(kVehicleWeek)};
  if (!shown.gift) return group;
  const auto most = std::uint32_t(shown.gift->BuyNum);
  const auto bought = std::uint32_t(GiftsBought(player, shown));
  // For an owner `buy_num` equals `max_num`, so the pack appears as sold out: with `BuyNum` 3 and
  // nothing bought, an owner gets 3 of 3, another player 0 of 3.
  group.gift = TTaskVehicleGift{.gift_id = std::uint32_t(shown.gift->ID),
                                .begin_time = std::uint32_t(shown.run.begin),
                                .end_time = std::uint32_t(shown.run.end),
                                .buy_num = HasItAlready(player, *shown.gift) ? most : bought,
                                .max_num = most};
  return group;
}

void SendVehicles(const Player& player) {
  TSM_TASKVEHICLE_ACTIVITY all;
  if (const auto shown = VehicleOfTheWeek(player)) all.group_list.push_back(Describe(player, *shown));
  player.Send(std::move(all));
}

// Shared by both ways to buy. It throws if the player can't have the gift, so callers may use
// `gift` of the result without a null check. The requested ID must be that of the gift shown now,
// not just of some table row.
ShownVehicle NeedGift(const Player& player, std::int64_t id) {
  const auto shown = VehicleOfTheWeek(player);
  if (!shown || !shown->run.IsOn()) throw Refused(eTeam_TaskVehicle_ActivityNotOpen);
  if (!shown->gift || shown->gift->ID != id) throw Refused(eTeam_TaskVehicle_GiftIDError);
  if (GiftsBought(player, *shown) >= shown->gift->BuyNum || HasItAlready(player, *shown->gift))
    throw Refused(eTeam_TaskVehicle_GiftBuyNumError);
  return *shown;
}
void GiveGift(Player& player, const ShownVehicle& shown) {
  // Counted first, since `Describe` reads the counter for the update: the first purchase with
  // `BuyNum` 1 is sent as 1 of 1, and the next `NeedGift` refuses.
  ++GiftsBought(player, shown);
  player.Give(ItemsIn(*shown.gift));
  player.Send(TSM_TASKVEHICLE_ACTIVITY_UPDATE{.group_data = Describe(player, shown)});
}

}  // namespace

void VehicleGiftFeature(Lobby& lobby) {
  lobby.Part<Activities>().OnSend(SendVehicles);
  lobby.Part<Shops>().OnOwned(SendVehicles);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_TASKVEHICLE, CM_TASKVEHICLE_ACTIVITY, [](Player& player) { SendVehicles(player); });
  lobby.On([](Player& player, const TCM_TASKVEHICLE_GIFT_BUY& request) {
    const ShownVehicle shown = NeedGift(player, request.gift_id);
    if (shown.gift->currency <= 0) throw Refused(eTeam_TaskVehicle_GiftIDError);  // it costs play money
    // Paying comes before `GiveGift`, so if `Pay` throws, neither the count nor the items change.
    player.Pay({MoneyItem(std::uint32_t(shown.gift->currency)), shown.gift->Theprice});
    GiveGift(player, shown);
  });
  // The price depends on the table row alone, while `check` and `give` both look for the gift anew
  // and apply the conditions of their moment.
  lobby.Part<Charges>().AddSeller(
      {.tag = "vehicle.*",
       .word = "5|",
       .costs =
           [](const Sale& sale) {
             const auto* gift = GetMetaData<StdVehicleActiveGiftList>(sale.Id(0));
             if (!gift) throw Refused(eTeam_TaskVehicle_GiftIDError);
             return gift->Product;
           },
       .check = [](const Player& player,
                   const Sale& sale) { return Offered{ItemsIn(*NeedGift(player, sale.Id(0)).gift)}; },
       .give = [](Player& player, const Sale& sale) { GiveGift(player, NeedGift(player, sale.Id(0))); }});
}
