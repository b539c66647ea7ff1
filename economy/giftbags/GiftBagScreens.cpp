/*
 * Gathers the rows of the card, bag, subscription and welfare screens in one table. The table is
 * static, so the returned span stays valid after the call.
 */
#include "economy/giftbags/LifeCardLogic.h"
#include "economy/giftbags/MonthCardUILogic.h"
#include "economy/giftbags/SubscriptionUILogic.h"
#include "economy/giftbags/TimedBagUILogic.h"
#include "economy/giftbags/WelfareUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> GiftBagScreens() {
  static constexpr ScreenRow kScreens[] = {
      Add<WelfareMonthCard>(),       Add<MonthCardUILogic>(),          Add<LifeCardLogic>(),
      Add<EquipLifeCardUILogic>(),   Add<Welfare198LifeCardUILogic>(), Add<TimedBagUILogic>(),
      Add<TyroLevelBagNewUILogic>(), Add<SubscriptionUILogic>(),       Add<WelfareUILogic>()};
  return kScreens;
}
