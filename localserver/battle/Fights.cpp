#include "localserver/battle/Fights.h"

#include "base/Bytes.h"
#include "base/Clock.h"
#include "localserver/World.h"
#include "localserver/activities/Activities.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/economy/Fuel.h"
#include "localserver/economy/Vip.h"
#include "localserver/garage/Paints.h"
#include "localserver/match/Ladder.h"
#include "localserver/social/Titles.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/PROTO_VEHICLE.h"
#include "tables/rows_paint.h"
#include "tables/rows_social.h"
#include "tables/store.h"

namespace localserver {

using namespace PROTO_MATCH;
using PROTO_CMD_TYPE::CMD_TYPE_MATCH;

namespace {

constexpr std::uint32_t kBrokenOff = 10004;  // the game has a text for this error

// The battle is over for the player, so that it can't break off any more.
void NoteOver(const Lobby& lobby, const std::string& role) {
  lobby.db.Run("UPDATE fighting SET fuel = 0, gold = 0, running = 0 WHERE role = ?", RoleOf(role));
}

// For what couldn't be stored, such as on a full disk: tries again for a day, unless the server ends before.
void DoLater(Lobby& lobby, const std::function<void()>& work, int tries = 1440) {
  if (tries == 0) return;
  lobby.schedule.After(Clock::kMinute, [=, &lobby] {
    lobby.IfUndone([=, &lobby] { DoLater(lobby, work, tries - 1); });
    work();
  });
}

}  // namespace

Fights::Fights(Lobby& lobby)
    : battles(lobby.world.loop, lobby.world.battleServer, lobby.world.options.seed ? std::uint32_t(lobby.Random()) : 0),
      lobby_(lobby) {
  // Players in battles. Battles end with the server but the players' games continue, so they must be notified.
  lobby.Tables("fights",
               {"CREATE TABLE fighting (role INTEGER PRIMARY KEY)",
                // The result of the player's last battle; empty while it is running.
                "CREATE TABLE fight_result (role INTEGER, battle TEXT, package TEXT)",
                // What the player has paid for a battle that isn't over. If the server ends, they get it back.
                "ALTER TABLE fighting ADD COLUMN fuel INTEGER NOT NULL DEFAULT 0",
                "ALTER TABLE fighting ADD COLUMN gold INTEGER NOT NULL DEFAULT 0",
                // Whether they are told that it broke off.
                "ALTER TABLE fighting ADD COLUMN running INTEGER NOT NULL DEFAULT 0"});
  battles.released = [this](const std::string& role, const std::string& battle) { Release(role, battle); };
  battles.settled = [this](Seat& seat) {
    lobby_.Do("the result of a battle that a player has left", [&] {
      const Player player = lobby_.Of(RoleOf(seat.earns));
      if (IsFighting(player)) return;  // in another battle: they have their rewards, but aren't shown the result
      lobby_.db.Run("INSERT OR REPLACE INTO fighting (role) VALUES (?)", player.role);
      Keep(seat, seat.earns);
      // Spectators of another battle get it when that is over: this message would end it for them.
      if (!lobby_.Online(player.role) || battles.WatchedBy(player.Uid())) return;
      SendResult(player);
      player.Send(CMD_TYPE_MATCH, SM_ROOM_FIGHT_END);
    });
  };
  battles.watched = [this](const std::string& role) {
    lobby_.db.Run("INSERT OR IGNORE INTO fighting (role) VALUES (?)", RoleOf(role));
  };
  battles.unwatched = [this](const std::string& role) {
    lobby_.Do("a spectator leaves", [&] {
      lobby_.db.Run("INSERT OR REPLACE INTO fighting (role) VALUES (?)", RoleOf(role));
      const auto player = lobby_.Online(RoleOf(role));
      if (!player) return;
      SendResult(*player);  // of a battle that they have left before
      player->Send(CMD_TYPE_MATCH, SM_ROOM_FIGHT_END);
    });
  };
  lobby.BeforeEnter([this](Player& player) { ForgetOld(player); });
  lobby.OnEntered([this](Player& player) { Enter(player); });
  lobby.OnDelete([this](Player& player) { battles.Leave(player.Uid()); });
  lobby.On(CMD_TYPE_MATCH, CM_ROOM_FIGHT_END, [this](Player& player) {
    if (!IsFighting(player)) Forget(player);  // else the message is about the previous battle
  });
}

std::string Fights::Start(BattlePlan plan, bool call) {
  const auto give = [this, own = std::move(plan.ended)](BattleResult& result) {
    for (BattleResult::Of& of : result.seats) {
      if (of.role.empty()) continue;
      // Players who have deleted their account since it began get no rewards, and no places in rankings.
      if (lobby_.Of(RoleOf(of.role)).Name().empty()) {
        of.role.clear();
        continue;
      }
      const Battle* fought = battles.Of(of.role);  // whoever left this one may be in another battle
      if (!fought || fought->id == result.battle) NoteOver(lobby_, of.role);
    }
    if (own) own(result);
    if (result.matchMode == EMatchMode::EMatchModeCustom) return;  // no rewards there: friends could arrange the result
    for (const auto& listener : ended_) listener(result);
  };
  plan.ended = [this, give](BattleResult& result) {
    const BattleResult before = result;
    if (lobby_.Do("the end of a battle", [&] { give(result); })) return;
    result = before;  // players don't see rewards that they haven't got
    DoLater(lobby_, [give, before] {
      BattleResult again = before;
      give(again);
    });
  };
  plan.mayTalk = [this] { return !lobby_.Part<Activities>().IsClosed("nochat"); };
  RenameOpponents(
      plan, lobby_.Random,
      [this](const std::string& name) {
        return !name.empty() && lobby_.db.First<int>("SELECT 1 FROM role WHERE name = ?", name);
      },
      lobby_.world.options.data);
  std::vector<std::string> roles;
  for (const SeatPlan& seat : plan.seats)
    if (!seat.role.empty()) roles.push_back(seat.role);
  const std::string id = battles.Start(std::move(plan));
  for (const std::string& role : roles) {
    Begin(role);
    if (call) lobby_.Of(RoleOf(role)).Send(CallOf(role));
  }
  return id;
}

bool Fights::Join(const std::string& battle, const SeatPlan& seat) {
  if (!battles.Join(battle, seat)) return false;
  Begin(seat.role);
  return true;
}

void Fights::Begin(const std::string& role) {
  lobby_.db.Run("INSERT OR REPLACE INTO fighting (role, running) VALUES (?, 1)", RoleOf(role));
  lobby_.db.Run("DELETE FROM fight_result WHERE role = ?", RoleOf(role));
  SendDrivenVehicles(lobby_.Of(RoleOf(role)));
  for (const auto& listener : begun_) listener(role);
}

void Fights::Paid(const std::string& role, std::int64_t fuel) {
  lobby_.db.Run("UPDATE fighting SET fuel = ? WHERE role = ?", fuel, RoleOf(role));
}
void Fights::PaidGold(const Player& player, std::int64_t more) {
  lobby_.db.Run("UPDATE fighting SET gold = gold + ? WHERE role = ?", more, player.role);
}

Seat* Fights::SeatOf(const Player& player) {
  Battle* battle = battles.Of(player.Uid());
  return battle ? battle->SeatOf(player.Uid()) : nullptr;
}

void Fights::SendDrivenVehicles(const Player& player) {
  PROTO_VEHICLE::TSM_VEHICLE_USEING driven;
  if (const Seat* seat = SeatOf(player)) {
    driven.VehicleID.push_back(seat->vehicle.StdVehicleID);
    for (const StandbyVehicle& next : seat->standby) driven.VehicleID.push_back(next.vehicle.StdVehicleID);
  }
  player.Send(std::move(driven));
}

TSM_ROOM_FIGHT_START Fights::CallOf(const std::string& role) {
  const auto ticket = battles.TicketOf(role);
  return ticket ? CallWith(*ticket) : TSM_ROOM_FIGHT_START();
}

TSM_ROOM_FIGHT_START Fights::CallWith(const Battles::Ticket& ticket) const {
  TSM_ROOM_FIGHT_START call{.battle_id = ticket.battle, .check_code = ticket.code};
  call.addresss.push_back({.address = lobby_.HostFor(RoleOf(ticket.role)),
                           .port = std::uint32_t(lobby_.world.BattlePort()),
                           .Type = lobby_.world.BattleAddressType()});
  return call;
}

void Fights::Forget(const Player& player) {
  lobby_.db.Run("DELETE FROM fighting WHERE role = ?", player.role);
  lobby_.db.Run("DELETE FROM fight_result WHERE role = ?", player.role);
}

// Absent players get the result when they return, and so do those whose lost connection wasn't noticed: it is stored
// until their game has confirmed it.
void Fights::Release(const std::string& role, const std::string& battle) {
  const auto release = [=, this] {
    NoteOver(lobby_, role);
    for (const auto& listener : released_) listener(role, battle);
    Battle* fought = battles.Find(battle);
    Seat* seat = fought ? fought->SeatOf(role) : nullptr;
    if (seat) Keep(*seat, role);
    const auto player = lobby_.Online(RoleOf(role));
    if (!player) return;
    SendDrivenVehicles(*player);
    if (seat && !seat->Present()) SendResult(*player);
    player->Send(CMD_TYPE_MATCH, SM_ROOM_FIGHT_END);
  };
  if (lobby_.Do("leaving a battle", release)) return;
  // Otherwise their vehicle would stay in battle, and their team would wait for them.
  DoLater(lobby_, [=, this] {
    if (!battles.TicketOf(role)) release();  // not in another battle
  });
}

void Fights::Keep(const Seat& seat, const std::string& role) {
  for (const auto& package : seat.sent)
    lobby_.db.Run("INSERT INTO fight_result VALUES (?, ?, ?)", RoleOf(role), seat.battle.id,
                  std::string(package.begin(), package.end()));
}

void Fights::SendResult(const Player& player) {
  constexpr auto kAll = "SELECT battle, package FROM fight_result WHERE role = ? ORDER BY rowid";
  for (const auto& [battle, package] : lobby_.db.Rows<std::string, std::string>(kAll, player.role))
    player.Send(TSM_ROOM_FIGHT_RESULT{.battle_id = battle, .package = Bytes(package.begin(), package.end())});
}

// Players who return after days aren't greeted with a defeat that they don't remember. They still get back what a
// battle without a result has cost.
void Fights::ForgetOld(const Player& player) {
  if (player.LastSeen() > Clock::UnixTime() - Clock::kDay || IsFighting(player)) return;
  lobby_.db.Run("UPDATE fighting SET running = 0 WHERE role = ?", player.role);
  lobby_.db.Run("DELETE FROM fight_result WHERE role = ?", player.role);
}

// Players who have restarted their game return to their running battle.
void Fights::Enter(Player& player) {
  SendDrivenVehicles(player);
  if (battles.TicketOf(player.Uid())) return player.Send(CallOf(player.Uid()));
  if (const auto guest = battles.WatchedBy(player.Uid())) return player.Send(CallWith(*guest));
  const auto fought = lobby_.db.First<std::int64_t, std::int64_t, bool>(
      "SELECT fuel, gold, running FROM fighting WHERE role = ?", player.role);
  if (!fought) return;
  const auto& [fuel, gold, running] = *fought;
  if (running) player.Send(PROTO_ROOM_MAIN::TSM_ERROR{.error = kBrokenOff});
  if (fuel > 0) Fuel::Return(player, fuel);
  if (gold > 0) player.Give({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), gold});
  NoteOver(lobby_, player.Uid());
  SendResult(player);
  player.Send(CMD_TYPE_MATCH, SM_ROOM_FIGHT_END);
}

