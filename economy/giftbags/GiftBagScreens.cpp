#include "economy/giftbags/LifeCardLogic.h"
#include "economy/giftbags/MonthCardUILogic.h"
#include "economy/giftbags/TimedBagUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> GiftBagScreens() {
  static constexpr ScreenRow kScreens[] = {
      Add<WelfareMonthCard>(),      Add<MonthCardUILogic>(),          Add<LifeCardLogic>(),
      Add<EquipLifeCardUILogic>(),  Add<Welfare198LifeCardUILogic>(), Add<TimedBagUILogic>(),
      Add<TyroLevelBagNewUILogic>()};
  return kScreens;
}
