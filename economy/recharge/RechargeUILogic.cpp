/*
 * Runs a shop with three tabs. ReloadDatas answers changes of the charge list and of the cards: it
 * decides which tabs exist, fills the card list and ends in SwitchRechargeTab, which shows the tab
 * in mTab and fills the other grid. Gold and black gold share that grid and its cell class, so the
 * cell is told which of the two currencies to read from an item. Purchases start from the price
 * button in each cell.
 */
#include "economy/recharge/RechargeUILogic.h"

#include "base/Format.h"
#include "economy/giftbags/CardPanel.h"
#include "economy/vip/VipUILogic.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Currency.h"
#include "state/activities/ActivityDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/row_names.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/offers/PriceButton.h"

using namespace PROTO_ITEMPACK;

// One amount of gold or black gold with its price. An item has fields for both currencies, and
// blackGold selects the set that is shown.
class RechargeUILogic::RechargeItem : public Cell<ChargeDatas::Item> {
public:
  using Cell<ChargeDatas::Item>::Cell;
  void LoadUI() override { need("rechargeBut", mPay); }

  void Show(const ChargeDatas::Item& item, bool blackGold) {
    const int currency = blackGold ? CurrencyType_BlackGold : CurrencyType_Gold;
    const std::uint32_t count = blackGold ? item.BlackGold : item.Diamond;
    const std::uint32_t first = blackGold ? item.FirstBlackGold : item.FirstDiamond;
    // The first-purchase bonus replaces the usual one and isn't added to it: with FirstDiamond 60
    // and RewardDiamond 5, the cell shows +60 while First is set and +5 afterwards.
    const std::uint32_t bonus = item.First ? first : blackGold ? item.RewardBlackGold : item.RewardDiamond;
    // The factor includes the amount that is paid for: a count of 60 with a first bonus of 60
    // gives (60 + 60) / 60 = 2. The division rounds down, so a bonus of 30 gives 1, for which the
    // badge stays hidden. A count of 0 gives 1 instead of a division by zero.
    const std::uint32_t times = count ? (first + count) / count : 1;
    UIHelper::UpdateIcon(Find<engine::Picture>("BigIcon"), item.Icon, GamePathHelper::GetVehicleTexturePath(item.Icon),
                         UICommonUtil::GetCurrencySpriteName(currency, true));
    UpdateLabel("GoldNum", Format("{0} × {1}", UICommonUtil::GetCurrencyName(currency), count));
    UpdateActive("FirstRecharge", item.First && times > 1);
    UpdateLabel("FirstDouble", Format("{0} ×{1}", L("ID_FirstTimeCard"), times));
    UpdateActive("Addition", bonus > 0);
    UpdateLabel("Addition", Format("+{0}", bonus));
    mPay->Show({.charge = item});
  }

private:
  std::shared_ptr<PriceButton> mPay;
};

// A tap on the card opens its details; the button buys it at once.
class RechargeUILogic::CardItem : public Cell<CardRow> {
public:
  using Cell<CardRow>::Cell;
  void LoadUI() override {
    need("BuyCard", mPay);
    // mTData is read at the time of the tap, so a cell that has been filled again opens the card
    // it shows now.
    AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { mTData.open(); }});
  }

  void Show(const CardRow& row) {
    mTData = row;
    const auto* card = CardDatas::Ins().GetCardByName(row.card);
    UpdateSprite("CardIcon", row.icon);
    UpdateLabel("CardName", L(row.title));
    UpdateLabel("CardText", card ? L(card->describe) : "");
    UpdateLabel("CardTime", card ? row.TimeLeft(*card) : "");
    const auto offer = ChargeDatas::Ins().GetCardChargeItem(row.card);
    // A card without data counts as for sale. The gold it brings at once is mentioned only if
    // there is an offer and the card can be bought.
    const bool sells = !card || CardDatas::Ins().CanBuy(*card);
    const std::uint32_t gold = offer && sells ? offer.item->RewardDiamond : 0;
    UpdateLabel("AtOnce", gold ? Format(L("ID_GetImmediately"), gold) : "");
    if (!sells)
      mPay->ShowDone(L("ID_Shop_Owned"));
    else
      mPay->Show({.tag = std::string(row.card)});
  }

private:
  std::shared_ptr<PriceButton> mPay;
};

void RechargeUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RechargeGrid", mItems);
  need("CardGrid", mCards);
  need("CardTab").click(this, &RechargeUILogic::OnClickCardTab);
  need("RechargeTab").click(this, &RechargeUILogic::OnClickRechargeTab);
  need("RechargeBlackGoldTab").click(this, &RechargeUILogic::OnClickRechargeBlackGoldTab);
  need("VipButton").click(this, &RechargeUILogic::OnClickVipButton);
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  // This balance is listed only while black gold is on sale, see ReloadDatas, so the tap doesn't
  // lead to an empty tab.
  mPlayerCurrency->SetClickCallback(CurrencyType_BlackGold, {*this, [this] { SwitchRechargeTab(Tab::BlackGold); }});
  need("Wallet", mWallet);
  need("FirstPayReset", mFirstPayReset);
  need("VipHead", mVip);
}

