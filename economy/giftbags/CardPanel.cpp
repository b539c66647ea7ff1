/*
 * Shows one card with its daily items and either a buy or a claim button, and keeps the table that
 * ties each card to its title, icon and screen. ShowCard stores the name first, because the
 * helpers, the claim and the countdown's end all use it. It then chooses the button and leaves the
 * immediate items to ShowAtOnce and the countdown to ShowEnd.
 */
#include "economy/giftbags/CardPanel.h"

#include "base/Format.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

class EquipLifeCardUILogic;
class LifeCardLogic;
class MonthCardUILogic;
class Welfare198LifeCardUILogic;

namespace {

// Gives each screen a plain function without parameters, whose address fits into the constant
// table.
template <class T> void Open() { UISubsystem::PushUIPlugin<T>(); }

constexpr CardRow kRows[] = {
    {Cards::kMonth, FunctionType::MonthCard, "ID_Wel_MonthCard", "card.month", Open<MonthCardUILogic>},
    {Cards::kSecondMonth, FunctionType::MonthCard, "ID_Wel_MonthCar2", "card.month2", Open<MonthCardUILogic>},
    {Cards::kVehicle, FunctionType::LifeLongCard68, "ID_Wel_ForeverCard", "card.life1", Open<LifeCardLogic>},
    {Cards::kWeapons, FunctionType::LifeLongCard98, "ID_Wel_ForeverCard98", "card.life2", Open<EquipLifeCardUILogic>},
    {Cards::kBestWeapons, FunctionType::LifeLongCard198, "ID_Wel_ForeverCard198", "card.life3",
     Open<Welfare198LifeCardUILogic>}};

}  // namespace

std::span<const CardRow> CardRow::All() { return kRows; }
// An unknown name gets the first row, the month card, so the result is always valid.
const CardRow& CardRow::Of(std::string_view card) {
  const auto* row = std::ranges::find(kRows, card, &CardRow::card);
  return row == std::end(kRows) ? kRows[0] : *row;
}

std::string CardRow::TimeLeft(const CardDatas::Card& card) const {
  if (!card.isbuy) return {};
  if (!CardDatas::IsMonthly(card)) return L("ID_CardForEver");
  // Includes the current day.
  return Format(L("ID_YueKaLastTime"), Cards::DaysLeft(card.cardduetime, GlobalDatas::Datas().CurServerTime()) + 1);
}

// The gold that a month card brings in all.
static std::string Worth(const CardDatas::Card& card) {
  constexpr int kMonth = 30;  // days
  // For example, 300 diamonds at once and 100 gold a day make 300 + 100 * 30 = 3300. Other daily
  // items don't count. Permanent cards, or those without an offer, give an empty text, which hides
  // the label.
  const auto offer = ChargeDatas::Ins().GetCardChargeItem(card.cardname);
  if (!CardDatas::IsMonthly(card) || !offer) return {};
  std::int64_t gold = offer.item->Diamond;
  for (const ItemCount& one : CardDatas::ItemsOf(card.itemeveryday))
    if (one.id == MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold)) gold += one.count * kMonth;
  return Format(L("ID_CardWorth"), gold, kMonth);
}

void CardPanel::LoadUI() {
  need("DallyGrid", mDaily);
  need("ImmediateGrid", mAtOnce);
  need("BuyButton", mBuy);
  need("GetButton", mGet);
  need("Offer", mOffer);
  mGet->OnClaim = {this, &CardPanel::Take};
  // When the countdown ends, the whole card is drawn again, since its price, items and warning may
  // have changed.
  mOffer->OnEnd = {*this, [this] { ShowCard(mName); }};
}

