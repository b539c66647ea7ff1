#include "base/Clock.h"
#include "localserver/battle/Fights.h"
#include "localserver/garage/Loans.h"
#include "localserver/match/Matchmaker.h"
#include "localserver/match/Teams.h"
#include "rules/lobby/Errors.h"

using namespace localserver;
using namespace PROTO_VEHICLE;

namespace {

// Expired vehicles stay in the garage until their players have seen the message. Those that are also lent for some
// battles stay for these. No loan ends while its player waits for a battle or fights: the battle still belongs to it,
// and doesn't count as one of these.
void EndLoans(Lobby& lobby) {
  const auto over = lobby.db.Rows<RoleId, std::uint32_t, std::uint32_t>(
      "SELECT role, vehicle, uses FROM vehicle WHERE due > 0 AND due <= ? AND (due <> ? OR uses > 0)",
      Clock::UnixTime(), Garage::kOver);
  for (const auto& [role, vehicle, uses] : over) {
    const Player player = lobby.Of(role);
    if (lobby.Part<Matchmaker>().IsBusy(player)) continue;
    Garage::SetLoan(player, vehicle, uses ? 0 : Garage::kOver, uses);
    if (uses) continue;
    player.Send(TSM_VEHICLE_TIMEOUT{.VehicleID = vehicle});
    lobby.Part<Teams>().LoseVehicle(player, vehicle);
  }
}

// Counts a battle of a vehicle that is lent for some battles. After the last one its time is over, too. While it is
// also lent for a time, battles don't count.
void CountUse(const Player& player, std::uint32_t vehicle) {
  const auto owned = Garage::Find(player, vehicle);
  if (!owned || !Garage::IsLent(vehicle) || owned->due || owned->uses == 0) return;
  Garage::SetLoan(player, vehicle, owned->uses == 1 ? std::uint32_t(Clock::UnixTime()) : 0, owned->uses - 1);
}

}  // namespace

// Vehicles that players have for a time, or for some battles.
void LentVehicleFeature(Lobby& lobby) {
  lobby.schedule.Every(1, [&lobby] { EndLoans(lobby); });
  lobby.On([](Player& player, const TCM_VEHICLE_DELETE& request) {
    const auto owned = Garage::Find(player, request.VehicleStdID);
    if (!owned || owned->due != Garage::kOver) throw Refused(eRoom_NotYourVehicle);
    Garage::Remove(player, request.VehicleStdID);
  });
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) {
    for (const BattleResult::Of& of : result.seats)
      if (const RoleId role = RoleOf(of.role))
        for (const std::uint32_t vehicle : of.driven) CountUse(lobby.Of(role), vehicle);
  });
}
