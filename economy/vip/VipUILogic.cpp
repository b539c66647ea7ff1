/*
 * Lets the player turn through the VIP levels and claim or buy what each one brings. ReloadDatas
 * gives the number of pages to mPages, whose OnPage leads to ShowLevel, and that fills all parts
 * of the page. The claim and package buttons send the level of the visible page, the shop's button
 * sends the chosen slot. Both VipEvents run ReloadDatas again, so the screen follows VipDatas and
 * changes nothing there itself.
 */
#include "economy/vip/VipUILogic.h"

#include "base/Format.h"
#include "economy/recharge/RechargeUILogic.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Items.h"
#include "resources/looks/Players.h"
#include "rules/economy/VipRewards.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/economy/vip/VipDatas.h"
#include "tables/rows_shop.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/offers/Paying.h"

#include <algorithm>
#include <utility>

using namespace PROTO_VIP;

namespace {

bool IsOwn(std::uint32_t level) { return level == VipDatas::Ins().GetVipLv(); }

}  // namespace

// ---- VipShopItem: goods of the day

class VipUILogic::VipShopItem : public Cell<TVipItem> {
public:
  using Cell<TVipItem>::Cell;
  TFunctionCallback<std::uint32_t> OnChoose;  // with the item's slot

  void LoadUI() override {
    need("Tile", mTile);
    mTile->SetItemClickCallBack({*this, [this](const std::shared_ptr<ItemData>&) { OnChoose(mTData.ID); }});
  }
  void Show(const TVipItem& item, bool chosen, bool turned) {
    // The old counts must be read before mTData takes the new ones. The tween marks the moment an
    // item sells out, such as from 2/3 to 3/3. After a turn to another level the cell held
    // different goods, so the comparison says nothing and the tween is left out.
    const bool gone = item.BuyCount >= item.BuyCountMax, wasGone = mTData.BuyCount >= mTData.BuyCountMax;
    mTData = item;
    mTile->Init(ItemData::CreatItemData(item.ItemID, item.ItemCount));
    mTile->SetIsGet(gone);
    if (gone && !wasGone && !turned) UIHelper::PlayTweenWithGroup(mTile->GetItemObj(), 1);
    UpdateLabel("BuyCount", Format("{0}/{1}", item.BuyCount, item.BuyCountMax));
    UpdateSprite("Money", UICommonUtil::GetCurrencySpriteName(int(item.CurrencyType), false));
    UpdateLabel("Price", std::to_string(item.CurrencyCount));
    UpdateColor(Find<engine::Label>("Price"), InkOfPrice({{MoneyItem(item.CurrencyType), item.CurrencyCount}}));
    UpdateActive("Chosen", chosen);
  }

private:
  std::shared_ptr<PublicItemUI> mTile;
};

// ---- VipUILogic

void VipUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("VipHead", mHead);
  need("RechargeButton").click(this, &VipUILogic::OnClickRecharge);
  need("Body", mPages);
  mPages->OnPage = {this, &VipUILogic::ShowLevel};
  need("AwardGrid", mLvAwardList);
  need("GetButton", mGet);
  mGet->OnClaim = {this, &VipUILogic::OnClickGetButton};
  need("BuyGrid", mLvBuyList);
  need("BuyButton", mBuy);
  mBuy->OnPay = {this, &VipUILogic::OnClickBuyButton};
  mShop.OnNew([this](VipShopItem& cell) { cell.OnChoose = {this, &VipUILogic::Choose}; });
  need("ShopItemGrid", mShop);
  need("DayBuy", mDayBuy);
  mDayBuy->OnPay = {this, &VipUILogic::OnClickDallyBuy};
}

