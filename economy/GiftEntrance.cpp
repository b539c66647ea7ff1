/*
 * Registers the gift and welfare entrances of the main screen: buttons, and greetings that open a
 * screen without a tap. Nothing is opened here; `MainEntrances` receives small functions that look
 * up the current state when called, so offers can come and go without registering again. Timed
 * bags draw on `TimedBagDatas` for visibility, remaining time and news. Cards pass through
 * `OfferCard`, which registers two greetings with different conditions.
 */
#include "base/Clock.h"
#include "core/util/TimeText.h"
#include "economy/giftbags/CardPanel.h"
#include "economy/giftbags/Welfare.h"
#include "engine/ui/label.h"
#include "lobby/main/MainEntrances.h"
#include "resources/looks/Ink.h"
#include "state/activities/ActivityDatas.h"
#include "state/economy/funds/GrowFundDataManager.h"
#include "state/economy/giftbags/CardDatas.h"
#include "state/economy/giftbags/GiftOfChoiceDatas.h"
#include "state/economy/giftbags/GiftPackManager.h"
#include "state/economy/giftbags/TimedBagDatas.h"
#include "state/economy/giftbags/WelfarePops.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_shop.h"
#include "ui/binding.h"

#include <algorithm>

// The screens are named just as template arguments, so their headers aren't needed.
class EquipLifeCardUILogic;
class GiftPackUILogic;
class LifeCardLogic;
class TimedBagUILogic;
class TyroLevelBagNewUILogic;
class WelfareMonthCard;
class WelfareUILogic;
namespace NewStoreNamespace {
class NewStoreLeftTabsUILogic;
}

namespace {

// A card without an entry in `CardDatas` isn't offered; the test for null has to stay in front of
// the others. One already bought or replaced is left out too.
bool IsOffered(const char* card) {
  const auto* known = CardDatas::Ins().GetCardByName(card);
  const FunctionType function = CardRow::Of(card).function;
  return known && !known->isbuy && !CardDatas::IsReplaced(*known) && ChargeDatas::Ins().MayOffer(function) &&
         FunctionUnlockManager::QueryFunctionUnlockState(int(function));
}
// Whoever doesn't want such offers today, or has just seen this one after the login, gets it another day.
bool OpensByItself(std::string_view card) {
  const FunctionType function = CardRow::Of(card).function;
  // The order matters: `TakeTurn` is reached just when offers are welcome and this card wasn't the
  // login offer.
  return ChargeDatas::OffersWelcome() && !ChargeDatas::Ins().IsLoginOffer(function) && WelfarePops::TakeTurn(card) &&
         FunctionUnlockManager::QueryFunctionUnlockState(int(function));
}

// A card is offered after the login, and once more when the player returns from a screen where it would have helped.
template <class CardScreen> void OfferCard(MainEntrances& main, int order, const char* card) {
  // The later greeting is 5 places behind the first. Cards at 61, 62 and 63 return at 66, 67 and
  // 68, still ahead of the bags at 70 and 71.
  constexpr int kPopUp = 1, kLater = 5;
  const Opening open = Opens<CardScreen>(kPopUp);
  main.Greet({.order = order, .due = [card] { return IsOffered(card); }, .open = open, .offer = true});
  main.Greet({.order = order + kLater,
              .due = [card] { return OpensByItself(card); },
              .open = open,
              .offer = true,
              .later = true});
}

// The gift bags in the hall and those for newcomers have a button each, with the time that is left of the first one
// (data/ui/economy/TimedBagButton.ui).
template <BagPlace place> bool HasBags() { return TimedBagDatas::Ins().EndsFirst(place) != nullptr; }
// Works on the bag that ends first at this place, the same one that `HasBags` looks for. Without a
// bag the label stays as it is.
template <BagPlace place> void ShowTimeLeft(const Ref<engine::Node>& button) {
  const TimedBag* bag = TimedBagDatas::Ins().EndsFirst(place);
  if (!bag) return;
  // No end time: the text is cleared, so that the time of an earlier bag doesn't stay.
  if (!bag->until) return UISetters::UpdateLabel(button, "TimeLeft", "");
  const std::int64_t left = bag->until - GlobalDatas::Datas().CurServerTime();
  // Below one day it shows a clock; from exactly one day on, the other format.
  UISetters::UpdateLabel(button, "TimeLeft",
                         left < Clock::kDay ? GameUtil::FormatTimerToStringClockFixed(left)  // "1:02:05"
                                            : GameUtil::FormatTimerToStringEx1(left, false));
  // The limit itself is included: with `redtime` 3600 the colour changes at 3600 seconds left, not
  // at 3601.
  if (const auto label = UIBinding::GetUIComponet<engine::Label>(button, "TimeLeft"))
    label->color = UICommonUtil::Ink(left <= bag->row->redtime ? "bad" : "text");
}

// Once the player has bought all gifts of choice, another offer takes their page in the carousel.
bool SellsChoices() {
  // One gift that can still be bought is enough; an empty list gives false.
  const GiftOfChoiceDatas& gifts = GiftOfChoiceDatas::Ins();
  return std::ranges::any_of(gifts.GiftOfChoiceInfo(),
                             [&](const StdSelectGift* gift) { return gifts.IsCanBuy(*gift); });
}

}  // namespace

