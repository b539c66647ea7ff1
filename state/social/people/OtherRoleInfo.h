#pragma once

#include "protocol/PROTO_ROLEABSTRACT.h"

#include <cstdint>
#include <string>

struct StdSports;
struct StdTeamSports;
struct StdTitle;

enum class PersonState : std::int32_t { Offline, Here, Waits, Fights };

// What the player sees of another one, or of themselves: the server's summary, under the record's own names, and what
// the tables make of it.
struct OtherRoleInfo {
  std::string roleId;
  PROTO_ROLEABSTRACT::stRoleAbstract about{.country = 1, .Level = 1};
  bool IsGetRoleInfo = false;                // the server has sent it
  std::uint32_t fight = 0;                   // TFriendInfo::fightingStatus; only known of friends
  std::int64_t timestamp = 0, sendTime = 0;  // see Summaries.h

  PersonState State() const;
  bool IsUnknown() const { return timestamp != 0 && !IsGetRoleInfo; }  // there is no such player any more

  // Grades of the ladders. Players whose rank hasn't unlocked the ladder have the icon for no grade.
  bool HasLadder() const;
  std::uint32_t LadderScore() const;  // alone; while there is only one ladder, in that one
  const StdSports* Sports() const;
  const StdTeamSports* TeamSports() const;
  std::string rank_SportName() const, rank_TeamSportName() const;  // localised; empty: none
  std::string rank_SportIcon() const, rank_TeamSportIcon() const;
  bool IsBetterInTeam() const;            // the team ladder's grade counts where there is room for only one
  std::string rank_NewSportIcon() const;  // of the better one

  float atk_hit_rate() const;                 // percent, cut to two decimals
  static float GetRate(std::uint32_t value);  // percent with one decimal, of a record's rate

  std::string TitleName() const;  // localised; empty when they wear none that shows its name

private:
  const StdTitle* Title() const;
};
