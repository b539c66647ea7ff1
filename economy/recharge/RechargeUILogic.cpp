#include "economy/recharge/RechargeUILogic.h"

#include "base/Format.h"
#include "platform/Payment.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/looks/Currency.h"

using namespace PROTO_ITEMPACK;

class RechargeUILogic::RechargeItem : public Cell<ChargeDatas::Item> {
public:
  using Cell<ChargeDatas::Item>::Cell;
  void LoadUI() override { need("rechargeBut").click(this, &RechargeItem::OnClickRecharge); }

  void Show(const ChargeDatas::Item& item, bool blackGold) {
    mTData = item;
    const int currency = blackGold ? CurrencyType_BlackGold : CurrencyType_Gold;
    const std::uint32_t count = blackGold ? item.BlackGold : item.Diamond;
    const std::uint32_t first = blackGold ? item.FirstBlackGold : item.FirstDiamond;
    const std::uint32_t bonus = item.First ? first : blackGold ? item.RewardBlackGold : item.RewardDiamond;
    const std::uint32_t times = count ? (first + count) / count : 1;
    UpdateSprite("BigIcon", UICommonUtil::GetCurrencySpriteName(currency, true));
    UpdateLabel("GoldNum", Format("{0} {1}", count, UICommonUtil::GetCurrencyName(currency)));
    UpdateLabel("rechargeBut", ChargeDatas::GetChargePrice(item));
    UpdateActive("FirstRecharge", item.First && times > 1);
    UpdateLabel("FirstDouble", Format("{0} x{1}", L("ID_FirstTimeCard"), times));
    UpdateActive("Addition", bonus > 0);
    UpdateLabel("GiveMoneyNum", Format("+{0}", bonus));
    UpdateSprite("GiveMoneyType", UICommonUtil::GetCurrencySpriteName(currency, false));
  }

private:
  void OnClickRecharge() { SDKChannelManager::Pay(mTData); }
};

void RechargeUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RechargeGrid", mItems);
  need("RechargeTab").click(this, &RechargeUILogic::OnClickRechargeTab);
  need("RechargeBlackGoldTab").click(this, &RechargeUILogic::OnClickRechargeBlackGoldTab);
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  ChargeEvents::Ins().onChargeListUpdate += {this, &RechargeUILogic::ReloadDatas};
}

void RechargeUILogic::ShowUI(const Param& param) {
  if (const auto page = param.Int())
    mBlackGold = *page == 1;
  else
    mBlackGold = false;
  Screen::ShowUI(param);
}

void RechargeUILogic::ReloadDatas() {
  mPlayerCurrency->ReloadDatas({CurrencyType_Medals, CurrencyType_Silver, CurrencyType_Gold});
  UpdateActive("Tabs", !ChargeDatas::Ins().GetChargeBlackGoldItemList().empty());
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
