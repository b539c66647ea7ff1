// What all draws have in common: the list of their odds, and the log of what players won.
#include "localserver/economy/Draws.h"
#include "localserver/economy/Winnings.h"
#include "localserver/lobby/Errors.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_SHOP.h"

#include <cmath>

using namespace localserver;
using namespace PROTO_SHOP;

void DrawsFeature(Lobby& lobby) {
  lobby.Part<Winnings>();  // creates its table
  lobby.On([](Player& player, const TCM_DRAW_ODDS& request) {
    Draws& draws = player.lobby.Part<Draws>();
    if (!draws.Has(request.draw)) throw Refused(eRoom_NotForSale);
    TSM_DRAW_ODDS message{.draw = request.draw};
    const auto millionths = [](double share) { return std::uint32_t(std::lround(share * 1'000'000)); };
    for (const Chance& one : draws.OddsOf(player, request.draw, draws.RunOf(player, request.draw)))
      message.list.push_back({.item = std::uint32_t(one.item.id),
                              .count = std::uint32_t(one.item.count),
                              .share = millionths(one.share),
                              .latest = std::uint32_t(one.within),
                              .average = millionths(one.average),
                              .always = one.part == "always"});
    player.Send(std::move(message));
  });
}
