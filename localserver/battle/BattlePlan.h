#pragma once

#include "protocol/BATTLEPROP.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "rules/battle/FindProp.h"
#include "tables/enums.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <numbers>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

class WayGrid;

namespace localserver {

// A point of the ground, in metres, and a heading in degrees.
struct Place {
  float x = 0, y = 0, z = 0, heading = 0;
};
float Distance(const Place& from, const Place& to);  // horizontal
Place Ahead(const Place& from, float metres);        // with the same heading; negative: behind it
float HeadingOf(const Place& place);  // from 0 to 360 degrees: in messages, a negative heading means "unchanged"
inline constexpr float kRadians = std::numbers::pi_v<float> / 180;  // a degree, such as of a heading
// Records contain positions without the heading.
inline PROTO_ARENA_LOGIC::TPosition PositionOf(const Place& place) {
  return {.x = place.x, .y = place.y, .z = place.z};
}
inline Place PlaceOf(const PROTO_ARENA_LOGIC::TPosition& pos) { return {pos.x, pos.y, pos.z}; }

// Data of a map for the server, which loads no scenes.
struct BattleMap {
  std::uint32_t id = 0;  // of StdClientMap
  std::string scene, name, music;
  std::vector<Place> born[2]{};    // where each side starts and respawns; the first seat at the first place
  std::vector<Place> scattered{};  // the same for battles without sides
  std::vector<Place> drill[2]{};   // the same but closer together, for crew practice; only some maps have them
  std::vector<Place> flags{};
  std::optional<Place> centre{};          // the flag's place in battles with a single flag
  std::optional<Place> buildings[2]{};    // of each side, in battles for bases
  std::vector<Place> road{};              // the route of convoys, away from the base of the first side
  std::vector<Place> grid{};              // the starting grid of races; the first place is nearest to the line
  std::vector<Place> items{}, targets{};  // of races: item boxes, and targets to shoot
  std::map<std::string, Place> gates{};   // of races, by their names in the course's data
  std::shared_ptr<const WayGrid> ways{};  // around obstacles; null: there are none
  std::vector<EBattleMode> modes{};       // that can be played on this map
  bool Plays(EBattleMode mode) const { return std::ranges::find(modes, mode) != modes.end(); }
  BattleMap ForPractice() const {
    BattleMap map = *this;
    for (const int side : {0, 1})
      if (!drill[side].empty()) map.born[side] = drill[side];
    return map;
  }
  int seconds = 420;                                      // time limit of a battle
  bool night = false;                                     // dark: not for newcomers
  Place low{-2000, -500, -2000}, high{2000, 2000, 2000};  // vehicles can't leave this box
  bool Contains(const Place& place) const {
    return place.x >= low.x && place.y >= low.y && place.z >= low.z && place.x <= high.x && place.y <= high.y &&
           place.z <= high.z;
  }
};

using VehicleInfo = PROTO_ARENA_LOGIC::TVehicleInfo;

inline constexpr std::uint32_t kAlone = 10;
// The camps of a mission.
inline constexpr std::uint32_t kPlayersCamp = 0, kEnemyCamp = 1;

// A replacement for the player's destroyed vehicle.
struct StandbyVehicle {
  std::uint32_t grade = 1;
  VehicleInfo vehicle{};
};

// One vehicle of a planned battle. Its `RemoteID` and position are set when the battle begins.
struct SeatPlan {
  std::string role{};                          // the player; empty: none, so one of the clients computes it
  std::uint32_t camp = 0;                      // 0 or 1; in a melee each player has their own camp, from kAlone on
  std::uint32_t team = 0;                      // players of a team have the same number
  std::uint32_t grade = 1;                     // of the vehicle
  bool explain = false;                        // the player hasn't played this mode yet
  std::uint32_t bestTime = 0;                  // milliseconds of the player's best race on this course; 0: none
  VehicleInfo vehicle{};                       // StdVehicleID, PlayerName, props, weapons, skills, paints, …
  PROTO_ARENA_LOADING::TArenaPlayer player{};  // additional data for the loading screen: level, score, titles, …
  std::optional<Place> place{};                // start position; default: one of its side's
  std::vector<StandbyVehicle> standby{};       // in order of use
};

// The result of a battle, before the players get it.
struct BattleResult {
  std::string battle;
  EMatchMode matchMode = EMatchMode::EMatchModeNormal;
  std::uint32_t map = 0;
  std::uint32_t winner = 0;  // the camp; kNobody: a draw
  BATTLEPROP::EBattleWinReason reason{};
  std::vector<std::uint32_t> score;  // of each camp
  std::int64_t seconds = 0;          // duration of the fight
  struct Of {
    std::string role;  // the player; empty: none
    std::uint32_t id = 0, camp = 0;
    std::map<BATTLEPROP::EBattleStat, std::uint32_t> stats;
    std::uint32_t Stat(BATTLEPROP::EBattleStat stat) const;  // 0 if it was never counted
    std::set<std::uint32_t> driven;                          // StdVehicle: all that the player had in this battle
    int orders = 0;                                          // number of driving orders from the player's client
    bool present = false;                                    // at the end
    bool deserted = false;                                   // has left a ranked battle that they could have continued
    bool killedItself = false;                               // and didn't return: by water, a fall or a collision
    float share = 1;                                         // part of the fight in which the player was present
    // `raceTime`: milliseconds, or 0 if not finished. `raceRank`: 1 is the winner.
    std::uint32_t raceTime = 0, raceRank = 0;
    // Filled by the features that give rewards, then sent to the players.
    PROTO_ARENA_LOGIC::TRoleReport report{};
    // The waves for which the report's items are given, in endless mode.
    std::vector<PROTO_ARENA_LOGIC::TEndlessReward> waves{};
  };
  std::vector<Of> seats{};
  static constexpr std::uint32_t kNobody = 2;
  // Players who desert a ranked battle have lost it. If all players leave, all have lost.
  bool Forfeits(const Of& of) const {
    return matchMode == EMatchMode::EMatchModeLadder && (of.deserted || std::ranges::none_of(seats, &Of::present));
  }
  bool Won(const Of& of) const { return of.camp == winner && !Forfeits(of); }
  bool Lost(const Of& of) const { return Forfeits(of) || (winner != kNobody && of.camp != winner); }
  bool AgainstPlayers() const {  // only these battles count for the career and the weekly rankings
    using enum EMatchMode;
    constexpr EMatchMode kModes[] = {EMatchModeNormal,    EMatchModeLadder,    EMatchModeNormalScuffle,
                                     EMatchModePVPDefend, EMatchModeLegionWar, EMatchModeLegionWar2};
    return std::ranges::find(kModes, matchMode) != std::end(kModes);
  }
};

// How hard a mission or a floor of the tower is: a line of data/server/missions.tsv, whose heading explains its
// columns.
struct MissionLevel {
  int seconds = 300, spare = 60;
  std::uint32_t lives = 5;
  int more = 0, rank = 0, points = 100, growth = 15, leader = 300, waves = 4;
  std::uint32_t target = 0;
  int targetPoints = 0;
};

struct BattlePlan {
  BattleMap map;
  EBattleMode mode = EBattleMode::EBattleModeNormal;
  EMatchMode matchMode = EMatchMode::EMatchModeNormal;
  int seconds = 420, countdown = 10, reliveSeconds = 8;
  bool endless = false;  // ends when the last player leaves, not by time or kills
  std::vector<SeatPlan> seats{};
  // Against the computer, whose vehicles are side 1.
  std::uint32_t target = 0;  // the seat of the target to protect or destroy, counted from 1; 0: none
  int difficulty = 1;        // 1 to 3
  MissionLevel level{};
  std::uint32_t floor = 0;  // of the tower: a row of StdClimbingTower; 0: another mode
  // Takes the price of an immediate respawn from the player; false: they can't pay. Empty: it is free.
  std::function<bool(const std::string& role)> buyReturn{};
  std::function<bool()> mayTalk{};                    // whether players may chat now; empty: always
  std::function<void(BattleResult& result)> ended{};  // called before the players get the result: store their rewards

  bool IsMelee() const { return mode == EBattleMode::EBattleModeNormalScuffle; }
  bool IsRace() const { return mode == EBattleMode::EBattleModeRacingRazi; }
  bool HasSides() const { return !IsMelee() && !IsRace(); }  // otherwise there are no teams
  const std::vector<Place>& BornOf(std::uint32_t camp) const {
    if (IsRace()) return map.grid;
    return IsMelee() && !map.scattered.empty() ? map.scattered : map.born[camp % 2];
  }
};

}  // namespace localserver
