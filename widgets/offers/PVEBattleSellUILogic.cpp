/*
 * Sells mission cards for one match mode and tells which of them the player holds. `OffersFor`
 * picks the mode's offers from the table, and `IsHeld` compares them with the cards in
 * `DoubleRewards`. The window listens for changes there and fills its cells again, so a purchase
 * shows up once the server has reported it. The static methods read the same data and need no open
 * window.
 */
#include "widgets/offers/PVEBattleSellUILogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Items.h"
#include "rules/activities/MissionCards.h"
#include "rules/lobby/Errors.h"
#include "state/activities/double/DoubleRewards.h"
#include "state/garage/items/ItemManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "tables/enums.h"
#include "tables/rows_battle.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/offers/Paying.h"

#include <algorithm>

namespace {

std::vector<const StdmobilizationPve*> OffersFor(EMatchMode mode) {
  std::vector<const StdmobilizationPve*> offers;
  // A row whose card can't be found is dropped, as are the rows of other modes.
  for (const StdmobilizationPve& row : GetMetaDataMap<StdmobilizationPve>())
    if (const auto* card = GetMetaData<StdDouble>(row.StdDoubleID); card && EMatchMode(card->Pattern1) == mode)
      offers.push_back(&row);
  // A fixed order, which the window lists and in which `Held` takes the first match.
  std::ranges::sort(offers, {}, &StdmobilizationPve::ID);
  return offers;
}

// Goes by the card and not by the offer, so two offers of the same card would both count as held.
bool IsHeld(const StdmobilizationPve& offer) {
  const auto& held = DoubleRewards::Ins().all;
  return std::ranges::find(held, offer.StdDoubleID, &PROTO_DOUBLE_REWARD::stDouble::card_id) != held.end();
}

Items PriceOf(const StdmobilizationPve& row) { return {{MoneyItem(std::uint32_t(row.currency)), row.price}}; }

}  // namespace

const StdmobilizationPve* PVEBattleSellUILogic::Held(EMatchMode mode) {
  for (const StdmobilizationPve* offer : OffersFor(mode))
    if (IsHeld(*offer)) return offer;
  return nullptr;
}

std::string PVEBattleSellUILogic::NameOfHeld(EMatchMode mode) {
  const StdmobilizationPve* held = Held(mode);
  const auto* card = held ? GetMetaData<StdDouble>(held->StdDoubleID) : nullptr;
  return L(card ? card->abbreviation : "ID_PveTakeCard");
}

std::string PVEBattleSellUILogic::Further(EMatchMode mode, int difficulty) {
  std::string lines;
  for (const auto& held : DoubleRewards::Ins().all) {
    const auto* card = GetMetaData<StdDouble>(held.card_id);
    if (!card || MissionCards::IsForSale(*card) || !MissionCards::CountsIn(*card, std::uint32_t(mode), difficulty))
      continue;
    // The line break goes in front of each card but the first. The text thus has no blank last
    // line, and it is empty when no card counts.
    lines += (lines.empty() ? "" : "\n") + Format(L("ID_NameAndValue"), L(card->describe), held.count);
  }
  return lines;
}

void PVEBattleSellItem::LoadUI() {
  need("BuyButton").click({*this, [this](const Ref<engine::Node>&) { OnBuyClick(); }});
}

void PVEBattleSellItem::ReloadDatas(const StdmobilizationPve* row) {
  // The cell keeps a pointer to the table's row, which `OnBuyClick` reads at the tap.
  mTData = row;
  const auto* card = GetMetaData<StdDouble>(row->StdDoubleID);
  if (!card) return;
  const bool held = IsHeld(*row);  // rewards may have brought a second one
  UpdateLabel("desLabel", L(card->describe));
  UpdateTexture("IconTexture", GamePathHelper::GetIconPath(row->icon));
  const Items price = PriceOf(*row);
  UpdateSprite("Sign", UICommonUtil::GetCurrencySpriteName(int(row->currency), false));
  // A price that is too high only makes the button quiet. It isn't disabled for that, so a tap can
  // tell the player what is missing.
  UpdateNormalSprite(Find<engine::Button>("BuyButton"), ItemManager::CanPay(price) ? "button.main" : "button.quiet");
  UpdateLabel("currencyLabel", std::to_string(row->price));
  UpdateColor(Find<engine::Label>("currencyLabel"), InkOfPrice(price, "onmain"));
  UpdateActive("Held", held);
  UpdateActive("SelectLabel", held);
  UpdateActive("BuyButton", !held);
  // One held card locks the whole mode: its own cell shows the marks instead of the button, and
  // the other cells keep a disabled button.
  UpdateEnabled(Find<engine::Button>("BuyButton"), !PVEBattleSellUILogic::Held(EMatchMode(card->Pattern1)));
}

void PVEBattleSellItem::OnBuyClick() {
  // Reckoned anew at the tap, since the player's means may have changed after the cell was filled.
  // Gold has a brief toast of its own, and other currencies share the general one.
  if (!ItemManager::CanPay(PriceOf(*mTData)))
    return mTData->currency == PROTO_ITEMPACK::CurrencyType_Gold
               ? UIHelper::ShowToast({.mDesc = UICommon::TextOfRefusal(eRoom_GoldNotEnough), .mTime = 0.75f})
               : UIHelper::ShowCurrencyNotEnoughToast(std::uint32_t(mTData->currency));
  const auto* card = GetMetaData<StdDouble>(mTData->StdDoubleID);
  // `PriceOf` gives exactly one entry, so `price[0]` below exists.
  const Items price = PriceOf(*mTData);
  AskToPay(RootObj, {.question = UICommonUtil::BuyQuestion(price[0], card ? L(card->describe) : ""),
                     .ok = L("ID_OK"),
                     .price = price,
                     .done = L("ID_PurchaseSucceeds"),
                     .send = [id = std::uint32_t(mTData->ID)] {
                       // This is the ID of the offer's row, not its `StdDoubleID`. It was copied
                       // when the question was asked, so the request keeps to that offer even if
                       // the cell shows another row by the time the player agrees.
                       NetSubsystem::Send(PROTO_DOUBLE_REWARD::TCM_DOUBLE_BUY_CARD_PVE{.card_id = id});
                     }});
}

void PVEBattleSellUILogic::LoadResource() {
  ClosesWith("SubCloseButton");
  need("FRGrid", mItems);
}

void PVEBattleSellUILogic::ShowUI(const Param& param) {
  Listen(DoubleRewards::Ins().OnReceiveDoubleRewardCallBack, &PVEBattleSellUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

// `Sells` has to come first for other modes; without it the escort's cards are listed.
void PVEBattleSellUILogic::ReloadDatas() { mItems.Show(OffersFor(mMode), &PVEBattleSellItem::ReloadDatas); }
