/*
 * Shows the player's fuel, a countdown to the next unit and the price of the next purchase.
 * `ReloadDatas` redraws from `MatchDatas` when a fuel message comes, and `OnUpdate` moves the
 * countdown in between. A click just sends the request; success is noticed when a later message
 * brings a higher purchase count.
 */
#include "economy/BuyEnergyUILogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "state/economy/giftbags/WelfarePops.h"
#include "state/match/MatchDatas.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"

using UICommonUtil::Inked;

namespace {
// Seconds until the next unit of fuel.
std::int64_t RecoversIn(const PROTO_FUEL::TSM_FUEL_INFO& fuel) {
  // Once the announced time has passed, the countdown goes on in whole intervals. With next 1000,
  // interval 300 and now 1700 it gives 300 - 700 % 300 = 200; at exactly 1000 it gives 300. The
  // test for 0 also guards the division.
  const std::int64_t now = GlobalDatas::Datas().CurServerTime(), next = fuel.RecoveryTime, interval = fuel.IntervalTime;
  if (next > now || interval == 0) return std::max<std::int64_t>(0, next - now);
  return interval - (now - next) % interval;
}
std::string Share(const char* name, std::uint32_t part, std::uint32_t all) {
  return Format("{0}    {1}", L(name), Inked(Format("{0} / {1}", part, all), "accent"));
}
}  // namespace

void BuyEnergyUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("BuyButton", mBuy);
  mBuy->OnPay = {this, &BuyEnergyUILogic::OnClickBuy};
}

void BuyEnergyUILogic::ShowUI(const Param& param) {
  Listen(MatchDatas::Ins().onFuelInfoUpdate, &BuyEnergyUILogic::OnFuelUpdate);
  WelfarePops::SaveState(WelfarePops::kOpenedFuel);
  Screen::ShowUI(param);
}

// The message also comes when fuel regenerates.
void BuyEnergyUILogic::OnFuelUpdate() {
  // Read before `ReloadDatas` overwrites it.
  const std::uint32_t before = mBought;
  ReloadDatas();
  if (mBought > before) UIHelper::PlayParitcle(Find<engine::Node>("BuyCompleteEffect"), true);
}

void BuyEnergyUILogic::ReloadDatas() {
  const auto& fuel = MatchDatas::Ins().fuelInfo;
  if (!fuel) return;
  // No countdown has this value, so the next `OnUpdate` writes the label again.
  mShownSecond = -1;
  mBought = fuel->BuyCount;
  // Rows are keyed by the number of the purchase: after two, row 3 has the price.
  const auto* next = GetMetaData<StdBuyEnergy>(fuel->BuyCount + 1);
  UpdateActive("CanBuy", next && fuel->BuyCount < fuel->BuyCountlMax);
  UpdateActive("TimeOver", !next || fuel->BuyCount >= fuel->BuyCountlMax);  // the tables may have fewer prices
  UpdateLabel("JungongzhangLast", Share("ID_LastEnergy", GlobalDatas::Datas().Medals, fuel->FuelMax));
  UpdateLabel("BuyTime", Share("ID_EnergyBuyCount", fuel->BuyCount, fuel->BuyCountlMax));
  if (!next) return;
  UpdateSprite("Fuel", UICommonUtil::GetCurrencySpriteName(PROTO_ITEMPACK::CurrencyType_Medals, true));
  UpdateLabel("JungongzhangNum", Format("+{0}", next->count));
  mBuy->Show({.items = {{MoneyItem(std::uint32_t(next->money_type)), next->price}},
              .caption = L("ID_BuyAndUse"),
              .brings = {{MoneyItem(PROTO_ITEMPACK::CurrencyType_Medals), next->count}}});
}

void BuyEnergyUILogic::OnUpdate(float) {
  const auto& fuel = MatchDatas::Ins().fuelInfo;
  if (!fuel) return;
  const bool full = MatchDatas::Ins().FuelIsFull();
  const std::int64_t left = full ? 0 : RecoversIn(*fuel);
  // Writes the text when the second changes, however often this runs. Full fuel counts as 0.
  if (std::exchange(mShownSecond, left) == left) return;
  // 3725 seconds become 01:02:05.
  UpdateLabel(
      "RecoveryTime",
      full ? L("ID_EnergyFull")
           : Format(L("ID_EnergyRecovery"),
                    Inked(Format("{0:00}:{1:00}:{2:00}", left / 3600 % 24, left / 60 % 60, left % 60), "accent")));
}

void BuyEnergyUILogic::OnClickBuy() { mBuy->wait.Send(PROTO_CMD_TYPE::CMD_TYPE_FUEL, PROTO_FUEL::CM_FUEL_BUY); }
