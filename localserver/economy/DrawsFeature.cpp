// What all draws have in common: the list of their odds, and the log of what players won.
#include "localserver/economy/Draws.h"
#include "localserver/economy/Winnings.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_SHOP.h"
#include "rules/economy/Crates.h"
#include "rules/lobby/Errors.h"

#include <cmath>

using namespace localserver;
using namespace PROTO_SHOP;

namespace {

// Rounds to the nearest millionth, so a share of 0.0125 is sent as 12500, and anything under half
// a millionth as 0.
std::uint32_t Millionths(double share) { return std::uint32_t(std::lround(share * 1'000'000)); }

TSM_DRAW_ODDS OddsOfCrate(const std::string& name, std::int64_t dropGroup) {
  const auto crate = ContentsOf(dropGroup);
  if (!crate) throw Refused(eRoom_NotForSale);
  TSM_DRAW_ODDS message{.draw = name};
  // A crate's chances carry no guarantee of their own: `always` follows from a share of 1 or more,
  // and `latest` and `average` keep their defaults.
  for (const CrateChance& one : OddsOf(*crate))
    message.list.push_back({.item = std::uint32_t(one.item.id),
                            .count = std::uint32_t(one.item.count),
                            .share = Millionths(one.share),
                            .always = one.share >= 1});
  return message;
}

}  // namespace

void DrawsFeature(Lobby& lobby) {
  lobby.Part<Winnings>();  // creates its table
  lobby.On([](Player& player, const TCM_DRAW_ODDS& request) {
    // Names of crates are tried first; other names must belong to a draw.
    if (const auto crate = CrateOfOdds(request.draw)) return player.Send(OddsOfCrate(request.draw, *crate));
    Draws& draws = player.lobby.Part<Draws>();
    // The name comes from the request, so it is checked before RunOf and OddsOf get it.
    if (!draws.Has(request.draw)) throw Refused(eRoom_NotForSale);
    TSM_DRAW_ODDS message{.draw = request.draw};
    // The odds are asked for this player and their run of the draw, so two players can get
    // different lists.
    for (const Chance& one : draws.OddsOf(player, request.draw, draws.RunOf(player, request.draw)))
      message.list.push_back({.item = std::uint32_t(one.item.id),
                              .count = std::uint32_t(one.item.count),
                              .share = Millionths(one.share),
                              .latest = std::uint32_t(one.within),
                              .average = Millionths(one.average),
                              .always = one.part == "always"});
    player.Send(std::move(message));
  });
}
