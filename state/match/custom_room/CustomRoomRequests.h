#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>
#include <optional>
#include <string>

// How the player enters a room: by its number, or by the invitation of a player in it.
struct RoomDoor {
  std::uint32_t RoomID = 0;
  std::string invitRoleid{};
  std::uint32_t token = 0;
};
void EnterRoom(const RoomDoor& door, const std::string& password);

// The last room that they tried to enter without a password. Links and lists may be older than its password.
struct TriedDoor : LoginDatas<TriedDoor> {
  std::optional<RoomDoor> door;
};
