#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_CHARGE.h"
#include "tables/enums.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The items that the lobby server sells for play money, and the player's remaining play money. Screens show prices with
// a `PriceButton` (widgets/offers/), which also sends the purchase.
struct ChargeDatas : LoginDatas<ChargeDatas> {
  using Item = PROTO_CHARGE::TChargeItem;

  void Receive(const PROTO_CHARGE::TSM_CHARGE_ITEM& message);  // adds items, and replaces the ones with the same ID

  // The items on the two pages of the recharge screen, the cheapest first.
  std::vector<Item> GetChargeItemList() const { return Listed(2); }
  std::vector<Item> GetChargeBlackGoldItemList() const;  // empty until the shop for black gold opens

  // The item that is sold under a tag (TChargeItem::activity_tag) now. While a switch of the server is on, this is
  // another, cheaper item with the same tag.
  struct Offer {
    const Item* item = nullptr;  // valid until the next message; null: it isn't sold
    bool isDiscount = false;
    std::uint64_t time = 0;  // end of the discount, in Unix seconds
    std::uint32_t originalPrice = 0;
    explicit operator bool() const { return item; }
  };
  Offer GetCardChargeItem(std::string_view tag) const;
  // An amount from a table with the sign of the money for which this tag is sold; empty if it isn't.
  std::string PriceText(std::string_view tag, std::string_view amount) const;
  const Item* GetChargeItemByInsidID(std::uint32_t id) const;

  // Whether the player has ever bought what is sold under a tag.
  bool HasBought(std::string_view tag) const;
  // Whether the card that unlocks this function is on sale, and the player has never bought it.
  bool IsNewCard(FunctionType card) const;

  // Unix time until which first payments bring their bonus again: the end of the event that an item names. 0: none
  // runs.
  std::int64_t FirstPaymentResetEnds() const;

  static bool OffersWelcome();  // false if the player has hidden such offers for today
  // Whether the screen of this function may open by itself after a login. Our server allows only one.
  bool MayOpen(FunctionType function) const { return !offer_ || *offer_ == function; }
  bool MayOffer(FunctionType function) const { return OffersWelcome() && MayOpen(function); }
  bool IsLoginOffer(FunctionType function) const { return offer_ == function; }  // that one

  // False for a payment that the player already knows about: the server repeats the message if it may have been lost.
  bool ReceivePayment(const std::string& order);

  // "$4.99", in the currency that the platform's store has named.
  static std::string GetChargePrice(const Item& item);
  static std::string GetChargePrice(std::uint32_t price, std::string_view currency);
  std::string Amount(std::uint32_t cents) const;                    // "$4.99", in the server's currency
  void AskLocalPrices() const { AskLocalPrices(chargeItemList_); }  // of the platform's store, which answers later
  // Sets the price that the platform's store asks for an item, in its currency.
  void UpdateLocalPriceTChargeItem(std::string_view item, std::string_view currency, std::uint32_t price);

  // ---- play money
  const std::optional<PROTO_CHARGE::TPlayMoney>& Wallet() const { return wallet_; }  // nullopt: unlimited
  bool CanPay(const Item& item) const { return !wallet_ || item.Price <= wallet_->Left; }
  std::string WalletText() const;  // "You have $23.01. $30 more come in 12 days."
  // "$30 more in 12 d", or how much has to be spent before that so that all of it comes; empty if nothing follows.
  std::string WalletNextText() const;

private:
  std::string WithNextMoney(const char* text, std::uint32_t cents) const;
  static void AskLocalPrices(const std::vector<Item>& items);
  std::vector<Item> Listed(std::uint32_t page) const;
  std::vector<Item> chargeItemList_;
  std::optional<PROTO_CHARGE::TPlayMoney> wallet_;
  std::optional<FunctionType> offer_;
  std::vector<std::string> paid_;  // IDs of orders that were announced as paid
};

struct ChargeEvents : RunDatas<ChargeEvents> {
  Callback<bool(const ChargeDatas::Item& item, const std::string& activity)> pay;  // false if that isn't possible here
  VoidFunctionCallback onChargeListUpdate;  // items, prices or bonuses have changed; not called for the first list
  VoidFunctionCallback firstPaid;           // of this player, ever
  VoidFunctionCallback OnReceiveCahrgeOkCallback;  // a payment has succeeded, and the player has received the item
};
