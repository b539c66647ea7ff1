/*
 * Gives the table of quick jumps into shops, draws and the first recharge offer. A row joins a
 * jump's id with a function that opens the target, a test whether it is available, or both. Shop
 * pages are template arguments, so each page gets plain functions of its own whose addresses fit
 * into a constexpr table.
 */
#include "base/Format.h"
#include "economy/shop/ShopTab.h"
#include "state/economy/draws/boxes/LotteryServerData.h"
#include "state/economy/draws/capsules/CapsuleToyUIManager.h"
#include "state/economy/draws/medals/MedalLotteryManager.h"
#include "state/economy/draws/treasure/TreasureDataNewManager.h"
#include "state/economy/recharge/FirstRechargeDataManager.h"
#include "state/economy/shop/ShopLocks.h"
#include "tables/enums.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/QuickJump.h"

// Named just as template arguments here, so declarations are enough.
class ShopMainUILogic;
class SingleFirstRechargeUILogic;

namespace {

// A shop with a condition tells what it is.
template <int page> void OpenShop(const Param&) {
  // A sentence that isn't empty is shown as a toast and the shop stays closed. Otherwise the
  // screen gets its tab and page in one string, with a bar between them.
  if (const std::string locked = ShopLocks::Sentence(ShopLocks::Of(page)); !locked.empty())
    return UIHelper::ShowToast({locked});
  UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, Format("{0}|{1}", int(EShopShowType::ShopUI), page));
}

// Jumps don't lead to shops that aren't open yet.
template <int page> bool HasShop() { return IsShopOpen(page) || !ShopLocks::Of(page).empty(); }
// One page number feeds both functions, so test and target can't drift apart.
template <int page> constexpr QuickJump ToShop(std::int32_t id) { return {id, &OpenShop<page>, &HasShop<page>}; }

bool HasCapsules() { return CapsuleToyUIManager::Ins().IsShown(); }

void OpenFirstRecharge(const Param&) {
  constexpr FirstRechargeType kType = FirstRechargeType::E_FirstRecharge;
  // The reward can be had once; afterwards a toast replaces the screen.
  if (FirstRechargeDataManager::Ins().IsReceived(kType)) return UIHelper::ShowToast({L("ID_FirstRewardCant")});
  UISubsystem::PushUIPlugin<SingleFirstRechargeUILogic>(nullptr, FirstRechargeParam{0, kType});
}

}  // namespace

std::span<const QuickJump> EconomyJumps() {
  // Static, since the returned span points into it. Rows without `open` supply just the test.
  static constexpr QuickJump kJumps[] = {
      ToShop<1001>(QUI_Shop_Materials),
      ToShop<2002>(QUI_Shop_Militarysupplies),
      ToShop<1002>(QUI_ElementShop),
      ToShop<1003>(QUI_HighLadderShop),
      ToShop<3001>(QUI_RereshShop),
      ToShop<1020>(QUI_JunWuShop),
      ToShop<1021>(QUI_JunGongShop),
      {.id = QUI_SupplyShop, .isOpen = HasShopTabs<EShopShowType::SupplyShopUI>},
      {QUI_ShouChong, &OpenFirstRecharge},
      {.id = int(FunctionType::CapsuleToyPrint), .isOpen = &HasCapsules},
      {.id = QUI_Lottery, .isOpen = [] { return LotteryServerData::Ins().isOpen; }},
      {.id = QUI_Treasure, .isOpen = TreasureDataNewManager::IsShowTreasure},
      {.id = QUI_MedalLottery, .isOpen = [] { return !MedalLotteryManager::Ins().GetMedalLotteryList().empty(); }},
  };
  return kJumps;
}
