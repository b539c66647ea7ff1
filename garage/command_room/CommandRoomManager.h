#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>
#include <set>
#include <string>

struct StdCommandRoom;
namespace PROTO_COMMAND_ROOM { struct TCommandRoomEquip; }

// The equipment of the player's command room.
struct CommandRoomManager : LoginDatas<CommandRoomManager> {
  std::multiset<std::int32_t> owned;  // ids of StdCommandRoom, once for each piece

  std::uint32_t GetHavaEquipCount(std::int32_t id) const { return std::uint32_t(owned.count(id)); }

  // What its row says of a piece; null, false or empty without one.
  using Equip = PROTO_COMMAND_ROOM::TCommandRoomEquip;
  static const StdCommandRoom* GetStdCommandRoom(const Equip& equip);
  static bool IsCanUpLevel(const Equip& equip);
  static std::string GetIcon(const Equip& equip);  // its picture's path
  static std::string GetModeIconSpriteName(const StdCommandRoom* row);
};
