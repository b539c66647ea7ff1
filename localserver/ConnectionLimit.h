#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>

namespace localserver {

// Counts the connections from each network that haven't logged in yet, so that one machine can't use up all of them.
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

}  // namespace localserver
