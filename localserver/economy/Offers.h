#pragma once

#include "localserver/lobby/Lobby.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

// Offers that open automatically: at most one after a login, only if the player can afford it, and each at most once a
// week. The game gets it with the list of everything that is sold (TSM_CHARGE_ITEM::Offer).
//
//   lobby.Part<Offers>().Add({.order = 61, .function = FunctionType::MonthCard, .tag = "yueka",
//                             .due = [](const Player& player) { return !HasCard(player, Cards::kMonth); }});
class Offers {
public:
  struct Offer {
    int order = 0;                                    // the lowest order wins
    FunctionType function = FunctionType::None;       // the screen to open; the player's rank must have unlocked it
    std::string tag{};                                // tag of the goods in charge.tsv
    std::function<bool(const Player& player)> due{};  // additional condition; empty: always
  };
  explicit Offers(Lobby& lobby);
  void Add(Offer offer);
  // After a login; None: no offer. A player who reconnects gets the same answer, since their game shows it only once.
  FunctionType Choose(const Player& player);

  // For an offer during the visit, such as a new bag that the player can afford. True: show it; it is counted as shown.
  bool Open(const Player& player, std::string_view name);

  bool none = false;  // for tests of the main screen, which an offer would cover

private:
  FunctionType ChooseNew(const Player& player);
  std::vector<Offer> all_;
};

}  // namespace localserver
