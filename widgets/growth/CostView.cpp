/*
 * Draws a price and lets the player pay it once per tap. Show stores the price and the reason that
 * blocks it, and Refresh draws both; changes of the bag or the money call Refresh alone, so they
 * don't release a button that waits. Click checks the waiting state, then Pay, and only then calls
 * OnPay. CanPay only answers, while Pay also tells the player what is in the way.
 */
#include "widgets/growth/CostView.h"

#include "core/app/GameManager.h"
#include "net/wait/AnswerWait.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "state/economy/CurrencyMessages.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/controls/UIEventListener.h"
#include "widgets/UIHelper.h"
#include "widgets/offers/Paying.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <limits>

namespace {

std::uint32_t MoneyOf(const ItemCount& one) { return CurrencyOf(GetMetaData<StdItem>(one.id)); }
std::int64_t Owned(const ItemCount& one) { return ItemManager::HowMany(std::uint32_t(one.id)); }
bool IsShort(const ItemCount& one) { return !ItemManager::Has(one); }
std::shared_ptr<ItemData> DataOf(const ItemCount& one) {
  return ItemData::CreatItemData(std::uint32_t(one.id), std::uint32_t(one.count));
}

void ShowNeeded(PublicItemUI& cell, const ItemCount& one) {
  // A long balance would make the price tiny, and the currency bar shows it.
  if (MoneyOf(one) && !IsShort(one)) return cell.ShowReward(one);
  // The balance has 64 bits and the cell takes an int, so a larger one is cut off at the highest
  // int.
  const auto owned = std::min<std::int64_t>(Owned(one), std::numeric_limits<int>::max());
  cell.Init(DataOf(one), int(owned), UICommonUtil::Ink(IsShort(one) ? "bad" : "text"));
}

}  // namespace

void CostView::LoadUI() {
  need("ItemGrid", mItemGrid);
  need("ItemGrid", mItems);
  need("UpgradeButton", mButton).click(this, &CostView::Click);
  mAnswer.Holds(mButton);
  need("Caption", mCaption);
  need("GoldSprite", mMoneySign);
  need("NeedGoldLabel", mMoney);
  need("WhyLabel", mWhy);
  need("RedSprite", mRed);
  CurrencyEvents::Ins().OnReceiveCurrencyupdate += {this, &CostView::Refresh};
  ItemPackEvents::Ins().changed += {this, &CostView::Refresh};
}

void CostView::Show(std::optional<Items> price, std::string caption, std::string blocked) {
  mPrice = std::move(price);
  mBlocked = std::move(blocked);
  // A new price ends the wait for the last tap, so the button works at once.
  mAsked = 0;
  UpdateLabel(mCaption, std::move(caption));
  Refresh();
}

void CostView::Refresh() {
  // A null price is drawn like an empty one, but CanPay and Pay look at mPrice itself, where the
  // two differ.
  const Items price = mPrice.value_or(Items());
  // The button shows one currency; the other costs are listed above it.
  const auto money = std::ranges::find_if(price, MoneyOf);
  // Only the first currency moves to the button. Of 20 pieces of an item, 500 of one currency and
  // 3 of another, the button shows the 500 and the grid the other two.
  Items others = price;
  if (money != price.end()) others.erase(others.begin() + (money - price.begin()));
  UpdateActive(mItemGrid, !others.empty());
  mItems.Show(others, &ShowNeeded);

  // A quiet button that can be paid gets the plain sprite, the normal text colour and no red dot.
  const bool payable = CanPay(), golden = payable && !mQuiet;
  UpdateNormalSprite(mButton, golden ? "button.main" : payable ? "button" : "button.quiet");
  UpdateColor(mCaption, UICommonUtil::Ink(golden ? "onmain" : "text"));
  UpdateActive(mMoneySign, money != price.end());
  UpdateActive(mMoney, money != price.end());
  if (money != price.end()) {
    UpdateSprite(mMoneySign, UICommonUtil::GetCurrencySpriteName(int(MoneyOf(*money)), false));
    UpdateLabel(mMoney, std::to_string(money->count),
                UICommonUtil::Ink(IsShort(*money) ? "bad"
                                  : golden        ? "onmain"
                                                  : "text"));
  }
  UpdateActive(mWhy, !mBlocked.empty());
  UpdateLabel(mWhy, mBlocked);
  const bool forGold = std::ranges::count(price, std::uint32_t(PROTO_ITEMPACK::CurrencyType_Gold), MoneyOf) > 0;
  UpdateActive(mRed, golden && !forGold && (!mDraw || price.empty()));  // red dots don't invite players to spend gold
}

bool CostView::CanPay() const { return mBlocked.empty() && ItemManager::CanPay(mPrice); }

// A blocked price shows its reason and stops there: what the player lacks is looked up only when
// nothing else is in the way.
bool CostView::Pay() const {
  if (!mBlocked.empty()) UIHelper::ShowToast({.mDesc = mBlocked});
  return mPrice && mBlocked.empty() && CanPayOrShowSources(*mPrice, mShop);
}

void CostView::Click() {
  constexpr double kAnswerTimeout = 2;  // s until the button works again if no AnswerWait holds it
  const double now = GameManager::RealtimeSinceStartup();
  // Pay comes last because it can show a toast or the sources of an item, which a tap during the
  // wait mustn't do.
  if ((mAsked && now - mAsked < kAnswerTimeout) || AnswerWait::Any() || !Pay()) return;
  // Set before OnPay, because OnPay may lead to Show, which resets it; set afterwards, it would
  // block the new price for 2 s.
  mAsked = now;
  Unseen::Pays(RootObj, *mPrice, Unseen::Done(mCaption->Text()));
  OnPay();
  // A question or another screen opens: the player may come back from it without having paid. Or an AnswerWait holds
  // the button, until the answer or a refusal.
  if (!UIEventListener::CanTriggerEvent() || (mButton && HeldButton::Is(mButton->Node()))) mAsked = 0;
}
