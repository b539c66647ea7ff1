/*
 * Draws a price on a button and leads a tap through the checks to the payment. Show and ShowDone
 * replace the state and call Refresh, which also runs after changes of currency, items or the
 * charge list, so what is visible is derived there from mPrice, mDone and mQuiet. Click goes
 * through the obstacles in a fixed order and ends in an order for play money, or in Pay and so in
 * OnPay. SetQuiet only stores its value, which shows with the next Refresh.
 */
#include "widgets/offers/PriceButton.h"

#include "base/Format.h"
#include "core/util/ServerCalendar.h"
#include "engine/ui/arrange.h"
#include "engine/ui/controls/spending_button.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "state/economy/CurrencyMessages.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/dialogs/DialogData.h"
#include "widgets/offers/Paying.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <utility>

class BigDiaLogUILogic;

// One currency or item of the price, with its icon.
class PriceButton::PricePart : public Cell<> {
public:
  using Cell<>::Cell;
  void Show(const ItemCount& one, bool isShort, const char* ink) {
    const auto* item = GetMetaData<StdItem>(one.id);
    const std::uint32_t money = CurrencyOf(item);
    UpdateActive("Sign", money != 0);
    UpdateActive("ItemIcon", !money && item);
    // Leaves before an icon is loaded; ShowMoney hides both icons again, which the lines above may
    // have switched on.
    if (!one.count) return ShowMoney(L("ID_ForFree"), ink);
    if (money)
      UpdateSprite("Sign", UICommonUtil::GetCurrencySpriteName(int(money), false));
    else if (item)
      UpdateTexture("ItemIcon", GamePathHelper::GetIconPath(item->item_icon));
    // An amount that the player lacks is red, whatever ink the button has chosen.
    Write(std::to_string(one.count), isShort ? "bad" : ink);
  }
  void ShowMoney(std::string price, const char* ink) {
    UpdateActive("Sign", false);
    UpdateActive("ItemIcon", false);
    Write(std::move(price), ink);
  }

private:
  void Write(std::string text, const char* ink) {
    UpdateLabel(Find<engine::Label>("Price"), std::move(text), UICommonUtil::Ink(ink));
  }
};

void PriceButton::LoadUI() {
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { Click(); }});
  wait.Holds(RootObj);
  need("Prices", mParts);
  CurrencyEvents::Ins().OnReceiveCurrencyupdate += {this, &PriceButton::Refresh};
  ItemPackEvents::Ins().changed += {this, &PriceButton::Refresh};
  ChargeEvents::Ins().onChargeListUpdate += {this, &PriceButton::Refresh};
}

void PriceButton::Show(Price price) {
  // Compares the old goods with the new ones, so it must run before mPrice is overwritten.
  if (const auto spending = RootObj->Get<engine::SpendingButton>(); spending && price.goods != mPrice.goods)
    spending->Restart();  // other goods have come under the finger
  mPrice = std::move(price);
  // A price of 60 gold and 0 of an item keeps only the gold. Two amounts of 0 keep one entry,
  // which PricePart shows as free. An empty list stays empty, and Refresh writes the caption for
  // it.
  if (!IsFree())
    std::erase_if(mPrice.items, [](const ItemCount& one) { return one.count == 0; });
  else if (!mPrice.items.empty())
    mPrice.items.resize(1);  // says once that it's free
  mDone.clear();
  UpdateActive(RootObj, true);
  // Goes with the activation above: Refresh touches the visibility only if mOffered changes, so
  // both must start out equal for it to hide a button without an offer.
  mOffered = true;
  Refresh();
}
void PriceButton::ShowDone(std::string text) {
  mPrice = {};
  mDone = std::move(text);
  UpdateActive(RootObj, true);
  mOffered = true;
  Refresh();
}

bool PriceButton::IsFree() const {
  // An empty list passes all_of, so a price without items is free too. A tag alone prevents that,
  // even while no offer is found for it.
  return !mPrice.charge && !mPrice.tag &&
         std::ranges::all_of(mPrice.items, [](const ItemCount& one) { return one.count == 0; });
}
bool PriceButton::Has(const ItemCount& one) const {
  // A given `has` stands in for the bag's count for whichever item is asked about.
  return mPrice.has ? *mPrice.has >= one.count : ItemManager::Has(one);
}
bool PriceButton::HasItems() const {
  return std::ranges::all_of(mPrice.items, [this](const ItemCount& one) { return Has(one); });
}

bool PriceButton::CanPay() const {
  if (!mDone.empty() || !mPrice.blocked.empty()) return false;
  // Play money takes precedence over items. A free offer is payable, since an empty list or
  // amounts of 0 leave nothing to lack.
  return mPrice.charge ? ChargeDatas::Ins().CanPay(*mPrice.charge) : HasItems();
}

