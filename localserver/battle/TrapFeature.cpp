// For trying things in a battle: "@buff 1005" gives the player a row of StdScienceBuff, "@trap 10008 20" lays one of StdTrap so
// many metres ahead of him, "@trap 20010 20 enemy" as an enemy's. "@skill 7011" gives him an ability of
// StdScience, "@skill 7011 enemy" shows him how an enemy's strike falls on him.
#include "localserver/battle/Buffs.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Traps.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

Seat* SeatOf(Fights& fights, const Player& player) {
  Battle* battle = fights.battles.Of(player.Uid());
  return battle ? battle->SeatOf(player.Uid()) : nullptr;
}
int Number(const Lobby::Words& words, std::size_t index) { return index < words.size() ? std::atoi(words[index].c_str()) : 0; }

// The player himself, or with one word more an enemy.
Seat& OwnerOf(Seat& seat, const Lobby::Words& words, std::size_t index) {
  auto& seats = seat.battle.Seats();
  const auto enemy = std::ranges::find_if(seats, [&](const Seat& other) { return other.camp != seat.camp; });
  return words.size() > index && enemy != seats.end() ? *enemy : seat;
}

}  // namespace

void TrapFeature(Lobby& lobby) {
  Fights& fights = lobby.Part<Fights>();
  lobby.Cheat("buff", [&fights](Player& player, const Lobby::Words& words) -> std::string {
    Seat* seat = SeatOf(fights, player);
    if (!seat) return "not in a battle";
    GiveBuff(*seat, *seat, std::uint32_t(Number(words, 0)));
    return std::to_string(seat->buffs.size()) + " buffs";
  });
  lobby.Cheat("skill", [&fights](Player& player, const Lobby::Words& words) -> std::string {
    Seat* seat = SeatOf(fights, player);
    const auto* science = GetMetaData<StdScience>(Number(words, 0));
    if (!seat || !science) return seat ? "no such ability" : "not in a battle";
    Seat& owner = OwnerOf(*seat, words, 1);
    const auto wait = std::uint32_t(science->cd_par1);
    const TSkill skill{.instID = 201 + std::uint32_t(owner.vehicle.skills.size()), .stdID = std::uint32_t(science->id), .level = 1,
                       .escapeTime = int(wait), .coolDownTime = wait, .type = 1};
    owner.vehicle.skills.push_back(skill);
    TSM_APPEND_SKILL granted{.remoteID = owner.id};
    granted.skill.Make() = skill;
    owner.battle.ToAll(granted);
    if (&owner == seat) return "as its ability " + std::to_string(owner.vehicle.skills.size());
    TSM_SKILL_CAST cast{.remoteID = owner.id, .instID = skill.instID, .gameTurn = owner.battle.Frame()};
    cast.pos = PositionOf(seat->place);
    cast.targetPos = PositionOf(owner.place);
    owner.battle.ToAll(cast);
    return "take cover";
  });
  lobby.Cheat("trap", [&fights](Player& player, const Lobby::Words& words) -> std::string {
    Seat* seat = SeatOf(fights, player);
    if (!seat) return "not in a battle";
    Seat& owner = OwnerOf(*seat, words, 2);
    const float heading = seat->place.heading * 0.0174533f, far = float(Number(words, 1));
    return std::to_string(LayTrap(owner, std::uint32_t(Number(words, 0)),
                                  {.x = seat->place.x + far * std::sin(heading),
                                   .y = seat->place.y,
                                   .z = seat->place.z + far * std::cos(heading)}));
  });
}
