#pragma once

#include "engine/node.h"

#include <cstdint>
#include <string>
#include <string_view>

struct StdRoleInfo;
struct StdSports;
struct StdTeamSports;

// How screens show players: their military rank, their grades in the ladders, their flags and badges.
namespace UICommonUtil {

// Military ranks, from 1 on. Lower ones count as the first; ranks that the table lacks don't exist.
const StdRoleInfo* GetRoleInfo(std::int64_t rank);
const StdRoleInfo* GetNextRoleInfo(std::int64_t rank);
inline bool IsMaxMilitaryRank(std::int64_t rank) { return !GetNextRoleInfo(rank); }
std::string GetMilitaryRankName(std::int64_t rank);                     // localised
std::string MilitaryRankText(std::int64_t rank);                        // "Lv.5 Corporal"
std::string MilitaryRankPicture(std::int64_t rank);                     // the path of its insignia
std::string UnlocksAtRank(std::int64_t rank);                           // "Unlocks at Lv.5"
std::string UnlocksAtRank(const std::string& what, std::int64_t rank);  // "Shop: from Lv.5 on (Corporal)"
bool GetFuntionOpenData(int function);  // whether the player's own rank opens this FunctionType

// Grades of the ladders, alone and in a team: by score, and those beside a grade. Null when there is none.
const StdSports* GetRank(std::uint32_t score);
const StdTeamSports* GetTeamRank(std::uint32_t score);
const StdSports* GetNextRank(int grade);
const StdTeamSports* GetNextTeamRank(int grade);

// Names of pictures; empty when there is none.
std::string GetCountryFlagIcon(int country, int size);      // size: 1 to 3
std::string CountryFlagPicture(int country, int size = 3);  // the path of that icon
std::string GetLegionRankFlagTexture(std::uint32_t ranking, bool big);
std::string LegionRankFlagPicture(std::uint32_t ranking, bool big);  // the path of that flag

// Names of sprites.
std::string GetVipSprite(std::uint32_t level);
std::string GetGuildExpBar(std::uint32_t level);   // its colour changes every two levels
std::string GetNewVipSprite(std::uint32_t level);  // of the newer set, which numbers its first nine 01 to 09
std::string GetBlueDiamondIconByLevel(std::uint32_t level, bool Super, bool Year, bool Small);  // level 0 has none

// ---- Nothing in the game calls what follows.
const StdSports* GetLastRank(int grade);  // the one below

}  // namespace UICommonUtil
