#pragma once

#include "state/economy/giftbags/CardDatas.h"
#include "tables/enums.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicItemUI.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/Countdown.h"
#include "widgets/offers/PriceButton.h"

#include <span>
#include <string>
#include <string_view>

// How the screens show a card.
struct CardRow {
  std::string_view card;                       // the card's name in rules/economy/Cards.h
  FunctionType function = FunctionType::None;  // the function that must be unlocked before the card is offered
  const char *title = "", *icon = "";
  void (*open)() = nullptr;  // opens the card's screen

  static std::span<const CardRow> All();
  static const CardRow& Of(std::string_view card);
  std::string TimeLeft(const CardDatas::Card& card) const;  // "Days left: 12", "For ever"; empty while it isn't owned
};

// One card in any layout that has a `CardPanel` or some of its parts: its immediate and daily rewards, its duration,
// and one button, which sells it or claims today's reward.
//
//   std::shared_ptr<CardPanel> mCard;                  need("Card", mCard);
//   mCard->ShowCard(Cards::kMonth);                    // again after each change
class CardPanel : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void ShowCard(std::string_view name);

private:
  void ShowAtOnce(const CardDatas::Card& card);
  void ShowEnd(const CardDatas::Card& card);
  void Take();

  std::string mName;
  CellList<PublicItemUI> mDaily, mAtOnce;
  std::shared_ptr<PriceButton> mBuy;
  std::shared_ptr<ClaimButton> mGet;
  std::shared_ptr<Countdown> mOffer;
};
