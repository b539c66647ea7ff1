#pragma once

#include "localserver/lobby/Lobby.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

// What opens by itself: after a login at most one offer, which the player can pay, and each at most once a week. The
// game hears of it together with all that is sold (TSM_CHARGE_ITEM::Offer).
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
  FunctionType Choose(const Player& player);  // for a login that begins now; None: nothing

  // The same for what comes while the player is there, such as a new bag that they can pay. If it may open, it counts
  // as offered from now on.
  bool Open(const Player& player, std::string_view name);

  bool none = false;  // for tests of the main screen, which an offer would cover

private:
  std::vector<Offer> all_;
};

}  // namespace localserver
