#pragma once

#include <cstdint>
#include <string>

// How the player comes into a room: by its number, or invited by somebody in it.
struct RoomDoor {
  std::uint32_t RoomID = 0;
  std::string invitRoleid{};
  std::uint32_t token = 0;
};
void EnterRoom(const RoomDoor& door, const std::string& password);
