/*
 * Holds the cards that double rewards as one tally per player and card ID. Two kinds of purchase
 * and goods from rewards raise the tally, and DoubleCards::Use lowers it by one. Whatever changes
 * a tally then calls SendCards, which sends the whole list anew, without cards whose count is 0.
 */
#include "localserver/activities/DoubleCards.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/NeedRow.h"
#include "rules/activities/MissionCards.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_battle.h"
#include "tables/rows_item.h"
#include "tables/rows_match.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_DOUBLE_REWARD;

namespace {

Counter Left(const Player& player, std::int64_t card) {
  return player.Tally("double." + std::to_string(card), Period::Ever);
}

void SendCards(const Player& player) {
  TSM_DOUBLE_REWARD held;
  for (const StdDouble& card : GetMetaDataMap<StdDouble>())
    if (const std::int64_t count = Left(player, card.ID); count > 0)
      held.double_list.push_back({.card_id = std::uint32_t(card.ID), .count = std::uint32_t(count)});
  std::ranges::sort(held.double_list, {}, &stDouble::card_id);
  player.Send(std::move(held));
}

// Players can have one of these cards at a time, besides those that rewards have brought.
void SellForMission(Player& player, const TCM_DOUBLE_BUY_CARD_PVE& request) {
  // The request names an offer, and the offer names the card. If either row is unknown, card is
  // null and the sale is refused.
  const auto* offer = GetMetaData<StdmobilizationPve>(request.card_id);
  const auto* card = offer ? GetMetaData<StdDouble>(offer->StdDoubleID) : nullptr;
  if (!card) throw Refused(eRoom_NotForSale);
  // Cards with the same Pattern1 shut each other out, whatever their IDs.
  for (const StdDouble& other : GetMetaDataMap<StdDouble>())
    if (other.Pattern1 == card->Pattern1 && MissionCards::IsForSale(other) && Left(player, other.ID) > 0)
      throw Refused(eRoom_TooMuch);
  player.Pay({MoneyItem(std::uint32_t(offer->currency)), offer->price});
  Left(player, card->ID) = 1;
  SendCards(player);
}

}  // namespace

bool DoubleCards::Use(const Player& player, emDoubleTyppe type, std::uint32_t mode, int difficulty) {
  // The first card in the table's order that fits and is still held is used. Later ones stay
  // untouched, so one call costs one card at most.
  for (const StdDouble& card : GetMetaDataMap<StdDouble>()) {
    if (card.type != type || !MissionCards::CountsIn(card, mode, difficulty)) continue;
    Counter left = Left(player, card.ID);
    if (left <= 0) continue;
    --left;
    SendCards(player);
    return true;
  }
  return false;
}

// Cards that double rewards. Players can buy one of each kind at a time.
void DoubleFeature(Lobby& lobby) {
  lobby.OnEnter(SendCards);
  // Cards from rewards are added to it.
  lobby.Goods(PROTO_ITEMPACK::ItemType_Double,
              {.give = [](Player& player, const StdItem& item, std::int64_t count) -> Lobby::Instead {
                Left(player, item.item_to_param2) += count;
                SendCards(player);
                return {};
              }});
  lobby.On(SellForMission);
  lobby.On([](Player& player, const TCM_DOUBLE_BUY_CARD& request) {
    Items price;
    for (const std::uint32_t id : request.card_list) {
      const Stdmobilization& offer = NeedRow<Stdmobilization>(id);
      // The count is set inside the loop, so an id that comes twice in the list finds the count
      // just set and is refused if that is above 0. Payment follows for the whole list together; a
      // refusal there undoes the counts too.
      Counter left = Left(player, offer.StdDoubleID);
      if (left > 0) throw Refused(eRoom_TooMuch);
      left = offer.times;
      price.push_back({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), offer.price});  // as their screen says
    }
    player.Pay(price);
    SendCards(player);
  });
}
