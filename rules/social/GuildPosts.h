#pragma once

#include "protocol/PROTO_ARMY_FRAME.h"

#include <cstdint>
#include <string_view>

// The id of the text that names a guild's post, such as "Deputy leader". Empty if there is no such post.
constexpr std::string_view GuildPostText(std::int64_t job) {
  using namespace PROTO_ARMY_FRAME;
  switch (job) {
    case eArmyJob_Normal: return "eArmyJob_Normal";
    case eArmyJob_CommanderRazi: return "eArmyJob_CommanderRazi";
    case eArmyJob_CommanderArmored: return "eArmyJob_CommanderArmored";
    case eArmyJob_CommanderHelicopter: return "eArmyJob_CommanderHelicopter";
    case eArmyJob_CommanderRPG: return "eArmyJob_CommanderRPG";
    case eArmyJob_ViceMaster: return "eArmyJob_ViceMaster";
    case eArmyJob_Master: return "eArmyJob_Master";
    default: return {};
  }
}
