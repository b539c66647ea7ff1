#pragma once

#include "localserver/activities/Activities.h"
#include "localserver/lobby/Lobby.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace localserver {

// The camp war, an event of the calendar. For a week players can join one of three camps. They win pennants in battles,
// and raise them for their camp; in the last days pennants are also sold. At the end the best camp and the best players
// are rewarded by mail.
class CampWar {
public:
  static constexpr std::int64_t kSaleDays = 2;  // at the end of the war

  explicit CampWar(Lobby& lobby);

  struct War : Run {
    bool IsSelling() const;
  };
  std::optional<War> Now() const;  // while the event is shown

  std::uint32_t CampOf(RoleId role) const;    // 0: none
  std::vector<std::uint32_t> Points() const;  // by camp
  std::uint32_t PointsOf(RoleId role) const;

  void Join(const Player& player) const;  // the server chooses the camp
  void Buy(const Player& player, std::int64_t pennants) const;
  void Raise(const Player& player, std::int64_t pennants) const;

  enum Phase { Announced = 1, Running, Selling, Over, Gone };
  Phase PhaseNow() const;
  void Put(Phase phase);  // for tests

  void Send(const Player& player) const;  // sends all data about it
  void SendPoints(const Player& player) const;

private:
  War NeedRunning(const Player& player) const;
  std::uint32_t CampOf(RoleId role, const Run& war) const;
  std::vector<std::uint32_t> Points(const Run& war) const;
  void Reward(const Run& war) const;
  void SendToAll() const;

  Lobby& lobby_;
};

}  // namespace localserver
