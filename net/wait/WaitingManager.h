#pragma once

#include <cstdint>

enum class SocketType : std::int32_t;

// Shows an overlay while the player waits for something that may take time. A fixed table says which (type, command)
// pairs start a wait, which end it, and after how long it has failed; all other pairs are ignored, so all requests and
// messages can be passed here.
namespace WaitingManager {

// Waits that are no requests to a server have types of their own, with one command to start and one to end.
enum LocalWait : std::uint32_t {
  CONNECT_ARENA_SERVER_CMD_TYPE = std::uint32_t(-2),
  CONNECT_ROOM_SERVER_CMD_TYPE = std::uint32_t(-3),
  CONNECT_LOGIN_SERVER_CMD_TYPE = std::uint32_t(-4),
  GET_LOGIN_GATEWAY_CMD_TYPE = std::uint32_t(-5),
  LOAD_VEHICLE_CMD_TYPE = std::uint32_t(-6),
  LOAD_DRIVEVEHICLE_CMD_TYPE = std::uint32_t(-7),
  LOAD_TEAMPVE_CMD_TYPE = std::uint32_t(-8),
  LOAD_REPORTRESOURCE_CMD_TYPE = std::uint32_t(-9),
  LOAD_FREEDOMROOM_CMD_TYPE = std::uint32_t(-10),
  PC360_REQUEST_PAY_URL_CMD_TYPE = std::uint32_t(-361),
  PCQQMINIGAME_REQUEST_PFKEY_CMD_TYPE = std::uint32_t(-362),
  PCQQMINIGAME_REQUEST_CHARGE_TOKEN_CMD_TYPE = std::uint32_t(-363),
  LOAD_CLIMBTOWER_CMD_TYPE = std::uint32_t(-2021),
};
inline constexpr std::uint32_t START = 0, STOP = 1;

void ShowLoadingUI(std::uint32_t cmdType, std::uint32_t cmd);
void HideLoadingUI(std::uint32_t cmdType, std::uint32_t cmd);  // takes effect at the overlay's next frame
void ShowLoadingUI(SocketType slot);                           // the slot starts to connect
void HideLoadingUI(SocketType slot);                           // its connection has closed

void Reset();   // forgets every wait and hides the overlay
void Update();  // each frame of the visible overlay

}  // namespace WaitingManager
