#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_GASHAPON.h"

#include <array>
#include <cstdint>

// The capsule machine and the player's round, from the server (CapsuleToyMessages.cpp).
struct CapsuleToyUIManager : LoginDatas<CapsuleToyUIManager> {
  std::uint64_t ActivityBeginTime = 0, ActivityEndTime = 0;  // Unix times of the event's start and end
  std::uint64_t ActivityPreEndTime = 0;                      // until then the event's coins can be spent
  int ActivityGroupId = 0;                                   // machine: a row of StdCapsuletoys

  int StarNum = 0;                            // level of the round; 0: none has begun since the last reward
  std::uint32_t LastColor = 0, CurColor = 0;  // of the last two capsules
  std::uint32_t CurFigure = 0;                // stars of the last capsule
  bool IsGameOver = false;                    // another colour has ended the round
  bool IsGetReward = false;                   // the round's reward was taken
  bool IsFirstRound = true;                   // without draws that are safe for the level
  std::uint32_t SafeLeft = 0;                 // safe draws that are left; 0: the server doesn't count them

  bool IsShown() const;        // the event has begun, and its shop is still open
  std::int64_t Ends() const;   // Unix time: of the machine, then of the shop
  bool IsTimeToOpen() const;   // the event's shop is open, also after the machine has closed
  bool IsTimeToClose() const;  // the machine is closed
  // Also without stars: another server may take them all, and the next round begins after the claim.
  bool MustClaim() const { return !IsGetReward && (StarNum >= 7 || IsGameOver); }
  bool Waits() const;  // the player can draw, or has to take a reward
  std::uint32_t Window() const { return StarNum < 1 ? 0 : LastColor ? LastColor : CurColor; }
  // Changes with each capsule, even if a safe one of another colour leaves the level as it was.
  std::array<std::uint32_t, 6> Capsules() const {
    return {std::uint32_t(StarNum), LastColor, CurColor, CurFigure, SafeLeft, IsGameOver};
  }

  void RefrshCapsuleToyBasicInfo(const PROTO_GASHAPON::TSM_ACTIVITY_INFO& message);
  void RefrshCapsuleToyData(const PROTO_GASHAPON::TSM_GASHAPON_INFO& round);
};

struct CapsuleToyEvents : RunDatas<CapsuleToyEvents> {
  VoidFunctionCallback OnPlayed, OnClaimed, OnRefused;
};