void GiftEntrance(MainEntrances& main) {
  using enum FunctionType;
  // Static, so that the lambda for `.shown` can use it without a capture, also after this function
  // has returned.
  static constexpr FunctionType kWelfare[] = {MonthCard,       LifeLongCard68, LifeLongCard98,
                                              LifeLongCard198, Subscription,   Fund};
  // Passed to the store screen as its opening parameter.
  constexpr int kGiftOfChoice = 400000;  // a tab of the store
  main.Add({.name = "DailyBagButton",
            .place = MainPlace::Events,
            .order = 20,
            .text = "ID_DayGift",
            .function = FunctionType::GiftPack,
            .open = Opens<GiftPackUILogic>(),
            .red = [] { return GiftPackManager::Ins().HasNotGet(); },
            .reminds = true});
  // Test and clock take the same `BagPlace`; keep them equal, or the button would show the time of
  // bags from another place.
  main.Add({.name = "TimedBagButton",
            .place = MainPlace::Events,
            .order = 10,
            .text = "ID_Limited_time_gift_button",
            .open = Opens<TimedBagUILogic>(),
            .shown = HasBags<BagPlace::Hall>,
            .tick = ShowTimeLeft<BagPlace::Hall>,
            .page = 12});
  main.Add({.name = "NewHandBagButton",
            .place = MainPlace::Events,
            .order = 11,
            .text = "ID_NewHandGiftTitle",
            .open = Opens<TyroLevelBagNewUILogic>(),
            .shown = HasBags<BagPlace::Newcomers>,
            .tick = ShowTimeLeft<BagPlace::Newcomers>});
  main.Add({.name = "WelfareButton",
            .place = MainPlace::Offers,
            .order = 8,
            .text = "ID_Military_rank_Post_title",
            .function = FunctionType::Welfare,
            .locks = {Fund, LifeLongCard68, LifeLongCard98, LifeLongCard198, Subscription},
            .open = Opens<WelfareUILogic>(),
            .shown =
                [] {
                  // One unlocked function is enough to show the button. The fund counts just when
                  // there are growth funds: if nothing else is unlocked and that list is empty,
                  // the button stays hidden.
                  return std::ranges::any_of(kWelfare, [](FunctionType one) {
                    return FunctionUnlockManager::QueryFunctionUnlockState(int(one)) &&
                           (one != Fund || !GrowFundDataManager::Ins().GetStdGrowthFunds().empty());
                  });
                },
            .red = Welfare::AllWait,
            .reminds = true,
            .page = 20});
  // Availability and end are asked separately: the gifts decide whether the button shows, the
  // activity behind them when it ends.
  main.Add({.name = "GiftOfChoiceButton",
            .place = MainPlace::Events,
            .order = 150,
            .text = "ID_GiftOfChoiceTitle",
            .function = FunctionType::GiftOfChoice,
            .open = Opens<NewStoreNamespace::NewStoreLeftTabsUILogic>(kGiftOfChoice),
            .shown = SellsChoices,
            .page = 18,
            .ends = [] { return ActivityDatas::Ins().EndOf(GiftOfChoiceDatas::Ins().Event()); }});
  // Each card has its own screen and order; the name links it to its row in `CardRow` and its
  // state in `CardDatas`.
  OfferCard<WelfareMonthCard>(main, 61, Cards::kMonth);
  OfferCard<LifeCardLogic>(main, 62, Cards::kVehicle);
  OfferCard<EquipLifeCardUILogic>(main, 63, Cards::kWeapons);
  // Bags greet just as `.later`, and when their place has news. Hall and newcomers are asked
  // separately, so news in one doesn't open the other's screen.
  main.Greet({.order = 70,
              .due = [] { return TimedBagDatas::Ins().HasNews(BagPlace::Hall); },
              .open = Opens<TimedBagUILogic>(),
              .later = true});
  main.Greet({.order = 71,
              .due = [] { return TimedBagDatas::Ins().HasNews(BagPlace::Newcomers); },
              .open = Opens<TyroLevelBagNewUILogic>(),
              .later = true});
}
