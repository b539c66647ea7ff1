#include "base/Format.h"
#include "economy/FirstRechargeDataManager.h"
#include "economy/MedalLotteryManager.h"
#include "tables/enums.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"
#include "ui/jumps/QuickJump.h"
#include "ui/language/StringMessageLoc.h"

class ShopMainUILogic;
class SingleFirstRechargeUILogic;

namespace {

template <int page> void OpenShop(const Param&) {
  UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, Format("{0}|{1}", int(EShopShowType::ShopUI), page));
}

void OpenFirstRecharge(const Param&) {
  constexpr FirstRechargeType kType = FirstRechargeType::E_FirstRecharge;
  if (FirstRechargeDataManager::Ins().IsReceived(kType)) return UIHelper::ShowToast({L("ID_FirstRewardCant")});
  UISubsystem::PushUIPlugin<SingleFirstRechargeUILogic>(nullptr, FirstRechargeParam{0, kType});
}

}  // namespace

std::span<const QuickJump> EconomyJumps() {
  static constexpr QuickJump kJumps[] = {
      {QUI_Shop_Materials, &OpenShop<1001>},
      {QUI_Shop_Militarysupplies, &OpenShop<2002>},
      {QUI_ElementShop, &OpenShop<1002>},
      {QUI_HighLadderShop, &OpenShop<1003>},
      {QUI_RereshShop, &OpenShop<3001>},
      {QUI_JunWuShop, &OpenShop<1020>},
      {QUI_JunGongShop, &OpenShop<1021>},
      {QUI_ShouChong, &OpenFirstRecharge},
      {.id = QUI_MedalLottery, .isOpen = [] { return !MedalLotteryManager::Ins().GetMedalLotteryList().empty(); }},
  };
  return kJumps;
}
