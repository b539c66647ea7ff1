#pragma once

#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_CHARGE.h"
#include "rules/economy/Prices.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

#include <functional>
#include <optional>
#include <string>

// What something costs: items and in-game money, or play money, or nothing.
struct Price {
  Items items{};
  // The offer for play money (activity_tag in charge.tsv). An empty one, from other tables, isn't sold; nor is it free.
  std::optional<std::string> tag{};
  std::optional<PROTO_CHARGE::TChargeItem> charge{};  // or that itself
  std::string activity{};                             // additional data of its order for the server
  // The price without the discount. For play money the button knows it.
  std::int64_t before = 0;
  std::string beforeText{};  // the same in words, if a table has it so

  std::string caption{};              // in front of the price, or alone for free offers
  std::string question{};             // asked first; play money always asks
  std::string choice{};               // what the player has to choose before they pay, as in "Choose a box first"
  std::string termsTitle{}, terms{};  // a longer text that they have to accept before they pay play money
  Items brings{};                     // if only the screen's own effect shows that it has come: widgets/toast/Unseen.h
  std::optional<std::int64_t> has{};  // of its item, if the server tells that apart from the bag
  std::function<void()> missing{};    // a tap, if they can't pay; empty: it says what is missing, and where to get it
  std::string blocked{};              // why it isn't available yet, whatever the player pays
  std::int64_t period = 0;  // the season that it is for, if another one sells the same: begin, in Unix seconds
  std::uint32_t goods = 0;  // their ID, if the button may soon sell others at the same price
};

// A price and the button that pays it: a `PriceButton` in the layout. It follows the player's balance; unaffordable
// prices are red, and a tap says what is missing.
//
//   std::shared_ptr<PriceButton> mBuy;                             need("BuyButton", mBuy);
//   mBuy->OnPay = {this, &MineUILogic::Buy};
//
//   mBuy->Show({.items = {{MoneyItem(CurrencyType_Gold), 60}}, .before = 80,
//               .question = UICommonUtil::BuyQuestion(price, goods)});
//   mBuy->ShowDone(L("ID_Shop_SellOut"));                          // it can't be bought any more
//
//   void MineUILogic::Buy() {                                      // they have agreed, and can pay
//     mBuy->Send(TCM_MINE{.id = 3});                     // the answer's records; see AnswerWait
//   }
//
// Play money needs no OnPay: the button orders, and the payment's answer is whatever the server then sends. It is
// hidden while there is no such offer.
class PriceButton : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;

  void Show(Price price);
  void ShowDone(std::string text);
  void SetQuiet(bool quiet = true) { mQuiet = quiet; }  // it is an alternative to another one that is golden

  bool CanPay() const;
  void Click();  // as if the player clicked it; for other widgets that do the same

  VoidFunctionCallback OnPay;

  // Requests with a `price` name what the player has agreed to: servers can change it meanwhile.
  template <class Request> bool Send(Request request) {
    if constexpr (requires { request.price; })
      for (const ItemCount& one : mPrice.items) request.price += std::uint32_t(one.count);
    return wait.Send(std::move(request));
  }
  AnswerWait wait;  // holds the button

private:
  class PricePart;
  void Refresh();
  void Pay();
  bool IsFree() const;  // also if the amount is 0
  bool Has(const ItemCount& one) const;
  bool HasItems() const;

  Price mPrice;
  std::string mDone;
  bool mQuiet = false;
  bool mOffered = true;  // false: there is no such offer, and the button has hidden itself
  CellList<PricePart> mParts;
};
