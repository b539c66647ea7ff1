#include "state/social/guild/LegionSkillDatas.h"

#include "base/MergeBy.h"
#include "core/state/GlobalDatas.h"
#include "state/social/guild/LegionDataMod.h"

#include <algorithm>
#include <utility>

using namespace PROTO_ARMY_FRAME;

std::vector<LegionSkillDatas::Skill> LegionSkillDatas::All() const {
  std::vector<Skill> skills;
  if (!LegionDataMod::Ins().Exist() || mGuild != LegionDataMod::Ins().Id) return skills;
  for (const Skill& one : mState.skill_list)
    skills.push_back(GuildSkills::At(one, GlobalDatas::Datas().CurServerTime()));
  return skills;
}

LegionSkillDatas::Skill LegionSkillDatas::GetLegionSkill(std::uint32_t id) const {
  const auto skills = All();
  const auto found = std::ranges::find(skills, id, &Skill::stdID);
  return found == skills.end() ? Skill{.stdID = id} : *found;
}

std::uint32_t LegionSkillDatas::DonateCount(std::uint32_t kind) const {
  const auto found = std::ranges::find(mState.con_list, kind, &TContribution::id);
  return found == mState.con_list.end() ? 0 : found->count;
}
std::uint32_t LegionSkillDatas::SkillCDCount(std::uint32_t kind) const {
  const auto found = std::ranges::find(mState.skillcd_list, kind, &TSkillCD::id);
  return found == mState.skillcd_list.end() ? 0 : found->count;
}

void LegionSkillDatas::Apply(const TSM_SKILL_LIST& message) {
  if (std::exchange(mGuild, LegionDataMod::Ins().Id) != LegionDataMod::Ins().Id) mState = {};
  for (Skill one : message.skill_list) {
    if (std::int64_t(one.complete) <= GlobalDatas::Datas().CurServerTime()) one.complete = 0;  // `level` includes it
    MergeBy(mState.skill_list, one, &Skill::stdID);
  }
  for (const TContribution& one : message.con_list) MergeBy(mState.con_list, one, &TContribution::id);
  for (const TSkillCD& one : message.skillcd_list) MergeBy(mState.skillcd_list, one, &TSkillCD::id);
  changed();
}
