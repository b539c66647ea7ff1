/*
 * Adds the lobby's ways into the payment screens: buttons for VIP, the first payment and the
 * payment event, and a greeting that opens the first-payment screen by itself. The entries mostly
 * hold callbacks instead of values, so that visibility, red marks and end times follow the current
 * state. Waits and Claims are templates over the reward type, so that their instances can serve as
 * callbacks without a capture.
 */
#include "lobby/main/MainEntrances.h"
#include "resources/looks/Players.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/economy/recharge/FirstRechargeDataManager.h"
#include "state/economy/vip/VipDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "ui/setters.h"

// The screens are only named as template arguments here, so declarations do and their headers
// aren't needed.
class SimpleFirstRechargeUILogic;
class SingleFirstRechargeUILogic;
class VipUILogic;

namespace {

// Whether the player has rewards of this type left.
template <FirstRechargeType type> bool Waits() { return !FirstRechargeDataManager::Ins().IsReceived(type); }

template <FirstRechargeType type> int Claims() { return FirstRechargeDataManager::Ins().ClaimsCount(type); }

}  // namespace

void RechargeEntrance(MainEntrances& main) {
  using enum FirstRechargeType;
  main.Add({.name = "Vip",
            .place = MainPlace::Own,
            .function = FunctionType::VIP,
            .open = Opens<VipUILogic>(),
            .sound = "打开个人信息",
            .red = [] { return VipDatas::Ins().HaveVipAwardCanGet(); },
            .tick =
                [](const Ref<engine::Node>& button) {
                  // The sprite depends on the VIP level, so it is set on the tick and not just
                  // once.
                  UISetters::UpdateNormalSprite(button->Get<engine::Button>(),
                                                UICommonUtil::GetNewVipSprite(VipDatas::Ins().GetVipLv()));
                }});
  // The 0 in the parameter stands for an opening by hand; the greeting below passes 1 instead,
  // which the screen hands on to its NotToday widget.
  main.Add({.name = "ShouChongButton",
            .place = MainPlace::Offers,
            .order = 10,
            .text = "ID_FirstTimeCard",
            .function = FunctionType::FirstRecharge,
            .open = Opens<SimpleFirstRechargeUILogic>(FirstRechargeParam{0, E_FirstRecharge}),
            .sound = "打开商城",
            .shown = Waits<E_FirstRecharge>,
            .red = Claims<E_FirstRecharge>,
            .page = 29});
  main.Add({.name = "ActivityRechargeButton",
            .place = MainPlace::Events,
            .order = 120,
            .text = "ID_ActivityRecharge",
            .function = FunctionType::ActivityRecharge,
            .open = Opens<SingleFirstRechargeUILogic>(FirstRechargeParam{0, E_Activity}),
            .shown = [] { return FirstRechargeDataManager::Ins().IsOpen(E_Activity) && Waits<E_Activity>(); },
            .red = Claims<E_Activity>,
            .page = 19,
            .ends =
                [] {
                  // The first offer decides. With endtime 500 and showend 800, the result is 500
                  // while it can be bought and 800 from then on; without offers it is 0.
                  const auto offers = FirstRechargeDataManager::Ins().GetFirstRecharges(E_Activity);
                  if (offers.empty()) return std::int64_t(0);
                  const FirstRechargeDataManager::Offer& best = *offers.front();
                  return std::int64_t(FirstRechargeDataManager::IsBuyOpen(best) ? best.endtime : best.showend);
                }});
  constexpr int kPopUp = 1;
  main.Greet({.order = 60,
              .due =
                  [] {
                    // This entry names no function as the buttons do, so it asks for the unlock
                    // itself.
                    return Waits<E_FirstRecharge>() && ChargeDatas::Ins().MayOffer(FunctionType::FirstRecharge) &&
                           FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::FirstRecharge));
                  },
              .open = Opens<SimpleFirstRechargeUILogic>(FirstRechargeParam{kPopUp, E_FirstRecharge}),
              .offer = true});
}