void VipUILogic::ShowUI(const Param& param) {
  if (!IsCovered()) mFromRecharge = UISubsystem::IsTop<RechargeUILogic>();  // until this one is on top
  const int own = int(VipDatas::Ins().GetVipLv());
  // mOwnLv still holds the level of the last ReloadDatas. If that was 3 and the player comes back
  // with 4, page 4 opens and the shop's selection is dropped.
  if (own != mOwnLv || !IsCovered()) {  // otherwise the player returns to the visible page
    mOpenAt = own;
    mChosen = 0;
  }
  Listen(VipEvents::Ins().onVipUpdate, &VipUILogic::ReloadDatas);
  Listen(VipEvents::Ins().onVipChanged, &VipUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

void VipUILogic::ReloadDatas() {
  mOwnLv = int(VipDatas::Ins().GetVipLv());
  mPlayerCurrency->ShowUsual();
  // A page's index is its level, so the rows must run from 0 without a gap: if row 4 were missing,
  // the pages would end at 3, whatever came after.
  int levels = 0;
  while (VipRewards::RowOf(std::uint32_t(levels))) ++levels;
  // The request is used up here. Later reloads through events pass -1 and so don't pull the player
  // away from the page being read.
  mPages->Show(levels, std::exchange(mOpenAt, -1));
}

void VipUILogic::ShowLevel(int page) {
  const auto level = std::uint32_t(page);
  const StdVip* row = VipRewards::RowOf(level);
  if (!row) return;
  std::uint32_t cents = 0;  // needed to reach this level
  // A row holds the step from its own level to the next, so level 3 costs the steps of rows 0, 1
  // and 2. Level 0 costs nothing and gets no label below.
  for (std::uint32_t below = 0; below < level; ++below)
    if (const StdVip* step = VipRewards::RowOf(below)) cents += VipRewards::Cents(*step, step->lvUpNeedExp);
  UpdateSprite("BigVip", UICommonUtil::GetNewVipSprite(level));
  UpdateLabel("TotalLabel", level ? Format(L("ID_VipTotal"), ChargeDatas::Ins().Amount(cents)) : "");
  UpdateLabel("Describe", L(row->describe1));
  ShowFree(level);
  ShowPackage(level);
  ShowShop(level);
  MarkPages(level);
}

// First the level's package is claimed. Then the player's current level gives a gift each day.
void VipUILogic::ShowFree(std::uint32_t level) {
  const VipDatas& vip = VipDatas::Ins();
  const StdVip& row = *VipRewards::RowOf(level);
  const Items once = vip.FreePackage(level);
  const Items each = VipRewards::EachDay(row);
  // The day's gift takes over only on the page of the player's own level, and only once that
  // level's package is claimed. At level 3, page 2 keeps showing its package as taken, while page
  // 3 changes to the daily gift after the claim.
  const bool taken = !vip.DidVipAwardNotGet(level), daily = IsOwn(level) && taken && !each.empty();
  // A level without a package shows its daily gift even if it isn't the player's own. The name
  // below must use the same condition, or it would describe the other gift.
  mLvAwardList.Show(daily || once.empty() ? each : once, &PublicItemUI::ShowReward);
  UpdateLabel("FreeName", L(daily || once.empty() ? "ID_VipFreeDesc" : "ID_VipOneOffDesc"));
  mGet->first = Format(L("ID_VipNeeds"), level);
  if (level > vip.GetVipLv())
    mGet->Show(Claim::NotYet);
  else if (daily)
    mGet->Show(vip.mDayAwardTaken ? Claim::Taken : Claim::Now);
  else
    mGet->Show(taken ? Claim::Taken : Claim::Now);
}

void VipUILogic::ShowPackage(std::uint32_t level) {
  const StdVip& row = *VipRewards::RowOf(level);
  const TVipInfo* info = VipDatas::Ins().GetTVipInfo(level);
  const Items goods = VipDatas::Ins().SoldPackage(level);
  const Items price = VipRewards::PackagePrice(row);
  UpdateActive("Buy", !goods.empty());
  mLvBuyList.Show(goods, &PublicItemUI::ShowReward);
  // The status is a set of flags, so the bit is tested, not the whole value. As long as the server
  // has told nothing about this level, the package counts as not yet bought.
  if (info && info->status & ePackage_Buy) return mBuy->ShowDone(L("ID_Shop_SellOut"));
  // A price may be empty, and then there is no `price[0]` to ask about. The question names just
  // the first entry of the price, while `items` carries all of them.
  mBuy->Show({.items = price,
              .question = price.empty() ? "" : UICommonUtil::BuyQuestion(price[0], UICommonUtil::GetItemNames(goods)),
              .blocked = level > VipDatas::Ins().GetVipLv() ? Format(L("ID_VipNeeds"), level) : ""});
}

void VipUILogic::ShowShop(std::uint32_t level) {
  // False when the same level is drawn again, after a purchase or a choice, so the selection
  // survives those.
  const bool turned = std::exchange(mShopLevel, level) != level;  // other goods: the first one is selected
  if (turned) mChosen = 0;
  // VipDatas has the shop of the player's own level alone, with its purchase counts. Pages of
  // other levels show the goods of their row as a preview, and the button gets a `blocked` text.
  std::vector<TVipItem> goods = IsOwn(level) ? VipDatas::Ins().vipItem : VipRewards::Shop(*VipRewards::RowOf(level));
  UpdateActive("Shop", !goods.empty());
  UpdateLabel("ShopName", L(IsOwn(level) ? "ID_VipShop" : "ID_VipCantBuyTip"));
  // A reload can bring goods without the chosen slot. Then the first one is selected, or 0 if
  // there are none, so mChosen names an item in the list whenever there is one.
  if (std::ranges::find(goods, mChosen, &TVipItem::ID) == goods.end()) mChosen = goods.empty() ? 0 : goods[0].ID;
  const auto chosen = std::ranges::find(goods, mChosen, &TVipItem::ID);
  if (chosen != goods.end()) {
    const Items price{{MoneyItem(chosen->CurrencyType), chosen->CurrencyCount}};
    if (chosen->BuyCount >= chosen->BuyCountMax)
      mDayBuy->ShowDone(L("ID_Shop_SellOut"));
    else
      mDayBuy->Show({.items = price,
                     .question = UICommonUtil::BuyQuestion(
                         price[0], UICommonUtil::GetItemName(chosen->ItemID, chosen->ItemCount)),
                     .blocked = IsOwn(level) ? "" : L("ID_VipCantBuyTip"),
                     .goods = chosen->ItemID});
  }
  // The list is moved away here, so neither `goods` nor the iterator `chosen` may be used after
  // this line.
  mShop.Show(std::move(goods),
             [this, turned](VipShopItem& cell, const TVipItem& item) { cell.Show(item, item.ID == mChosen, turned); });
}

void VipUILogic::Choose(std::uint32_t slot) {
  mChosen = slot;
  // Draws the whole shop once more, since the old mark, the new mark and the price button all
  // depend on mChosen.
  ShowShop(std::uint32_t(mPages->Page()));
}

void VipUILogic::MarkPages(std::uint32_t level) {
  // Tells on which side of the visible page something waits; that page itself doesn't count. On
  // page 3, with levels 1 and 3 waiting, only the left mark lights up.
  bool before = false, behind = false;
  for (std::uint32_t other = 0; VipRewards::RowOf(other); ++other)
    if (VipDatas::Ins().Waits(other)) (other < level ? before : behind) |= other != level;
  UpdateActive("LeftRed", before);
  UpdateActive("RightRed", behind);
}

// ---- buttons

void VipUILogic::OnClickRecharge() {
  // If this screen was opened from the recharge screen, closing it uncovers that one, where a push
  // would stack a second. It may have been closed in the meantime, so it must still exist.
  if (mFromRecharge && UISubsystem::IsExistUI(UISubsystem::GetUI<RechargeUILogic>())) return UISubsystem::CloseUI(this);
  UISubsystem::PushUIPlugin<RechargeUILogic>();
}

void VipUILogic::OnClickGetButton() {
  const auto level = std::uint32_t(mPages->Page());
  // The same order as in ShowFree: the package comes first, and only when it is gone does the
  // button stand for the daily gift. That request names no level.
  if (VipDatas::Ins().DidVipAwardNotGet(level)) {
    mGet->Send(TCM_GET_PACKAGE{.level = level});
  } else {
    mGet->Send(PROTO_CMD_TYPE::CMD_TYPE_VIP, CM_GET_DAY_AWARD);
  }
}

void VipUILogic::OnClickBuyButton() { mBuy->Send(TCM_BUY_PACKAGE{.level = std::uint32_t(mPages->Page())}); }

// Carries only the slot and no level, which is why ShowShop has to set `blocked` on the pages of
// other levels.
void VipUILogic::OnClickDallyBuy() { mDayBuy->Send(TCM_BUY_ITEM{.ID = mChosen}); }