void PriceButton::Refresh() {
  // Looks the offer up again each time, because the charge list can arrive or change after Show.
  // With a tag, a `before` that the caller has set is overwritten.
  if (mPrice.tag) {
    const auto offer = ChargeDatas::Ins().GetCardChargeItem(*mPrice.tag);
    mPrice.charge.reset();
    if (offer) mPrice.charge = *offer.item;
    mPrice.before = offer.isDiscount ? offer.originalPrice : 0;
  }
  // Each change of a balance comes here, too: it must not show a button that its screen has hidden.
  if (const bool offered = !mPrice.tag || mPrice.charge; std::exchange(mOffered, offered) != offered)
    UpdateActive(RootObj, offered);
  const auto button = RootObj->Get<engine::Button>();
  // Only a finished offer switches the button off. One that is blocked or too expensive still
  // takes the tap, since Click says why.
  UpdateEnabled(button, mDone.empty());
  const bool payable = CanPay(), golden = payable && !mQuiet;
  const bool free = mDone.empty() && IsFree();
  // Golden if it can be paid and isn't quiet, plain if it can be paid but is quiet, and the quiet
  // sprite if it can't be paid or is done.
  UpdateNormalSprite(button, golden ? "button.main" : payable ? "button" : "button.quiet");
  const char* const ink = golden ? "onmain" : "text";

  if (mPrice.charge)
    mParts.Show(std::vector{ChargeDatas::GetChargePrice(*mPrice.charge)},
                [&](PricePart& part, const std::string& price) {
                  // A blocked offer isn't red: CanPay is false for it whatever the balance is, so
                  // red would wrongly blame the money.
                  part.ShowMoney(price, payable || !mPrice.blocked.empty() ? ink : "bad");
                });
  else
    mParts.Show(mPrice.items, [&](PricePart& part, const ItemCount& one) { part.Show(one, !Has(one), ink); });

  std::string caption = mDone.empty() ? mPrice.caption : mDone;
  // If a free price still has an entry, its PricePart says so already; the caption does it only
  // where there is none.
  if (caption.empty() && free && mPrice.items.empty()) caption = L("ID_ForFree");
  UpdateActive("Caption", !caption.empty());
  UpdateLabel("Caption", std::move(caption), UICommonUtil::Ink(ink));
  // Alone, it has the button's whole width, and smaller letters if that isn't enough.
  const bool alone = mPrice.items.empty() && !mPrice.charge;
  UpdateActive("Prices", !alone);
  if (const auto place = Part<engine::Place>("Caption");
      place && std::exchange(place->share, alone ? 1 : 0) != place->share)
    engine::ArrangeSoon(*RootObj);
  const bool reduced = mPrice.before > 0 || !mPrice.beforeText.empty();
  UpdateActive("Before", reduced);
  if (reduced) {
    // The table's words win over the number. Otherwise play money is formatted in the price type
    // of the current offer, and a `before` of 80 for items becomes just "80".
    const std::string before =
        !mPrice.beforeText.empty() ? mPrice.beforeText
        : mPrice.charge ? ChargeDatas::GetChargePrice(std::uint32_t(mPrice.before), mPrice.charge->ClientLocalPriceType)
                        : std::to_string(mPrice.before);
    UpdateLabel("OldPrice", Format("[s]{0}[/s]", before));
  }
  UpdateActive("RedPoint", free && golden);
}

void PriceButton::Click() {
  // While an answer is awaited, further taps do nothing, so one offer isn't ordered twice.
  if (!mDone.empty() || wait.Waits()) return;
  if (!mPrice.blocked.empty()) return UIHelper::ShowToast({.mDesc = mPrice.blocked});
  if (!mPrice.choice.empty()) return UIHelper::ShowToast({.mDesc = mPrice.choice});
  if (mPrice.charge) {
    if (!CanPay()) return UIHelper::ShowToast({.mDesc = ChargeDatas::Ins().WalletText()});
    const auto order = [this] {
      // Checks the charge again, since Refresh may have reset it while the terms were open.
      // Agreeing then orders nothing.
      if (mPrice.charge) wait.Around([this] { ChargeEvents::Ins().pay(*mPrice.charge, mPrice.activity); });
    };
    if (mPrice.terms.empty()) return order();
    return UISubsystem::PushUIPlugin<BigDiaLogUILogic>(nullptr, BigDialogData{.mTitle = mPrice.termsTitle,
                                                                              .mDesc = mPrice.terms,
                                                                              .mOKStr = L("ID_OK"),
                                                                              .mOKCallback = {*this, order},
                                                                              .mCancelStr = L("ID_Cancel")});
  }
  if (mPrice.missing && !HasItems()) return mPrice.missing();
  if (!HasItems()) return void(CanPayOrShowSources(mPrice.items));
  if (mPrice.question.empty()) return Pay();
  // If the offer has ended or changed while the question was open, the player is told so, or asked again. At midnight
  // other goods can come at the same price.
  const auto pay = [this, question = mPrice.question, items = mPrice.items, period = mPrice.period,
                    goods = mPrice.goods, day = ServerCalendar::Today()] {
    // The captures are copies of what the dialog showed, while mPrice may have been replaced by
    // Show. If 60 was agreed to and the price is now 80, the items differ and Click starts over
    // with the new question. After ShowDone, Click returns at once and nothing is paid.
    const bool same = mPrice.question == question && mPrice.items == items && mPrice.period == period &&
                      mPrice.goods == goods && mPrice.blocked.empty() && mPrice.choice.empty() &&
                      ServerCalendar::Today() == day;
    same ? Pay() : Click();
  };
  UIHelper::PushDialog(
      {.Desc = mPrice.question, .OKStr = L("ID_OK"), .OKCallback = {*this, pay}, .CancelStr = L("ID_Cancel")});
}

void PriceButton::Pay() {
  // "× 5" has no other characters, so the message is that of a purchase, as with an empty caption.
  // Any letter, as in "Open × 5", makes the caption an action that the message names.
  const bool isAction = mPrice.caption.find_first_not_of("0123456789× ") != std::string::npos;  // not only "× 5"
  if (!mPrice.brings.empty())
    Unseen::Comes(RootObj, mPrice.brings);
  else
    Unseen::Pays(RootObj, mPrice.items, isAction ? Unseen::Done(mPrice.caption) : L("ID_PurchaseSucceeds"));
  // Comes last, because a handler that calls Show replaces the mPrice that the lines above read.
  OnPay();
}