// Those of the player's titles that are shown on their vehicle.
static PROTO_ARENA_LOGIC::TArenaTitleInfo ShownInBattle(const std::vector<std::uint32_t>& worn) {
  using namespace PROTO_TITLE;
  PROTO_ARENA_LOGIC::TArenaTitleInfo shown;
  for (const std::uint32_t id : worn) {
    const StdTitle* row = GetMetaData<StdTitle>(id);
    if (row && row->Type == eTitleType_Title) shown.title_id = id;
    if (row && row->Type == eTitleType_Broadcast) shown.broadcast_id = id;
    if (row && row->Type == eTitleType_DieEffect) shown.die_effect_id = id;
  }
  return shown;
}

SeatPlan SeatOf(const Player& player, const Garage::Owned& vehicle, std::uint32_t camp) {
  SeatPlan seat{.role = player.Uid(),
                .camp = camp,
                .grade = vehicle.rank,
                .vehicle = VehicleOf(Garage::SetupOf(player, vehicle))};
  for (const Garage::Owned& own : Garage::All(player))
    if (own.vehicle == vehicle.vehicle) {
      seat.vehicle.UseEquipPaintStyle = own.ownPaints;
      seat.vehicle.UsePaintTheme = own.theme;
    }
  for (const std::uint32_t paint : LooksOf(player, vehicle.vehicle))
    seat.vehicle.paints.push_back({.stdID = paint, .paintType = std::uint32_t(GetMetaData<StdPaint>(paint)->type)});
  seat.player.titles = player.lobby.Part<Titles>().WornBy(player);
  seat.vehicle.titles = ShownInBattle(seat.player.titles);
  seat.vehicle.PlayerName = player.Name();
  seat.player.Level = player.Level();
  seat.player.vip_level = VipLevel(player);
  if (const auto guild = player.lobby.Part<Guilds>().Of(player.role)) seat.player.army_name = guild->name;
  seat.player.Country = player.Country();
  seat.player.rankScore = std::uint32_t(player.lobby.Part<Ladder>().ScoreOf(player, Ladder::kAlone));
  return seat;
}

}  // namespace localserver
