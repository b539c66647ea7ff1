#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace localserver {

// The war of the camps. For a week each month everybody may join one of three camps. Battles bring its members
// pennants, which they raise for it; in the last days these are also sold. At the end the best camp and the best
// players are rewarded by mail.
class CampWar {
public:
  static constexpr std::uint32_t kBoard = 106;  // a row of StdRank
  static constexpr std::int64_t kSaleDays = 2;  // at the end

  explicit CampWar(Lobby& lobby);

  // Unix times: from when on it is announced, can be fought, is over, and is no longer shown.
  struct War {
    std::int64_t id = 0, shown = 0, begins = 0, ends = 0, hides = 0;
    bool Runs() const;
    bool Sells() const;
  };
  std::optional<War> Now() const;  // as long as it is shown
  std::optional<PROTO_ACTIVITY::TACTIVITY> Schedule() const;

  std::uint32_t CampOf(RoleId role) const;    // 0: none
  std::vector<std::uint32_t> Points() const;  // of each camp
  std::uint32_t PointsOf(RoleId role) const;

  void Join(const Player& player) const;  // the server says which camp
  void Buy(const Player& player, std::int64_t pennants) const;
  void Raise(const Player& player, std::int64_t pennants) const;

  void Turn();  // announces this month's when it is time, and ends what is over
  enum Phase { Announced = 1, Running, Selling, Over, Gone };
  Phase PhaseNow() const;
  void Put(Phase phase);  // for trying it

  void Tell(const Player& player) const;  // all that he needs to know of it
  void TellPoints(const Player& player) const;

private:
  War Latest() const;  // with id 0 when there was none yet
  War NeedRunning(const Player& player) const;
  bool WasPlayed(std::int64_t since) const;  // by enough people
  void Begin(const War& war);
  void Reward() const;
  void TellAll() const;

  Lobby& lobby_;
};

}  // namespace localserver
