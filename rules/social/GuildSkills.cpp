/*
 * Answers from the tables what a guild's skills need: when they open, how much experience and time
 * the next level takes, and what donations and speed-ups are left or cost. StepOf finds the row of
 * a skill's next level, on which MaxExp, CompleteTime and StateOf rest. Nothing is stored here:
 * callers pass in the skill, the time and the counts.
 */
#include "rules/social/GuildSkills.h"

#include "tables/constants.h"
#include "tables/ids.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

namespace {

const StdBianconeriskillsUpgradeid* StepOf(const GuildSkills::Skill& skill) {
  const auto* row = GuildSkills::RowOf(skill.stdID);
  // No step at the highest level; StateOf reads this as SkillMax, and MaxExp and CompleteTime as
  // 0.
  if (!row || std::cmp_greater_equal(skill.level, row->Skillmax)) return nullptr;
  const auto* step = GetMetaData<StdBianconeriskillsUpgradeid>(GuildSkillKey(skill.stdID, int(skill.level)));
  // Some tables begin with level 1.
  return step || skill.level ? step : GetMetaData<StdBianconeriskillsUpgradeid>(GuildSkillKey(skill.stdID, 1));
}

}  // namespace

std::vector<const StdBianconeriskills*> GuildSkills::All() {
  std::vector<const StdBianconeriskills*> all;
  for (const StdBianconeriskills& row : GetMetaDataMap<StdBianconeriskills>()) all.push_back(&row);
  // Highest Thesorting first; equal ones keep the table's order.
  std::ranges::stable_sort(all, std::greater(), [](const StdBianconeriskills* row) { return row->Thesorting; });
  return all;
}

const StdBianconeriskills* GuildSkills::RowOf(std::uint32_t skill) {
  for (const StdBianconeriskills& row : GetMetaDataMap<StdBianconeriskills>())
    if (std::cmp_equal(row.Skillid, skill)) return &row;
  return nullptr;
}

std::uint32_t GuildSkills::UnlockLevel() {
  const auto* row = GetMetaData<StdOther>(OtherRow::GuildSkillsLevel);
  return row ? std::uint32_t(row->type_int) : kNever;
}

std::uint32_t GuildSkills::OpensAt(const StdBianconeriskills& row) {
  return std::max(UnlockLevel(), std::uint32_t(row.Skillunlock));
}

std::uint32_t GuildSkills::MaxExp(const Skill& skill) {
  const auto* step = StepOf(skill);
  return step ? std::uint32_t(step->Experience) : 0;
}
std::uint32_t GuildSkills::CompleteTime(const Skill& skill) {
  const auto* step = StepOf(skill);
  return step ? std::uint32_t(step->CompleteTime) : 0;
}

// Raises the level once `complete` is reached, the exact second included. Experience restarts at
// 0, and a second call changes nothing, as `complete` is cleared.
GuildSkills::Skill GuildSkills::At(Skill skill, std::int64_t now) {
  if (skill.complete == 0 || std::int64_t(skill.complete) > now) return skill;
  ++skill.level;
  skill.exp = skill.complete = 0;
  return skill;
}

GuildSkills::SkillDonateState GuildSkills::StateOf(const Skill& skill, std::uint32_t guildLevel) {
  using enum SkillDonateState;
  const auto* row = RowOf(skill.stdID);
  if (!row || guildLevel < OpensAt(*row)) return LegionLevelUnEnough;
  if (!StepOf(skill)) return SkillMax;
  // Even a time that has passed counts as running, unless the skill went through At first.
  if (skill.complete) return Completing;
  // A skill at the guild's level may still fill its experience, but not go beyond. In a guild of
  // level 5, a level 5 skill with 99 of 100 takes donations, with 100 it doesn't.
  const bool full = skill.level == guildLevel && skill.exp >= MaxExp(skill);
  return full || skill.level > guildLevel ? SkillLevelReachLegionLevel : CanDonate;
}

const StdBianconeriskillsdonation* GuildSkills::GetDonateData(std::uint32_t kind, std::uint32_t count) {
  constexpr std::uint32_t kRoom = 1000;  // ids per kind, in the order of the player's donations
  const auto* first = GetMetaData<StdBianconeriskillsdonation>(kind * kRoom + 1);
  if (!first) return nullptr;
  const auto* last = first;
  // `count` donations are already made, so this looks for the next one: kind 1 with a count of 2
  // ends at row 1003. The walk stops at the first gap.
  for (std::uint32_t number = 2; number <= count + 1; ++number) {
    const auto* row = GetMetaData<StdBianconeriskillsdonation>(kind * kRoom + number);
    if (!row) return first->Thenumberof ? first : last;  // with a limit they restart, otherwise the last one remains
    last = row;
  }
  return last;
}

// The limit is one more than the donations that it allows.
int GuildSkills::DonationsLeft(const StdBianconeriskillsdonation& row, std::uint32_t count) {
  // -1 means no limit. A limit of 5 after 1 donation leaves 5 - 1 - 1 = 3.
  return row.Thenumberof < 1 ? -1 : std::max(0, int(row.Thenumberof) - 1 - int(count));
}
int GuildSkills::SpeedUpsLeft(const StdBianconeriskillsCD& row, std::uint32_t count) {
  // Here the limit is the number itself: 5 after 1 speed-up leaves 4.
  return row.Limitoftimes1 < 1 ? -1 : std::max(0, int(row.Limitoftimes1) - int(count));
}
ItemCount GuildSkills::CostOf(std::int64_t type, std::int64_t what, std::int64_t count) {
  constexpr int kItem = 2;  // otherwise `what` is a currency
  return {type == kItem ? what : std::int64_t(MoneyItem(std::uint32_t(what))), count};
}
