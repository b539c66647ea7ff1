#include "activities/ActivityDatas.h"
#include "economy/giftbags/GiftPackManager.h"
#include "economy/recharge/ChargeDatas.h"
#include "lobby/main/MainEntrances.h"
#include "lobby/unlock/FunctionUnlockManager.h"

#include <algorithm>

class EquipLifeCardUILogic;
class GiftPackUILogic;
class LifeCardLogic;
class MonthCardUILogic;
class TimedBagUILogic;
class TyroLevelBagNewUILogic;
class WelfareMonthCard;
class WelfareUILogic;
namespace NewStoreNamespace {
class NewStoreLeftTabsUILogic;
}

namespace {

template <FunctionType card> bool IsOffered() {
  return ChargeDatas::Ins().IsNewCard(card) && FunctionUnlockManager::QueryFunctionUnlockState(int(card)) &&
         ChargeDatas::OffersWelcome();
}

}  // namespace

void GiftEntrance(MainEntrances& main) {
  using enum FunctionType;
  static constexpr FunctionType kWelfare[] = {MonthCard,       LifeLongCard68, LifeLongCard98,
                                              LifeLongCard198, Subscription,   Fund};
  constexpr int kGiftOfChoice = 400000;  // a tab of the store
  main.Add({.name = "DailyBagButton",
            .place = MainPlace::Events,
            .order = 20,
            .text = "ID_DayGift",
            .function = FunctionType::GiftPack,
            .open = Opens<GiftPackUILogic>(),
            .red = [] { return GiftPackManager::Ins().HasNotGet(); },
            .reminds = true});
  main.Add({.name = "TimedBagButton",
            .place = MainPlace::Offers,
            .order = 40,
            .text = "ID_Limited_time_gift_button",
            .open = Opens<TimedBagUILogic>(),
            .page = 12});
  main.Add({.name = "NewHandBagButton",
            .place = MainPlace::Offers,
            .order = 50,
            .text = "ID_NewHandGiftTitle",
            .open = Opens<TyroLevelBagNewUILogic>()});
  main.Add({.name = "WelfareButton",
            .place = MainPlace::Offers,
            .order = 8,
            .text = "ID_Military_rank_Post_title",
            .function = FunctionType::Welfare,
            .locks = {Fund, LifeLongCard68, LifeLongCard98, LifeLongCard198, Subscription},
            .open = Opens<WelfareUILogic>(),
            .shown =
                [] {
                  return std::ranges::any_of(kWelfare, [](FunctionType one) {
                    return FunctionUnlockManager::QueryFunctionUnlockState(int(one));
                  });
                },
            .page = 20});
  main.Add({.name = "YuekaButton",
            .place = MainPlace::Events,
            .order = 140,
            .text = "ID_MonthCard",
            .function = FunctionType::MonthCard,
            .open = Opens<MonthCardUILogic>(),
            .sound = 9,
            .shown = [] { return !MainEntrances::IsWritten(Opens<WelfareUILogic>()); }});  // which leads there, too
  main.Add({.name = "GiftOfChoiceButton",
            .place = MainPlace::Events,
            .order = 150,
            .text = "ID_GiftOfChoiceTitle",
            .function = FunctionType::GiftOfChoice,
            .open = Opens<NewStoreNamespace::NewStoreLeftTabsUILogic>(kGiftOfChoice),
            .shown = ActivityDatas::Runs<2701>,
            .page = 18,
            .ends = ActivityDatas::Ends<2701>});
  constexpr int kPopUp = 1;
  main.Greet({.order = 61, .due = IsOffered<MonthCard>, .open = Opens<WelfareMonthCard>(kPopUp), .offer = true});
  main.Greet({.order = 62, .due = IsOffered<LifeLongCard68>, .open = Opens<LifeCardLogic>(kPopUp), .offer = true});
  main.Greet(
      {.order = 63, .due = IsOffered<LifeLongCard98>, .open = Opens<EquipLifeCardUILogic>(kPopUp), .offer = true});
}
