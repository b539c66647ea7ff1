#pragma once

#include "protocol/PROTO_ARMY_FRAME.h"
#include "rules/economy/Prices.h"
#include "tables/rows_guild.h"

#include <cstdint>
#include <vector>

// Skills that a guild learns for all of its members. Members donate to a skill until it is full; then its next level
// takes time, which they can shorten. No skill's level exceeds the guild's own.
namespace GuildSkills {

// Complete: Unix time at which its next level is learned; 0: members donate.
using Skill = PROTO_ARMY_FRAME::TArmySkill;

std::vector<const StdBianconeriskills*> All();          // as they are listed
const StdBianconeriskills* RowOf(std::uint32_t skill);  // by Skillid, which is what records and requests name
constexpr std::uint32_t kNever = ~0u;                   // as a level: the tables have none that opens the skills
std::uint32_t UnlockLevel();                            // the guild's, that opens the page of skills
std::uint32_t OpensAt(const StdBianconeriskills& row);  // the guild's, that opens this skill

std::uint32_t MaxExp(const Skill& skill);        // that its next level takes; 0: it has the highest
std::uint32_t CompleteTime(const Skill& skill);  // seconds until the next level, once it is full
Skill At(Skill skill, std::int64_t now);         // with the level that is due by then

// Why members can't donate to it now.
enum class SkillDonateState { CanDonate, SkillMax, LegionLevelUnEnough, SkillLevelReachLegionLevel, Completing };
SkillDonateState StateOf(const Skill& skill, std::uint32_t guildLevel);

// What a member can give next, of one of the two kinds, when they have given `count` times today.
constexpr std::uint32_t kDonations = 2, kSpeedUps = 2;  // kinds, counted from 1
const StdBianconeriskillsdonation* GetDonateData(std::uint32_t kind, std::uint32_t count);
int DonationsLeft(const StdBianconeriskillsdonation& row, std::uint32_t count);  // today; -1: as many as they like
int SpeedUpsLeft(const StdBianconeriskillsCD& row, std::uint32_t count);
ItemCount CostOf(std::int64_t type, std::int64_t what, std::int64_t count);  // of both tables; type 2: an item

}  // namespace GuildSkills
