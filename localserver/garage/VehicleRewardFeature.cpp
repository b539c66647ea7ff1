/*
 * Multiplies the experience, silver or finds of a battle by the bonuses of the vehicle used, until
 * each bonus has run out. Two paths share the same table rows and per-player counters: a client's
 * request only reads them, to list what is left, while a battle's earnings also count a use. The
 * lobby's messages lead to the first path, the list of earnings changes to the second.
 */
#include "base/Format.h"
#include "localserver/battle/Earnings.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_DOUBLE_REWARD.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

using namespace localserver;
using namespace PROTO_DOUBLE_REWARD;

namespace {

// The modes in which the bonuses apply.
constexpr EMatchMode kModes[] = {EMatchMode::EMatchModeNormal, EMatchMode::EMatchModeLadder};

std::vector<const StdVehicleReward*> BonusesOf(std::uint32_t vehicle) {
  std::vector<const StdVehicleReward*> all;
  // An id of 0 marks an empty slot. Unknown vehicles and bonuses are skipped too, so the list may
  // be empty.
  if (const auto* row = GetMetaData<StdVehicle>(vehicle))
    for (const std::int32_t id : {row->RewardID1, row->RewardID2, row->RewardID3, row->RewardID4})
      if (const auto* bonus = id ? GetMetaData<StdVehicleReward>(id) : nullptr) all.push_back(bonus);
  return all;
}

// If the player loses the vehicle and gets it again, the count continues.
Counter UsedOf(const Player& player, std::uint32_t vehicle, const StdVehicleReward& bonus) {
  return player.Tally(Format("bonus.{0}.{1}", vehicle, bonus.id), Period::Ever);
}

void Send(Player& player, const TCM_DOUBLE_VEHICLE& request) {
  TSM_DOUBLE_VEHICLE message{.vehicle_id = request.vehicle_id};
  for (const StdVehicleReward* bonus : BonusesOf(request.vehicle_id)) {
    const Counter used = UsedOf(player, request.vehicle_id, *bonus);
    // Used-up bonuses are left out, but the answer is sent even if none remain.
    if (used >= bonus->Number) continue;
    auto& one = message.double_list.emplace_back();
    one.double_type = std::uint32_t(bonus->Rewardtype1);
    one.use_count = std::uint32_t(std::int64_t(used));
    one.max_count = std::uint32_t(bonus->Number);
    one.multiple = std::uint32_t(bonus->multiple);
    for (const EMatchMode mode : kModes) one.match_mode.push_back(std::uint32_t(mode));
  }
  player.Send(std::move(message));
}

void Use(Earned& earned) {
  if (std::ranges::find(kModes, earned.result.matchMode) == std::end(kModes)) return;
  const std::uint32_t vehicle = earned.of.report.stdVehicleID;
  for (const StdVehicleReward* bonus : BonusesOf(vehicle)) {
    Counter used = UsedOf(earned.player, vehicle, *bonus);
    // Checked before counting, so that a battle without finds doesn't cost a use of a drop bonus.
    if (used >= bonus->Number || (bonus->Rewardtype1 == emDoubleTyppe_Drop && earned.finds == 0)) continue;
    ++used;
    // The normal amount is already included: a multiple of 3 gives 2 more, so 200 is passed for
    // experience or silver, and 2 finds become 2 + 2 * 2 = 6.
    const int more = bonus->multiple - 1;
    if (bonus->Rewardtype1 == emDoubleTyppe_Exp) earned.Add(earned.exp, "ID_VehicleAddReward", more * 100);
    if (bonus->Rewardtype1 == emDoubleTyppe_Money) earned.Add(earned.silver, "ID_VehicleAddReward", more * 100);
    if (bonus->Rewardtype1 == emDoubleTyppe_Drop) earned.finds += earned.finds * more;
  }
}

}  // namespace

// Some vehicles earn more in their first battles.
void VehicleRewardFeature(Lobby& lobby) {
  lobby.On(Send);
  lobby.Part<Earnings>().changes.push_back(Use);
}
