// For trying things in a battle: "@buff 1005" gives the player a row of StdScienceBuff, "@trap 10008 20" lays one of StdTrap so
// many metres ahead of him, "@trap 20010 20 enemy" as an enemy's.
#include "localserver/battle/Buffs.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Traps.h"

#include <algorithm>
#include <cmath>

using namespace localserver;

namespace {

Seat* SeatOf(Fights& fights, const Player& player) {
  Battle* battle = fights.battles.Of(player.Uid());
  return battle ? battle->SeatOf(player.Uid()) : nullptr;
}
int Number(const Lobby::Words& words, std::size_t index) { return index < words.size() ? std::atoi(words[index].c_str()) : 0; }

}  // namespace

void TrapFeature(Lobby& lobby) {
  Fights& fights = lobby.Part<Fights>();
  lobby.Cheat("buff", [&fights](Player& player, const Lobby::Words& words) -> std::string {
    Seat* seat = SeatOf(fights, player);
    if (!seat) return "not in a battle";
    GiveBuff(*seat, *seat, std::uint32_t(Number(words, 0)));
    return std::to_string(seat->buffs.size()) + " buffs";
  });
  lobby.Cheat("trap", [&fights](Player& player, const Lobby::Words& words) -> std::string {
    Seat* seat = SeatOf(fights, player);
    if (!seat) return "not in a battle";
    auto& seats = seat->battle.Seats();
    const auto enemy = std::ranges::find_if(seats, [&](const Seat& other) { return other.camp != seat->camp; });
    Seat& owner = words.size() > 2 && enemy != seats.end() ? *enemy : *seat;
    const float heading = seat->place.heading * 0.0174533f, far = float(Number(words, 1));
    return std::to_string(LayTrap(owner, std::uint32_t(Number(words, 0)),
                                  {.x = seat->place.x + far * std::sin(heading),
                                   .y = seat->place.y,
                                   .z = seat->place.z + far * std::cos(heading)}));
  });
}
