#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_CHARGE.h"
#include "tables/enums.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What the lobby server sells for money, and what is left of the player's play money. Screens show it with a
// `PriceButton` (widgets/offers/), which buys it, too.
struct ChargeDatas : LoginDatas<ChargeDatas> {
  using Item = PROTO_CHARGE::TChargeItem;

  void Receive(const PROTO_CHARGE::TSM_CHARGE_ITEM& told);  // adds items, and replaces the ones with the same ID

  // The items on the two pages of the recharge screen, the cheapest first.
  std::vector<Item> GetChargeItemList() const { return Listed(2); }
  std::vector<Item> GetChargeBlackGoldItemList() const;  // none while no shop takes black gold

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
  const Item* GetChargeItemByInsidID(std::uint32_t id) const;

  // A card that is sold and that the player has never bought, by the function that it opens.
  bool IsNewCard(FunctionType card) const;

  static bool OffersWelcome();  // unless the player has hidden it for today
  // Whether the screen of this function may open by itself after a login. The server allows only one.
  bool MayOffer(FunctionType function) const { return OffersWelcome() && (!mOffer || *mOffer == function); }

  // False for a payment that the player already knows about: the server repeats the message if it may have been lost.
  bool HearOfPayment(const std::string& order);

  // "$4.99", in the currency that the platform's store has named.
  static std::string GetChargePrice(const Item& item);
  static std::string GetChargePrice(std::uint32_t price, std::string_view currency);
  // A platform's store sells an item in another currency.
  void UpdateLocalPriceTChargeItem(std::string_view item, std::string_view currency, std::uint32_t price);

  // ---- play money
  const std::optional<PROTO_CHARGE::TPlayMoney>& Purse() const { return mPurse; }  // nothing: there is no limit
  bool CanPay(const Item& item) const { return !mPurse || item.Price <= mPurse->Left; }
  std::string PurseText() const;      // "You have $23.01. $30 more come in 12 days."
  std::string PurseNextText() const;  // "$30 more in 12 days"; empty when there is no limit, or nothing comes

private:
  std::vector<Item> Listed(std::uint32_t page) const;
  std::vector<Item> chargeItemList;
  std::optional<PROTO_CHARGE::TPlayMoney> mPurse;
  std::optional<FunctionType> mOffer;
  std::vector<std::string> mPaid;  // orders
};

struct ChargeEvents : RunDatas<ChargeEvents> {
  VoidFunctionCallback onChargeListUpdate;         // there is more, or another price or bonus; not for the first list
  VoidFunctionCallback OnReceiveCahrgeOkCallback;  // something has been paid, and the player has it
};
