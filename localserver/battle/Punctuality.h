#pragma once

#include <map>
#include <set>
#include <string>

namespace localserver {

// Who was ready in time for their last battle. The others wait for a player who loads, but not again for one who was
// late: somebody who never loads could delay all battles. New accounts cost nothing, so after one of them was late,
// those of the same network are waited for only once they have been in time.
class Punctuality {
public:
  void Note(const std::string& role, const std::string& network, bool inTime) {
    const bool isNew = last_.insert_or_assign(role, inTime).second;
    if (isNew && !inTime && !network.empty()) lateNetworks_.insert(network);
  }
  bool Expects(const std::string& role, const std::string& network) const {
    const auto known = last_.find(role);
    return known == last_.end() ? !lateNetworks_.contains(network) : known->second;
  }

private:
  std::map<std::string, bool> last_;
  std::set<std::string> lateNetworks_;
};

}  // namespace localserver
