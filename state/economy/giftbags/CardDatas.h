#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_CARD.h"
#include "rules/economy/Cards.h"
#include "rules/economy/Prices.h"

#include <string_view>
#include <vector>

// The cards that are sold for play money, and those that the player has. Their names are in rules/economy/Cards.h; a
// `PriceButton` with the name as its tag shows the price.
struct CardDatas : LoginDatas<CardDatas> {
  using Card = PROTO_CARD::TCARD;

  std::vector<Card> cardList;
  VoidFunctionCallback changed;  // a card or the bonus for owners of both month cards has changed

  const Card* GetCardByName(std::string_view name) const;  // null if the card is unknown or hasn't arrived yet
  bool Owns(std::string_view name) const;
  bool CanBuy(const Card& card) const;  // the first purchase, or a renewal in the last days
  bool CanClaim(const Card& card) const { return card.isbuy && !card.isAwardToday && !card.itemeveryday.empty(); }
  bool CanChoose(const Card& card) const { return card.isbuy && !card.choosebox.empty() && !card.choosedboxid; }

  // For owners of both month cards, once a month.
  PROTO_CARD::EGET_STATUS bothCardStatus = PROTO_CARD::ECARDTYPE_Cant;
  Items bothCardAward;
  void BeginLogin() { bothCardAward.clear(); }

  // Others last for ever, whatever type and date the server sends.
  static bool IsMonthly(const Card& card);
  static Items ItemsOf(const std::vector<PROTO_CARD::TItem>& message);
  // Whether the player has the card's vehicle already, and gets something else.
  static bool IsReplaced(const Card& card) { return !card.had.empty(); }
};
