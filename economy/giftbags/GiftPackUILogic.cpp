/*
 * Shows the packs of one period, together with an offer for all of them, the period's bonus and a
 * daily free gift. mCurTabType selects the period: a tab changes it and calls ReloadDatas, which
 * draws tabs, packs, texts and claim buttons and leaves the joint offer to ShowOneKey. Claims are
 * only sent from here; the screen is drawn again when GiftPackManager or the VIP level reports a
 * change.
 */
#include "economy/giftbags/GiftPackUILogic.h"

#include "base/Format.h"
#include "economy/giftbags/GiftPackItem.h"
#include "economy/recharge/DailyRechargeUILogic.h"
#include "resources/GamePathHelper.h"
#include "rules/economy/GoodsPrice.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/economy/recharge/DailyRechargeGiftDataManager.h"
#include "state/economy/vip/VipDatas.h"
#include "tables/rows_shop.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

using namespace PROTO_GIFT_PACK;

namespace {

// One period: the node of its tab, then the language IDs of its title, its rules and the text for
// buying all its packs.
struct Tab {
  GiftPackType type;
  const char *button, *title, *rules, *all;
};
// The rows must stay in the order of the enum's values, because the methods below use
// int(mCurTabType) as the index.
constexpr Tab kTabs[] = {
    {GiftPackType::GiftPack_Daily, "DailyButton", "ID_DailyGift_title_1", "ID_DailyGift_dailyDesc_1",
     "ID_DailyGiftDesc_2"},
    {GiftPackType::GiftPack_Weekly, "WeeklyButton", "ID_DailyGift_title_2", "ID_DailyGift_weeklyDesc_2",
     "ID_DailyGiftDesc_3"},
    {GiftPackType::GiftPack_Monthly, "MonthlyButton", "ID_DailyGift_title_3", "ID_DailyGift_monthlyDesc_3", ""},
};

// Any status other than these two is shown as not yet available.
Claim StateOf(emGiftPackType bonus) {
  const emGiftPackStatus status = GiftPackManager::Ins().BonusOf(bonus);
  return status == emNotGet ? Claim::Now : status == emAlreadyGet ? Claim::Taken : Claim::NotYet;
}

// What buyers of all packs together save, in per cent. Servers' tables name it in different ways.
int PercentSaved(const std::vector<GiftPackData>& packs, const ChargeDatas::Offer& all) {
  std::int64_t alone = 0;
  for (const GiftPackData& pack : packs) {
    const auto offer = ChargeDatas::Ins().GetCardChargeItem(pack.std->Product);
    // If one pack has no price, the sum would be too low to compare with, so no saving is stated
    // at all.
    if (!offer) return 0;
    alone += offer.item->Price;
  }
  // With packs for 600 and 400 and all together for 800, the share passed on is four fifths of
  // kWholeShare. A sum of 0 gives 0 and avoids the division.
  return alone ? PercentOff(all.item->Price * kWholeShare / alone) : 0;
}

}  // namespace

void GiftPackUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  // The handlers may keep a reference to their row, since kTabs lives as long as the program.
  for (const Tab& tab : kTabs)
    need(tab.button).click({*this, [this, &tab](const Ref<engine::Node>&) { OnClickTabButton(tab.type); }});
  need("DayGiftButton").click({*this, [](const Ref<engine::Node>&) {
                                 UISubsystem::PushUIPlugin<DailyRechargeUILogic>();
                               }});
  need("CheckDesc").click(this, &GiftPackUILogic::OnClickCheckDesc);
  need("GiftPackGrid", mGiftPackItemList);
  need("Wallet", mWallet);
  need("OneOffBuyButton", mOneKeyButton);
  need("FreeButton", mFreeButton);
  mFreeButton->first = L("ID_DailyGift_DailyGiftTip");
  mFreeButton->OnClaim = {this, &GiftPackUILogic::OnClickFreeButton};
  need("LuckyButton", mLuckyButton);
  mLuckyButton->first = L("ID_DailyGift_GiftTip");
  mLuckyButton->OnClaim = {this, &GiftPackUILogic::OnClickLuckyButton};
}

