#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "rules/social/GuildSkills.h"

#include <string>
#include <vector>

// What the player's guild has learned, and what they have given to it today (rules/social/GuildSkills.h).
struct LegionSkillDatas : LoginDatas<LegionSkillDatas> {
  using Skill = GuildSkills::Skill;

  Skill GetLegionSkill(std::uint32_t id) const;          // its current state; empty for an unknown one
  std::vector<Skill> All() const;                        // none when they are in no guild
  std::uint32_t DonateCount(std::uint32_t kind) const;   // given by them today
  std::uint32_t SkillCDCount(std::uint32_t kind) const;  // speed-ups that they have used today

  void Apply(const PROTO_ARMY_FRAME::TSM_SKILL_LIST& message);
  VoidFunctionCallback changed;

private:
  PROTO_ARMY_FRAME::TSM_SKILL_LIST mState;
  std::string mGuild;  // whose skills these are
};
