/*
 * Finds cards by name and decides whether they can be bought. An owned card can be bought again
 * only if it is monthly and ends soon.
 */
#include "state/economy/giftbags/CardDatas.h"

#include <algorithm>

using namespace PROTO_CARD;

const TCARD* CardDatas::GetCardByName(std::string_view name) const {
  const auto card = std::ranges::find(cardList, name, [](const Card& one) { return std::string_view(one.cardname); });
  return card == cardList.end() ? nullptr : &*card;
}

bool CardDatas::Owns(std::string_view name) const {
  const TCARD* card = GetCardByName(name);
  return card && card->isbuy;
}

bool CardDatas::CanBuy(const Card& card) const {
  return !card.isbuy || (IsMonthly(card) && Cards::EndsSoon(card.cardduetime, GlobalDatas::Datas().CurServerTime()));
}

bool CardDatas::IsMonthly(const Card& card) {
  const bool isMonth = card.cardname == Cards::kMonth || card.cardname == Cards::kSecondMonth;
  // Before the purchase a month card counts as monthly whatever its date. Once owned, a date of 0
  // means permanent, and CanBuy then refuses a renewal.
  return isMonth && (!card.isbuy || card.cardduetime != 0);  // an operator can make these permanent, too
}

Items CardDatas::ItemsOf(const std::vector<TItem>& message) {
  Items items;
  // Entries with a count of 0 are skipped.
  for (const TItem& one : message)
    if (one.ItemCount) items.push_back({one.ItemID, one.ItemCount});
  return items;
}
