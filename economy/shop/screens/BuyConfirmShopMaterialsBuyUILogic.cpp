#include "economy/shop/screens/BuyConfirmShopMaterialsBuyUILogic.h"

#include "base/Format.h"
#include "garage/items/ItemManager.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/looks/Ink.h"

std::shared_ptr<ItemData> BuyConfirmShopMaterialsBuyUILogic::DataOf(const Param& param) const {
  const auto buy = param.As<BuyConfirmParam>();
  return buy ? buy->BuyItemData : nullptr;  // as many as he may buy
}

void BuyConfirmShopMaterialsBuyUILogic::ShowUI(const Param& param) {
  if (const auto buy = param.As<BuyConfirmParam>()) mBuy = *buy;
  ItemDialogUILogic::ShowUI(param);
}

void BuyConfirmShopMaterialsBuyUILogic::ReloadDatas() {
  ItemDialogUILogic::ReloadDatas();
  if (!mData) return;
  UpdateLabel("OwnCount", Format(L("ID_Shop_Own"), ItemManager::HowMany(mData->ItemStdID())));
  UpdateActive("GotoPlace", false);
  UpdateSprite("BuyCurrency", mBuy.CurrencyIcon);
  UpdateNormalSprite(Find<engine::Button>("FunctionButton"), mBuy.IsCanBuy ? "button.main" : "button.quiet");
  UpdateColor(Find<engine::Label>("BuyCaption"), UICommonUtil::Ink(mBuy.IsCanBuy ? "onmain" : "text"));
  UpdateColor(Find<engine::Label>("BuyTotal"), UICommonUtil::Ink(mBuy.IsCanBuy ? "onmain" : "bad"));
  OnUpdateBuyCountCallback(Picked());
}

void BuyConfirmShopMaterialsBuyUILogic::OnUpdateBuyCountCallback(std::uint32_t count) {
  UpdateLabel("BuyTotal", std::to_string(std::int64_t(count) * mBuy.Price));
}

void BuyConfirmShopMaterialsBuyUILogic::OnClickFunctionButton() {
  if (!mBuy.IsCanBuy) return UIHelper::ShowToast({mBuy.CantBuyTip});
  const std::uint32_t count = Picked();
  SoundReplace::PlayUISound("关闭物品信息");
  if (const auto item = Leave()) mBuy.EnterCallBack(item->ItemStdID(), mBuy.BuyID, count);
}
