#include "localserver/battle/Fights.h"

#include "base/Number.h"
#include "localserver/World.h"
#include "localserver/battle/VehicleOf.h"
#include "protocol/PROTO_CMD_TYPE.h"

namespace localserver {

using namespace PROTO_MATCH;
using PROTO_CMD_TYPE::CMD_TYPE_MATCH;

namespace {

constexpr std::uint32_t kTcp = 8;  // a kind of address

}  // namespace

RoleId RoleOf(const std::string& uid) { return ReadNumber<RoleId>(uid).value_or(0); }

Fights::Fights(Lobby& lobby) : battles(lobby.world.loop, lobby.world.battleServer, std::uint32_t(lobby.Random())), lobby_(lobby) {
  // Battles end with the server, their players' games don't: who fought then must be told.
  lobby.Tables("fights", {"CREATE TABLE fighting (role INTEGER PRIMARY KEY)"});
  battles.released = [this](const std::string& role, const std::string& battle) { Release(role, battle); };
  battles.unwatched = [this](const std::string& role) {
    lobby_.Do("a guest goes home", [&] {
      if (const auto player = lobby_.Online(RoleOf(role))) player->Send(CMD_TYPE_MATCH, SM_ROOM_FIGHT_END);
    });
  };
  lobby.OnEntered([this](Player& player) { Enter(player); });
}

std::string Fights::Start(BattlePlan plan, bool call) {
  plan.ended = [this, own = std::move(plan.ended)](BattleResult& result) {
    const BattleResult before = result;
    const bool given = lobby_.Do("the end of a battle", [&] {
      if (own) own(result);
      for (const auto& give : ended_) give(result);
    });
    if (!given) result = before;  // nobody reads of what he didn't get
  };
  std::vector<std::string> roles;
  for (const SeatPlan& seat : plan.seats)
    if (!seat.role.empty()) roles.push_back(seat.role);
  const std::string id = battles.Start(std::move(plan));
  for (const std::string& role : roles) {
    lobby_.db.Run("INSERT OR REPLACE INTO fighting VALUES (?)", RoleOf(role));
    if (call) lobby_.Of(RoleOf(role)).Send(CallOf(role));
  }
  return id;
}

bool Fights::Join(const std::string& battle, const SeatPlan& seat) {
  if (!battles.Join(battle, seat)) return false;
  lobby_.db.Run("INSERT OR REPLACE INTO fighting VALUES (?)", RoleOf(seat.role));
  return true;
}

TSM_ROOM_FIGHT_START Fights::CallOf(const std::string& role) {
  TSM_ROOM_FIGHT_START call;
  const auto ticket = battles.TicketOf(role);
  if (!ticket) return call;
  call.battle_id = ticket->battle;
  call.check_code = ticket->code;
  call.addresss.push_back(
      {.address = lobby_.HostFor(RoleOf(role)), .port = std::uint32_t(lobby_.world.BattlePort()), .Type = kTcp});
  return call;
}

// Exactly once for each battle: in the lobby it would open the main screen again. Whoever is away hears it when he returns.
void Fights::Release(const std::string& role, const std::string& battle) {
  lobby_.Do("the way back from a battle", [&] {
    for (const auto& hear : released_) hear(role, battle);
    const auto player = lobby_.Online(RoleOf(role));
    if (!player) return;
    lobby_.db.Run("DELETE FROM fighting WHERE role = ?", player->role);
    player->Send(CMD_TYPE_MATCH, SM_ROOM_FIGHT_END);
  });
}

// Also a program that was started anew goes back into a battle that runs.
void Fights::Enter(Player& player) {
  if (battles.TicketOf(player.Uid())) return player.Send(CallOf(player.Uid()));
  if (lobby_.db.Run("DELETE FROM fighting WHERE role = ?", player.role) > 0) player.Send(CMD_TYPE_MATCH, SM_ROOM_FIGHT_END);
}

SeatPlan SeatOf(const Player& player, const Garage::Owned& vehicle, std::uint32_t camp) {
  SeatPlan seat{.role = player.Uid(), .camp = camp, .grade = vehicle.rank, .vehicle = VehicleOf(Garage::SetupOf(player, vehicle))};
  for (const Garage::Owned& own : Garage::All(player))
    if (own.vehicle == vehicle.vehicle) {
      seat.vehicle.UseEquipPaintStyle = own.ownPaints;
      seat.vehicle.UsePaintTheme = own.theme;
    }
  seat.vehicle.PlayerName = player.Name();
  seat.player.Level = player.Level();
  seat.player.rankScore = std::uint32_t(player.Tally("ladder", Period::Ever));
  return seat;
}

}  // namespace localserver
