#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_SHOOTING.h"

#include <cstdint>
#include <vector>

// The targets at which the player can shoot, as the server has them (TurntableMessages.cpp).
struct TurntableDatas : LoginDatas<TurntableDatas> {
  std::vector<PROTO_SHOOTING::TTarget> TargetList;           // by index; empty until the screen has requested the board
  std::vector<PROTO_SHOOTING::TLog> LogList;                 // the winners, the oldest first
  std::vector<PROTO_SHOOTING::TItemInfo> ExtraList;          // extra reward of each shot
  std::uint32_t ShootCount = 0, RemainObtainShootCount = 0;  // available shots; shots that battles still give today

  void BeginLogin() { TargetList.clear(); }  // the board may have changed meanwhile
  void Take(const PROTO_SHOOTING::TSM_SHOOTING_RESULT& board);
  void Take(const PROTO_SHOOTING::TSM_TARGET_UPDATE& shot);
  void AddLogs(std::vector<PROTO_SHOOTING::TLog> logs);  // adds the entries that aren't there yet
  std::uint64_t LastLogTime() const { return LogList.empty() ? 0 : LogList.back().time; }
  bool CanShoot() const { return ShootCount > 0; }
};

struct TurntableEvents : RunDatas<TurntableEvents> {
  VoidFunctionCallback OnBoard, OnLogs;
  VoidFunctionCallback OnCounts;  // the number of available shots has changed, or the player has logged in
  Callback<void(const PROTO_SHOOTING::TSM_TARGET_UPDATE&)> OnShot;
  VoidFunctionCallback OnRefused;
};