void GiftPackUILogic::ShowUI(const Param& param) {
  // A return from a covering screen keeps the tab. A new opening must set one before anything is
  // drawn, since None has no row in kTabs.
  if (!IsCovered()) mCurTabType = GiftPackType::GiftPack_Daily;
  Listen(GiftPackManager::Ins().ReLoadDataCallback, &GiftPackUILogic::ReloadDatas);
  Listen(VipEvents::Ins().onVipUpdate, &GiftPackUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

void GiftPackUILogic::OnClickTabButton(GiftPackType type) {
  mCurTabType = type;
  ReloadDatas();
  UpdateScrollViewReposition("GiftPackView");
  // The message about an empty period belongs to the tap; in ReloadDatas it would come up again
  // with each update.
  if (GiftPackManager::Ins().GetDataByType(type).empty())
    UIHelper::ShowToast({L(Format("ID_GiftPack_Not_{0}", int(type)))});
}

void GiftPackUILogic::ReloadDatas() {
  const GiftPackManager& manager = GiftPackManager::Ins();
  mPlayerCurrency->ShowUsual();
  for (const Tab& tab : kTabs) {
    // The current tab is disabled, while its red point is still updated like those of the others.
    UpdateEnabled(Find<engine::Button>(tab.button), tab.type != mCurTabType);
    UpdateActive(GetUIGameObject(Find<engine::Node>(tab.button), "RedPoint"), manager.HasNotGetByType(tab.type));
  }
  UpdateActive("DayGiftButton", DailyRechargeGiftDataManager::Ins().IsHaveDailyBagInfo());

  const Tab& tab = kTabs[int(mCurTabType)];
  const std::vector<GiftPackData> packs = manager.GetDataByType(mCurTabType);
  mGiftPackItemList.Show(packs, &GiftPackItem::ReloadData, kKeepPlace);
  UpdateLabel("TipsLabel", L(tab.rules));
  // The first pack speaks for the whole list. The label appears only on the daily tab and only
  // while days are left.
  const std::uint32_t days = packs.empty() ? 0 : packs[0].proto.left_get_days;
  UpdateActive("DaysLeft", days && mCurTabType == GiftPackType::GiftPack_Daily);
  UpdateLabel("DaysLeft", Format(L("ID_DailyGift_shengyutianshu"), days));
  // The pictures are numbered from 1, so the type with the value 0 uses tp_czth_bg1_t.
  UpdateTexture("Box", GamePathHelper::GetVehicleTexturePath(Format("tp_czth_bg{0}_t", int(mCurTabType) + 1)));

  // The cast requires both enums to give the periods the same numbers; OnClickLuckyButton depends
  // on this too. The free gift has a fixed type and is therefore the same on each tab.
  UpdateActive("Bonus", manager.HasBonus(emGiftPackType(mCurTabType)));
  mLuckyButton->Show(StateOf(emGiftPackType(mCurTabType)));
  UpdateActive("Free", manager.HasBonus(emGiftPack_Daily_Free));
  mFreeButton->Show(StateOf(emGiftPack_Daily_Free));
  ShowOneKey(packs);
}

// An offer to buy all packs of the period at a discount, if there is one.
void GiftPackUILogic::ShowOneKey(const std::vector<GiftPackData>& packs) {
  const GiftPackManager& manager = GiftPackManager::Ins();
  // The first pack names the product for the whole period. Without packs the offer stays empty,
  // and the part is hidden.
  const auto all = packs.empty() ? ChargeDatas::Offer() : ChargeDatas::Ins().GetCardChargeItem(packs[0].std->BuyEmAll);
  // Both are needed: a charge item for the product and the manager's consent for this period.
  const bool sold = all && manager.CanOneKeyBuy(mCurTabType);
  UpdateActive("OneKey", sold);
  if (!sold) return;
  UpdateLabel("OneKeyDesc", L(kTabs[int(mCurTabType)].all));
  const int off = PercentSaved(packs, all);
  UpdateLabel("Discount", off ? Format(L("ID_Discount"), off) : "");
  // The manager's level for the period applies to the joint purchase: if it is 5, a player at 4
  // sees the offer, but blocked with that level as the reason.
  const std::uint32_t vip = manager.GetMaxVipByType(mCurTabType);
  mOneKeyButton->Show({.tag = packs[0].std->BuyEmAll,
                       .activity = Format("GiftPackOneKey:{0}", int(mCurTabType)),
                       .blocked = VipDatas::Ins().GetVipLv() < vip ? Format(L("ID_VipNeeds"), vip) : std::string()});
}

void GiftPackUILogic::OnClickFreeButton() {
  mFreeButton->Send(TCM_GET_GIFT_EXTEND{.gift_type = emGiftPack_Daily_Free});
}
void GiftPackUILogic::OnClickLuckyButton() {
  // The same message as for the free gift; only the type tells the server which bonus is meant.
  mLuckyButton->Send(TCM_GET_GIFT_EXTEND{.gift_type = emGiftPackType(mCurTabType)});
}
void GiftPackUILogic::OnClickCheckDesc() {
  const Tab& tab = kTabs[int(mCurTabType)];
  UIHelper::ShowRuleDes({L(tab.title), L(tab.rules)});
}