void CardPanel::ShowCard(std::string_view name) {
  mName = name;
  const CardDatas& cards = CardDatas::Ins();
  const CardDatas::Card* card = cards.GetCardByName(name);
  UpdateActive(RootObj, card != nullptr);
  if (!card) return;
  const CardRow& row = CardRow::Of(name);
  UpdateSprite("Logo", row.icon);
  UpdateLabel("MonthTitle", L(row.title));
  UpdateLabel("Describe", L(card->describe));
  const std::string term = card->isbuy ? row.TimeLeft(*card) : Worth(*card);
  UpdateActive("TermOfValidity", !term.empty());
  UpdateLabel("TermOfValidity", term);
  mDaily.Show(CardDatas::ItemsOf(card->itemeveryday), &PublicItemUI::ShowReward);

  // In its last days a card can be renewed, once the day's reward is claimed.
  const bool claims = cards.CanClaim(*card), sells = cards.CanBuy(*card) && !claims;
  UpdateActive("BuyButton", sells);
  UpdateActive("GetButton", !sells);
  UpdateActive("Immediate", sells);
  if (sells) {
    mBuy->Show({.tag = mName, .caption = card->isbuy ? L("ID_CardRenew") : ""});
    ShowAtOnce(*card);
  } else {
    // Also reached when there is neither a claim nor a sale; the button then shows the reward as
    // taken.
    mGet->Show(claims ? Claim::Now : Claim::Taken);
  }
  ShowEnd(*card);
}

void CardPanel::ShowAtOnce(const CardDatas::Card& card) {
  Items items;
  const bool monthly = CardDatas::IsMonthly(card);  // permanent cards have their gold among the items
  if (const auto offer = ChargeDatas::Ins().GetCardChargeItem(mName); monthly && offer && offer.item->Diamond)
    items.push_back({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), offer.item->Diamond});
  // The first purchase of a month card gives itemimmediately, a later one itemadded instead.
  // During a sale the first one gives both. The gold above comes with either.
  const bool renewed = monthly && ChargeDatas::Ins().HasBought(mName);
  const bool onSale = card.duetimeadded > GlobalDatas::Datas().CurServerTime();
  const auto add = [&items](const auto& content) {
    std::ranges::copy(CardDatas::ItemsOf(content), std::back_inserter(items));
  };
  if (!renewed) add(card.itemimmediately);
  if (renewed || onSale) add(card.itemadded);
  // Overrides what ShowCard set if the list is empty. It must come before the items are moved
  // away.
  UpdateActive("Immediate", !items.empty());
  mAtOnce.Show(std::move(items), &PublicItemUI::ShowReward);
}

// Counts down to what ends soon: the card itself, its discount, or the extra items of a sale.
void CardPanel::ShowEnd(const CardDatas::Card& card) {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  const auto offer = ChargeDatas::Ins().GetCardChargeItem(mName);
  const bool soon = card.isbuy && CardDatas::IsMonthly(card) && Cards::EndsSoon(card.cardduetime, now);
  UpdateActive("Warning", soon);
  UpdateActive("Describe", !soon);  // there is no room for both during a sale
  // Some languages say in how many days, and which card.
  const char* const warning = mName == Cards::kMonth ? "ID_YueKaValidityOverTip" : "ID_YueKaValidityOverTip2";
  // This is the bare number of days, without the one that TimeLeft adds: where this says 2,
  // TimeLeft says 3.
  UpdateLabel("Warning", soon ? Format(L(warning), Cards::DaysLeft(card.cardduetime, now)) : "");
  // There is one countdown, so a discount on a card that can be bought goes before a sale's extra
  // items, which count only for a card not yet owned. Otherwise 0 leaves it without an end.
  if (CardDatas::Ins().CanBuy(card) && offer.isDiscount)
    mOffer->Until(std::int64_t(offer.time), "ID_Monthly_discount_countdown");
  else if (!card.isbuy && card.duetimeadded > now)
    mOffer->Until(card.duetimeadded, "ID_BuyAdditionTip");
  else
    mOffer->Until(0);
}

void CardPanel::Take() { mGet->Send(PROTO_CARD::TCM_GET_CARD_REWARD{.cardname = mName}); }
