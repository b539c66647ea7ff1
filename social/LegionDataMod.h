#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>
#include <string>

// The player's guild.
struct LegionDataMod : LoginDatas<LegionDataMod> {
  std::string Id;  // empty: in none

  bool Exist() const { return !Id.empty(); }
};

// The parameter of LegionMainUILogic.
enum class LegionTabType : std::int32_t { TabMain, TabShop, TabWelfare, TabDonate, TabMember, TabSkill };
