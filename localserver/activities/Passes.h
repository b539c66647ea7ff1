#pragma once

#include "base/Clock.h"
#include "localserver/lobby/Lobby.h"
#include "rules/activities/PassLevels.h"

#include <cstdint>
#include <vector>

namespace localserver {

// The season's passes: points give levels, and each level has rewards (rules/activities/PassLevels.h) that players
// claim. Unclaimed ones are mailed after the season.
//
//   lobby.Part<Passes>().Gain(player, PassKind::Battle, 20);
class Passes {
public:
  explicit Passes(Lobby& lobby);

  struct State {
    std::int64_t level = 1, exp = 0;
    bool honour = false;  // the player also gets the second reward of each level
  };
  State Of(const Player& player, PassKind kind) const;
  void Set(const Player& player, PassKind kind, State state) const;
  void Gain(const Player& player, PassKind kind, std::int64_t exp) const;
  void Claim(const Player& player, PassKind kind, const std::vector<std::uint32_t>& rewards) const;

  std::int64_t SetNow(PassKind kind) const;  // this season's rewards: StdBattlepassAward::BattlepassSeasonID

  // Rows of StdBattlepassBuy. `Check` refuses invalid purchases, `Sell` gives the goods after the payment.
  void Check(const Player& player, const StdBattlepassBuy& offer, std::int64_t count) const;
  void Sell(const Player& player, const StdBattlepassBuy& offer, std::int64_t count) const;

  void Send(const Player& player, PassKind kind) const;  // sends all data of the pass
  void SendChange(const Player& player, PassKind kind) const;
  static void Need(const Player& player, PassKind kind);  // refuses players whose rank is too low for the pass

  // The battle pass has tasks for four weeks. In the rest of the month players can still buy and claim.
  static bool HasTasks(std::int64_t time = Clock::UnixTime());
  static int Week();  // from 1 to 4

private:
  State In(const Player& player, PassKind kind, std::int64_t season) const;
  std::vector<const StdBattlepassAward*> Waiting(const Player& player, PassKind kind, std::int64_t season) const;
  std::vector<std::uint32_t> Claimed(const Player& player, std::int64_t season) const;
  void Settle(const Player& player, std::int64_t ended) const;
  template <class Record> Record StateMessage(const Player& player, PassKind kind) const;

  Lobby& lobby_;
};

}  // namespace localserver
