#pragma once

#include <cstdint>

enum class StageType : std::int32_t {
  StageType_None,
  StageType_Login,
  StageType_Depot,         // lobby
  StageType_Arena,         // battle
  StageType_Guide,         // tutorial battle
  StageType_RunMap,        // free-run map
  StageType_ReplaceDepot,  // lobby replacement
};
using enum StageType;
