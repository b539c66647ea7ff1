#pragma once

#include "protocol/BATTLEPROP.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/enums.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace localserver {

constexpr std::uint32_t kMaxHp = 1;  // the emBattleProp of a vehicle's whole hit points

// A point of the ground, in metres, and a heading in degrees.
struct Place {
  float x = 0, y = 0, z = 0, heading = 0;
};
float Distance(const Place& from, const Place& to);  // seen from above
// Records tell it without its heading.
inline PROTO_ARENA_LOGIC::TPosition PositionOf(const Place& place) {
  return {.x = place.x, .y = place.y, .z = place.z};
}
inline Place PlaceOf(const PROTO_ARENA_LOGIC::TPosition& pos) { return {pos.x, pos.y, pos.z}; }

// Data of a map for the server, which loads no scenes.
struct BattleMap {
  std::uint32_t id = 0;  // of StdClientMap
  std::string scene, name, music;
  std::vector<Place> born[2]{};    // where each side starts and respawns; the first seat at the first place
  std::vector<Place> scattered{};  // the same for battles of everybody against everybody
  std::vector<Place> drill[2]{};   // the same, closer together, where crews practise; only some maps have it
  std::vector<Place> flags{};
  std::optional<Place> centre{};          // of a battle for one flag
  std::vector<Place> road{};              // of convoys, away from the base of the first side
  std::vector<Place> grid{};              // the starting grid of races, the first place nearest to the line
  std::vector<Place> items{}, targets{};  // of a race: boxes with items, and those that must be shot
  std::map<std::string, Place> gates{};   // of a race, by the names that its course has for them
  std::vector<EBattleMode> modes{};       // that are played there
  bool Plays(EBattleMode mode) const { return std::ranges::find(modes, mode) != modes.end(); }
  BattleMap ForPractice() const {
    BattleMap map = *this;
    for (const int side : {0, 1})
      if (!drill[side].empty()) map.born[side] = drill[side];
    return map;
  }
  int seconds = 420;                                      // that a battle may take
  Place low{-2000, -500, -2000}, high{2000, 2000, 2000};  // vehicles can't leave this box
};

using VehicleInfo = PROTO_ARENA_LOGIC::TVehicleInfo;

inline constexpr std::uint32_t kAlone = 10;

// What a player drives once their vehicle is destroyed.
struct StandbyVehicle {
  std::uint32_t grade = 1;
  VehicleInfo vehicle{};
};

// One vehicle of a planned battle. Its `RemoteID` and position are set when the battle begins.
struct SeatPlan {
  std::string role{};          // its player; empty: none, so one of the clients computes it
  std::uint32_t camp = 0;      // 0 or 1; in a melee everybody has their own, from kAlone on
  std::uint32_t team = 0;      // players who came together
  std::uint32_t grade = 1;     // of the vehicle
  bool explain = false;        // they haven't fought by these rules yet
  std::uint32_t bestTime = 0;  // milliseconds of their best race on this course; 0: they haven't finished one
  VehicleInfo vehicle{};       // StdVehicleID, PlayerName, props, weapons, skills, paints, …
  PROTO_ARENA_LOADING::TArenaPlayer player{};  // what the loading screen shows besides: level, score, titles, …
  std::optional<Place> place{};                // its start position; else one of its side's
  std::vector<StandbyVehicle> standby{};       // the next one first
};

// The result of a battle, before the players get it.
struct BattleResult {
  std::string battle;
  EMatchMode matchMode = EMatchMode::EMatchModeNormal;
  std::uint32_t map = 0;
  std::uint32_t winner = 0;  // the camp; kNobody: a draw
  BATTLEPROP::EBattleWinReason reason{};
  std::vector<std::uint32_t> score;  // of each camp
  std::int64_t seconds = 0;          // how long it was fought
  struct Of {
    std::string role;  // empty: of a vehicle without player
    std::uint32_t id = 0, camp = 0;
    std::map<BATTLEPROP::EBattleStat, std::uint32_t> stats;
    std::uint32_t Stat(BATTLEPROP::EBattleStat stat) const;  // 0 when it was never counted
    std::set<std::uint32_t> driven;                          // StdVehicle: all that they had in this battle
    int orders = 0;                                          // to drive that they gave
    bool present = false;                                    // was there at the end
    bool deserted = false;                                   // has left a ranked battle that they could have continued
    float share = 1;                                         // of the fight in which they were there
    std::uint32_t raceTime = 0,
                  raceRank = 0;  // milliseconds that they needed, 0 when they aren't through; 1: the winner
    // Filled by the features that give rewards, then sent to the players.
    PROTO_ARENA_LOGIC::TRoleReport report{};
    std::vector<PROTO_ARENA_LOGIC::TEndlessReward> waves{};  // what the report's items are for, in the endless mode
  };
  std::vector<Of> seats{};
  static constexpr std::uint32_t kNobody = 2;
  // Players who desert a ranked battle have lost it, and so has everybody if all leave.
  bool Forfeits(const Of& of) const {
    return matchMode == EMatchMode::EMatchModeLadder && (of.deserted || std::ranges::none_of(seats, &Of::present));
  }
  bool Won(const Of& of) const { return of.camp == winner && !Forfeits(of); }
  bool Lost(const Of& of) const { return Forfeits(of) || (winner != kNobody && of.camp != winner); }
  bool AgainstPlayers() const {  // only these count for a career and for the best of the week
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
  bool endless = false;  // ends with its last player instead of by time and kills
  std::vector<SeatPlan> seats{};
  // Against the computer, whose vehicles are side 1.
  std::uint32_t target = 0;  // the seat that it is about, counted from 1; 0: none
  int difficulty = 1;        // 1 to 3
  MissionLevel level{};
  std::uint32_t floor = 0;  // of the tower: a row of StdClimbingTower; 0: elsewhere
  // Takes the price for coming back from a destroyed player; false: they can't pay. None: it costs nothing.
  std::function<bool(const std::string& role)> buyReturn{};
  std::function<bool()> mayTalk{};                    // whether players may write now. None: always
  std::function<void(BattleResult& result)> ended{};  // before the players get the result: store their rewards

  bool IsMelee() const { return mode == EBattleMode::EBattleModeNormalScuffle; }
  bool IsRace() const { return mode == EBattleMode::EBattleModeRacingRazi; }
  bool HasSides() const { return !IsMelee() && !IsRace(); }  // else there are no teams
  const std::vector<Place>& BornOf(std::uint32_t camp) const {
    if (IsRace()) return map.grid;
    return IsMelee() && !map.scattered.empty() ? map.scattered : map.born[camp % 2];
  }
};

}  // namespace localserver
