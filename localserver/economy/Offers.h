#pragma once

#include "localserver/lobby/Lobby.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

// Offers that open by themselves: at most one after a login, which the player can afford, and each at most once a week.
// The game gets it with the list of everything that is sold (TSM_CHARGE_ITEM::Offer).
//
//   lobby.Part<Offers>().Add({.order = 61, .function = FunctionType::MonthCard, .tag = "yueka",
//                             .due = [](const Player& player) { return !HasCard(player, Cards::kMonth); }});
class Offers {
public:
  struct Offer {
    int order = 0;                                    // the first that is due counts
    FunctionType function = FunctionType::None;       // a rank opens it; its entrance greets the player with it
    std::string tag{};                                // what is sold there (charge.tsv)
    std::function<bool(const Player& player)> due{};  // else always
  };
  void Add(Offer offer);
  FunctionType Choose(const Player& player);  // for a login that begins now; None: no offer

  // The same during the visit, such as for a new bag that they can afford. If it returns true, it counts as offered.
  bool Open(const Player& player, std::string_view name);

  bool none = false;  // for tests of the main screen, which an offer would cover

private:
  std::vector<Offer> all_;
};

}  // namespace localserver
