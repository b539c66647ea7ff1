#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>
#include <set>

// The equipment of the player's command room.
struct CommandRoomManager : LoginDatas<CommandRoomManager> {
  std::multiset<std::int32_t> owned;  // ids of StdCommandRoom, once for each piece

  std::uint32_t GetHavaEquipCount(std::int32_t id) const { return std::uint32_t(owned.count(id)); }
};
