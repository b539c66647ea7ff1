#pragma once

#include "base/Clock.h"
#include "base/RateLimit.h"
#include "net/socket/IoLoop.h"

#include <algorithm>
#include <cstddef>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>

// What all clients of one network (`NetworkOf`) may cost the server together. One person can have any number of
// connections and accounts, so limits by player aren't enough: whatever a crowd of players could use up has its limit
// here.
namespace localserver {

// Connections that haven't logged in yet.
//
//   if (auto place = crowd.Enter(NetworkOf(fd))) …  // counts as long as `place` or a copy of it exists
class ConnectionLimit {
public:
  explicit ConnectionLimit(int most) : most_(most) {}  // 0: any number

  using Place = std::shared_ptr<const void>;
  Place Enter(const std::string& network) {  // null: this network has reached its limit
    return most_ > 0 && counts_->contains(network) && counts_->at(network) >= most_ ? nullptr : Add(network);
  }
  // Counts the connection even if the limit is reached.
  Place Add(const std::string& network) { return std::make_shared<Counted>(counts_, network); }

private:
  using Counts = std::map<std::string, int>;
  struct Counted {
    Counted(std::shared_ptr<Counts> in, std::string from) : counts(std::move(in)), network(std::move(from)) {
      ++(*counts)[network];
    }
    Counted(const Counted&) = delete;
    ~Counted() {
      if (--(*counts)[network] == 0) counts->erase(network);
    }
    const std::shared_ptr<Counts> counts;
    const std::string network;
  };
  const int most_;
  const std::shared_ptr<Counts> counts_ = std::make_shared<Counts>();
};

// The time that requests take in one turn of the loop, since everybody's battle waits until it is over. When a network,
// or all together, have used it up, the next requests wait for the next turn. Networks that had to wait for others then
// come first. Copies count together.
class TurnTime {
public:
  explicit TurnTime(std::shared_ptr<IoLoop> loop) : turn_(std::make_shared<Turn>(std::move(loop))) {}

  // Whether a request must wait. Ask only if there is one.
  bool IsUp(const std::string& network) const {
    constexpr double kMostOfOne = 0.004, kMostOfAll = 0.008;  // s
    // If many have waited, each gets its share, so that nobody waits for all others.
    const double share = std::min(kMostOfOne, kMostOfAll / double(std::max<std::size_t>(turn_->first.size(), 1)));
    const auto own = turn_->spent.find(network);
    if (own != turn_->spent.end() && own->second >= share) return true;
    const bool isOthersTurn = !turn_->first.empty() && !turn_->first.contains(network);
    if (turn_->all < kMostOfAll && !isOthersTurn) return false;
    turn_->next.insert(network);
    turn_->EndSoon();
    return true;
  }
  template <class F> void Measure(const std::string& network, F&& work) const {
    turn_->EndSoon();
    const double start = Clock::Now();
    std::forward<F>(work)();
    const double time = Clock::Now() - start;
    turn_->spent[network] += time;
    turn_->all += time;
  }

private:
  struct Turn : std::enable_shared_from_this<Turn> {
    explicit Turn(std::shared_ptr<IoLoop> of) : loop(std::move(of)) {}
    void EndSoon() {
      if (std::exchange(ends, true)) return;
      loop->Post([weak = weak_from_this()] {  // the loop would hold itself
        const auto self = weak.lock();
        if (!self) return;
        self->spent.clear();
        self->all = 0;
        self->first = std::exchange(self->next, {});
        self->ends = false;
      });
    }
    const std::shared_ptr<IoLoop> loop;
    std::map<std::string, double> spent;
    double all = 0;
    std::set<std::string> first, next;  // networks that have waited for others; those that will have
    bool ends = false;
  };
  const std::shared_ptr<Turn> turn_;
};

// What is counted: `at once`, and how much of it returns each second. It is kept in memory: a restart resets it.
//
//   if (!lobby.Part<NetworkLimits>().accounts.Take(request.network)) throw Refused(…);
struct NetworkLimits {
  class Limit {
  public:
    Limit(double atOnce, double perSecond) : limits_(atOnce, perSecond) {}
    // False: the limit is reached. Calls within the program have no network, and no limit.
    bool Take(const std::string& network) { return network.empty() || limits_.Take(network, Clock::Now()); }

  private:
    RateLimits<std::string> limits_;
  };
  Limit accounts{100, 100.0 / Clock::kDay};  // new ones
  Limit reports{20, 20.0 / Clock::kDay};     // of problems
  Limit pictures{30, 30.0 / Clock::kDay};    // on the club's page, which has room for 60
  Limit lines{30, 3};                        // that others get to read: chat, invitations, friend requests
  Limit passwords{20, 1};                    // of rooms, right or wrong
  Limit hashes{50, 1};                       // of accounts, asked for by games that only know the server's address
};

}  // namespace localserver
