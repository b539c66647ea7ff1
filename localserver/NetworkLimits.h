#pragma once

#include "base/Clock.h"
#include "base/RateLimit.h"
#include "net/socket/IoLoop.h"

#include <map>
#include <memory>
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

// The time that requests take in one turn of the loop. When a network has used up its own, its next requests wait for
// the next turn, after everybody else's.
class TurnTime {
public:
  explicit TurnTime(std::shared_ptr<IoLoop> loop) : loop_(std::move(loop)) {}

  bool IsUp(const std::string& network) const {
    constexpr double kMost = 0.01;  // s
    const auto spent = spent_->find(network);
    return spent != spent_->end() && spent->second >= kMost;
  }
  template <class F> void Measure(const std::string& network, F&& work) {
    if (spent_->empty()) loop_->Post([spent = spent_] { spent->clear(); });
    const double start = Clock::Now();
    std::forward<F>(work)();
    (*spent_)[network] += Clock::Now() - start;
  }

private:
  const std::shared_ptr<IoLoop> loop_;
  const std::shared_ptr<std::map<std::string, double>> spent_ = std::make_shared<std::map<std::string, double>>();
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
  Limit lines{30, 3};                        // that others get to read: chat, invitations
};

}  // namespace localserver