void RechargeUILogic::ShowUI(const Param& param) {
  const auto page = param.Int();
  const bool returns = IsCovered();  // from a card, for example
  // The parameter 1 selects black gold even on a return. Otherwise a return keeps the tab that was
  // open, and a new opening without a parameter begins with gold.
  if (page == 1)
    mTab = Tab::BlackGold;
  else if (!page && !returns)
    mTab = Tab::Gold;
  if (!returns) mFromVip = UISubsystem::IsTop<VipUILogic>();  // until this one is on top
  Listen(ChargeEvents::Ins().onChargeListUpdate, &RechargeUILogic::ReloadDatas);
  Listen(CardDatas::Ins().changed, &RechargeUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

void RechargeUILogic::ReloadDatas() {
  UpdateActive("VipHead", FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::VIP)));
  const bool both = !ChargeDatas::Ins().GetChargeBlackGoldItemList().empty();
  std::vector<std::int32_t> balances = {CurrencyType_Medals, CurrencyType_Silver, CurrencyType_Gold};
  if (both) balances.push_back(CurrencyType_BlackGold);
  mPlayerCurrency->ReloadDatas(balances);
  std::vector<CardRow> cards;
  for (const CardRow& row : CardRow::All()) {
    const auto* card = CardDatas::Ins().GetCardByName(row.card);
    // A card that has been bought stays in the list even without an offer; any other needs one.
    const bool shown = card && (card->isbuy || ChargeDatas::Ins().GetCardChargeItem(row.card));
    if (shown && FunctionUnlockManager::QueryFunctionUnlockState(int(row.function))) cards.push_back(row);
  }
  // If gold is all there is to buy, there is nothing to switch to, and its tab button is hidden as
  // well.
  UpdateActive("RechargeTab", both || !cards.empty());
  UpdateActive("RechargeBlackGoldTab", both);
  UpdateActive("CardTab", !cards.empty());
  mCards.Show(std::move(cards), &CardItem::Show, kKeepPlace);
  // Fills the goods even if the tab stays the same, so this must come after the tabs and cards are
  // settled.
  SwitchRechargeTab(mTab);
}

void RechargeUILogic::SwitchRechargeTab(Tab tab) {
  // Reloads pass the current tab, so the lists keep their place then; only a change of tab
  // repositions them.
  const bool same = std::exchange(mTab, tab) == tab;  // something has been bought
  // The button of the open tab is disabled, so a tap can't select it again.
  UpdateEnabled(Find<engine::Button>("RechargeTab"), tab != Tab::Gold);
  UpdateEnabled(Find<engine::Button>("RechargeBlackGoldTab"), tab != Tab::BlackGold);
  UpdateEnabled(Find<engine::Button>("CardTab"), tab != Tab::Cards);
  UpdateActive("RechargeView", tab != Tab::Cards);
  UpdateActive("CardView", tab == Tab::Cards);
  if (!same) UpdateScrollViewReposition("CardView");
  const bool blackGold = tab == Tab::BlackGold;
  // Only the gold tab has the countdown. The note takes turns with it: it is shown while this is
  // 0.
  const std::int64_t again = tab == Tab::Gold ? ChargeDatas::Ins().FirstPaymentResetEnds() : 0;
  mFirstPayReset->Until(again, "ID_FirstPayAgain");
  UpdateActive("TabNote", !again);
  UpdateLabel("TabNote", L(blackGold ? "ID_ItemDesc_2025" : "ID_RechargeNote"));
  const ChargeDatas& shop = ChargeDatas::Ins();
  // On the card tab blackGold is false, so the hidden grid holds the gold items.
  mItems.Show(
      blackGold ? shop.GetChargeBlackGoldItemList() : shop.GetChargeItemList(),
      [blackGold](RechargeItem& cell, const ChargeDatas::Item& item) { cell.Show(item, blackGold); },
      same ? kKeepPlace : WrapReload());
}

// The recharge and VIP screens lead to each other, without stacking up.
void RechargeUILogic::OnClickVipButton() {
  // mFromVip alone isn't enough, since the VIP screen may have gone in the meantime; then a new
  // one is pushed.
  if (mFromVip && UISubsystem::IsExistUI(UISubsystem::GetUI<VipUILogic>())) return UISubsystem::CloseUI(this);
  UISubsystem::PushUIPlugin<VipUILogic>();
}
