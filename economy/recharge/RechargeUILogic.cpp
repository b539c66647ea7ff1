#include "economy/recharge/RechargeUILogic.h"

#include "base/Format.h"
#include "economy/vip/VipUILogic.h"
#include "lobby/unlock/FunctionUnlockManager.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/looks/Currency.h"
#include "widgets/offers/PriceButton.h"

using namespace PROTO_ITEMPACK;

class RechargeUILogic::RechargeItem : public Cell<ChargeDatas::Item> {
public:
  using Cell<ChargeDatas::Item>::Cell;
  void LoadUI() override { need("rechargeBut", mPay); }

  void Show(const ChargeDatas::Item& item, bool blackGold) {
    const int currency = blackGold ? CurrencyType_BlackGold : CurrencyType_Gold;
    const std::uint32_t count = blackGold ? item.BlackGold : item.Diamond;
    const std::uint32_t first = blackGold ? item.FirstBlackGold : item.FirstDiamond;
    const std::uint32_t bonus = item.First ? first : blackGold ? item.RewardBlackGold : item.RewardDiamond;
    const std::uint32_t times = count ? (first + count) / count : 1;
    UpdateSprite("BigIcon", UICommonUtil::GetCurrencySpriteName(currency, true));
    UpdateLabel("GoldNum", Format("{0} {1}", count, UICommonUtil::GetCurrencyName(currency)));
    UpdateActive("FirstRecharge", item.First && times > 1);
    UpdateLabel("FirstDouble", Format("{0} x{1}", L("ID_FirstTimeCard"), times));
    UpdateActive("Addition", bonus > 0);
    UpdateLabel("Addition", Format("+{0}", bonus));
    mPay->Show({.charge = item});
  }

private:
  std::shared_ptr<PriceButton> mPay;
};

void RechargeUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RechargeGrid", mItems);
  need("RechargeTab").click(this, &RechargeUILogic::OnClickRechargeTab);
  need("RechargeBlackGoldTab").click(this, &RechargeUILogic::OnClickRechargeBlackGoldTab);
  need("VipButton").click(this, &RechargeUILogic::OnClickVipButton);
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("Purse", mPurse);
  need("VipHead", mVip);
}

void RechargeUILogic::ShowUI(const Param& param) {
  const auto page = param.Int();
  mBlackGold = page && *page == 1;
  mFromVip = param.As<OpenedByVip>() != nullptr;
  Listen(ChargeEvents::Ins().onChargeListUpdate, &RechargeUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

void RechargeUILogic::ReloadDatas() {
  UpdateActive("VipHead", FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::VIP)));
  const bool both = !ChargeDatas::Ins().GetChargeBlackGoldItemList().empty();
  std::vector<std::int32_t> balances = {CurrencyType_Medals, CurrencyType_Silver, CurrencyType_Gold};
  if (both) balances.push_back(CurrencyType_BlackGold);
  mPlayerCurrency->ReloadDatas(balances);
  UpdateActive("RechargeTab", both);
  UpdateActive("RechargeBlackGoldTab", both);
  SwitchRechargeTab(mBlackGold);
}

void RechargeUILogic::SwitchRechargeTab(bool blackGold) {
  mBlackGold = blackGold;
  UpdateEnabled(Find<engine::Button>("RechargeTab"), blackGold);
  UpdateEnabled(Find<engine::Button>("RechargeBlackGoldTab"), !blackGold);
  const ChargeDatas& shop = ChargeDatas::Ins();
  mItems.Show(blackGold ? shop.GetChargeBlackGoldItemList() : shop.GetChargeItemList(),
              [blackGold](RechargeItem& cell, const ChargeDatas::Item& item) { cell.Show(item, blackGold); });
}

// Either screen leads to the other, and back.
void RechargeUILogic::OnClickVipButton() {
  if (mFromVip) return UISubsystem::PopUIPlugin();
  UISubsystem::PushUIPlugin<VipUILogic>(nullptr, OpenedByRecharge());
}
