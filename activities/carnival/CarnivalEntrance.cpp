/*
 * Fills the lobby's rows for the three seven-day events and the half-month event, and adds a
 * greeting that opens the veterans' welcome. Each row is handed functions, not values, for whether
 * its event runs, what waits in it and when it ends, so the lobby gets the current state whenever
 * it asks. For the seven-day events these functions are templates instantiated per event type.
 * Announce is the tick of those three rows and drives a bubble on their page.
 */
#include "activities/carnival/EventTasksScreen.h"
#include "base/Clock.h"
#include "base/Format.h"
#include "core/setting/GameSetting.h"
#include "core/state/LoginDatas.h"
#include "lobby/main/MainEntrances.h"
#include "resources/looks/Items.h"
#include "state/activities/carnival/CarnivalDataManager.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/setters.h"

#include <cmath>

class CarnivalUILogic;
class HalfMonthUILogic;
class VeteransUILogic;

namespace {

// Unlike its neighbours, this one is called while the row is being built: the opening it returns
// already carries the event type as its parameter.
template <CarnivalShowType type> Opening OpensCarnival() {
  return Opens<CarnivalUILogic>(CarnivalUIParam{CarnivalEnterType::E_Depot, type});
}
template <CarnivalShowType type> bool Runs() { return CarnivalDataManager::Ins().OpenCarnival(type); }
template <CarnivalShowType type> int Waits() { return CarnivalDataManager::Ins().Of(type)->Waits(); }
template <CarnivalShowType type> std::int64_t Ends() { return CarnivalDataManager::Ins().Of(type)->end; }

// One start time for the Announce instances of all types, so the phase of a lone page's bubble
// doesn't depend on which event is asked.
struct BubbleTurns : LoginDatas<BubbleTurns> {
  double begin = Clock::Now();
};

// Announces the next special day on the event's page. In the carousel the bubble comes and goes with its page. If there
// is no other page, it is shown for a few seconds at a time.
template <CarnivalShowType type> void Announce(const Ref<engine::Node>& page) {
  const auto tip = UIBinding::GetUIGameObject(page, "BubbleTip");
  if (!tip) return;
  constexpr double kShown = 5, kHidden = 20;  // s
  // The table's row holds the time shown in type_float and the time hidden in type_int. The
  // constants serve only if that row is missing.
  const auto* times = GetMetaData<StdOther>(OtherRow::EventBubbleTimes);
  const double shown = times ? times->type_float : kShown, hidden = times ? times->type_int : kHidden;
  const EventPlan::Day* day = CarnivalDataManager::Ins().Of(type)->Announced();
  const bool alone = UIHelper::GetChildCount(page->Parent(), false) == 1;
  // With the fallback times a turn lasts 25 s. At 52 s after begin the remainder is 2, below 5,
  // and the bubble shows; at 65 s it is 15, and the bubble is hidden. If there are other pages, it
  // is enough that a day is announced.
  const bool now = day && (!alone || std::fmod(Clock::Now() - BubbleTurns::Ins().begin, shown + hidden) < shown);
  UISetters::UpdateActive(tip, now);
  // From here on day can't be null, because now includes that test.
  if (!now) return;
  UISetters::UpdateLabel(tip, "BubbleTipLabel", Format(L(day->bubble), UICommonUtil::GetItemName(day->prize)));
  const std::string picture = PictureOf(*day);
  UISetters::UpdateActive(UIBinding::GetUIGameObject(tip, "BubblePrize"), !picture.empty());
  if (!picture.empty()) NamedUI::SetPicture(UIBinding::GetUIComponet<engine::Picture>(tip, "BubblePrize"), picture);
}

// Returning players are welcomed once per device.
void WelcomeVeteran() {
  // Set before the screen is pushed: the greeting's due reads this flag and is false from then on,
  // whether or not the player follows the invitation.
  GameSetting::VeteranPop.Set(true);
  UISubsystem::PushUIPlugin<VeteransUILogic>();
}

}  // namespace

void CarnivalEntrance(MainEntrances& main) {
  using enum CarnivalShowType;
  main.Add({.name = "Active7DayButton",
            .place = MainPlace::Events,
            .order = 40,
            .text = "ID_7Day",
            .function = FunctionType::Day7Activity,
            .open = OpensCarnival<E_Trail>(),
            .shown = Runs<E_Trail>,
            .red = Waits<E_Trail>,
            .tick = Announce<E_Trail>,
            .page = 10,
            .ends = Ends<E_Trail>});
  main.Add({.name = "ActiveTrainButton",
            .place = MainPlace::Events,
            .order = 50,
            .text = "ID_ActiveTrain",
            .function = FunctionType::ActiveTrain,
            .open = OpensCarnival<E_Activity>(),
            .shown = Runs<E_Activity>,
            .red = Waits<E_Activity>,
            .tick = Announce<E_Activity>,
            .page = 11,
            .ends = Ends<E_Activity>});
  main.Add({.name = "VeteranButton",
            .place = MainPlace::Events,
            .order = 60,
            .text = "ID_Laobing",
            .open = OpensCarnival<E_Veteran>(),
            .shown = Runs<E_Veteran>,
            .red = Waits<E_Veteran>,
            .tick = Announce<E_Veteran>,
            .page = 1,
            .ends = Ends<E_Veteran>});
  // There is a single half-month event, so lambdas read its manager directly. It has no tick and
  // therefore no bubble.
  main.Add({.name = "HalfMonthButton",
            .place = MainPlace::Events,
            .order = 70,
            .text = "ID_HalfMonth_Title",
            .function = FunctionType::HalfMonth,
            .open = Opens<HalfMonthUILogic>(),
            .shown = [] { return HalfMonthDataManager::Ins().events.Runs(); },
            .red = [] { return int(HalfMonthDataManager::Ins().events.Waits()); },
            .page = 17,
            .ends = [] { return HalfMonthDataManager::Ins().events.end; }});
  main.Greet({.order = 10,
              .due = [] { return Runs<E_Veteran>() && !GameSetting::VeteranPop(); },
              .open = OpensBy<VeteransUILogic>(WelcomeVeteran)});
}
