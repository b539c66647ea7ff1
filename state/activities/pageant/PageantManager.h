#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_PAGEANT.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

struct StdPageantpoints;
struct StdPageantserveraward;

// The contest of all players of a server.
struct PageantManager : LoginDatas<PageantManager> {
  std::optional<PROTO_PAGEANT::TSM_ACTIVITY_PAGEANT> info;  // empty until the server has sent it
  std::uint32_t reached = 0;                                // average points per player of this server
  VoidFunctionCallback changed;

  bool IsShowPageant() const;  // rewards can be claimed
  bool IsOpenPageant() const;  // players can still earn points
  bool IsOver() const;         // the rest comes by mail
  std::int64_t Ends() const;   // Unix time until which one of the first two is true; 0 before the server has sent it
  std::uint32_t Points() const { return info ? info->money : 0; }

  // The progress of all players together. Its rewards are claimed in order.
  enum class Progress { WorldScoreNotEnough, SelfScoreNotEnough, CanReceive, ReceivedAll };
  // the next reward to claim; the last one once all are claimed; null if there are none
  const StdPageantserveraward* Next() const;
  Progress ProgressNow() const;
  static std::int64_t WayEnd();

  // 0 runs, 1 waits, 2 claimed: TaskStatus
  std::uint32_t StateOf(const StdPageantpoints& row) const;
  bool PointsWait() const;      // a reward for the player's own points can be claimed
  bool IsShowRedPoint() const;  // any reward can

  // The leaderboard, as far as it was requested, with the free places among the first 20. Empty until it has arrived.
  struct Seat {
    std::uint32_t place = 0, points = 0;
    std::string who{};  // empty if no player has enough points for this rank
  };
  static std::vector<Seat> Seats();
  static std::uint32_t OwnPlace();  // the player's rank; 0: unranked
};
