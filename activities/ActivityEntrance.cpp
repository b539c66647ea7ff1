/*
 * Puts the buttons for the activity centre, the first payment reset and several events on the main
 * screen. Each entry hands over small functions that ask the managers for visibility, waiting
 * items and end time when they are called, so no state is kept here. The visibility, title, end
 * and click of the week's event button all go through EventOfTheWeek and therefore agree on one
 * event. A click leaves that event's id in ActivityDateManager before the activity centre is
 * pushed.
 */
#include "lobby/main/MainEntrances.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/ActivityDateManager.h"
#include "state/activities/board_game/MonoplyGameManager.h"
#include "state/activities/medals/MedalExchangeDataManager.h"
#include "state/activities/pageant/PageantManager.h"
#include "state/activities/vehicle/ActivityVehicleManager.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "tables/constants.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/offers/Countdown.h"

#include <algorithm>

class ActivityMainUILogic;
class MedalExchangeUILogic;
class MonoplyMainUILogic;
class PageantMainUI;
class RechargeUILogic;

namespace {

// The activity centre's latest open event that has no page of its own; null if there is none.
const ActivityDatas::Activity* EventOfTheWeek() {
  // True only if a vehicle group carries this activity's id and the vehicle activity is open.
  // While that activity is closed, an event in such a group counts as having no page and can be
  // chosen below.
  const auto hasPage = [](const ActivityDatas::Activity& one) {
    const auto& vehicles = ActivityVehicleManager::Ins();
    return std::ranges::count(vehicles.groups, one.activity_id, &ActivityVehicleManager::Group::activity_id) > 0 &&
           vehicles.IsOpenActivity();
  };
  // The latest start wins: an exchange that remains from last week doesn't hide the new event.
  const ActivityDatas::Activity* latest = nullptr;
  // Events that end at kNever are passed over, as the button counts down to an end. With equal
  // starts the earlier one in the list stays: of the starts 100, 300 and 300, the second is taken.
  for (const auto* one : ActivityDatas::Ins().GetTimeLimitActivityList())
    if (ActivityDatas::ActivityIsOpen(*one) && one->end_time != Countdown::kNever && !hasPage(*one) &&
        (!latest || one->start_time > latest->start_time))
      latest = one;
  return latest;
}

// The id has to be stored before the push, so that it is there when the centre opens. If the event
// has gone since the button was drawn, the stored id stays as it was and the centre opens all the
// same.
void OpenEventOfTheWeek() {
  if (const auto* event = EventOfTheWeek()) ActivityDateManager::Ins().PickOnActivityID = event->activity_id;
  UISubsystem::PushUIPlugin<ActivityMainUILogic>();
}

// Runs as the button's tick, so the title follows when another event becomes the latest. Without
// an event or a label of that name, the page is left as it is.
void NameEventOfTheWeek(const Ref<engine::Node>& page) {
  const auto* event = EventOfTheWeek();
  if (event && engine::FindBelow(*page, "ItemTitleText"))
    UISetters::UpdateLabel(page, "ItemTitleText", L(event->activity_name));
}

}  // namespace

void ActivityEntrance(MainEntrances& main) {
  main.Add({.name = "ActiveButton",
            .place = MainPlace::Offers,
            .order = 5,
            .text = "ID_Active",
            .function = FunctionType::Activity,
            .open = Opens<ActivityMainUILogic>(),
            .red = [] { return ActivityDatas::Ins().CountWaiting(); },
            .reminds = true,
            .marksNew = true,
            .page = 24});
  // One value decides both visibility and countdown: an end of 0 means that no reset is running
  // and hides the button.
  main.Add({.name = "FirstPayResetButton",
            .place = MainPlace::Events,
            .order = 130,
            .text = "ID_FirstPayReset",
            .open = Opens<RechargeUILogic>(),
            .shown = [] { return ChargeDatas::Ins().FirstPaymentResetEnds() != 0; },
            .page = 30,
            .ends = [] { return ChargeDatas::Ins().FirstPaymentResetEnds(); }});
  // Opens the same screen as ActiveButton, but through OpenEventOfTheWeek, so that it starts at
  // this event. The event is looked up anew in each function because it can end or be replaced
  // between calls; with none left, the end is 0.
  main.Add({.name = "WeekEventButton",
            .place = MainPlace::Events,
            .order = 85,
            .text = "ID_Active",
            .function = FunctionType::Activity,
            .open = OpensBy<ActivityMainUILogic>(OpenEventOfTheWeek),
            .shown = [] { return EventOfTheWeek() != nullptr; },
            .tick = NameEventOfTheWeek,
            .page = 36,
            .ends = [] { return EventOfTheWeek() ? std::int64_t(EventOfTheWeek()->end_time) : 0; }});
  // Unlike the pageant and the board game, whose managers know their end, this one takes it from
  // the activity list, under the id that the constants table holds for the medal event.
  main.Add({.name = "MedalExchangeButton",
            .place = MainPlace::Events,
            .order = 90,
            .text = "ID_MedalExchange_Title",
            .function = FunctionType::MedalExchange,
            .open = Opens<MedalExchangeUILogic>(),
            .shown = &MedalExchangeDataManager::IsOpen,
            .red = [] { return int(MedalExchangeDataManager::Ins().ShowMainRed()); },
            .page = 14,
            .ends = [] { return ActivityDatas::Ins().EndOf(std::uint32_t(Constant(OtherRow::MedalEvent))); }});
  main.Add({.name = "PageantButton",
            .place = MainPlace::Events,
            .order = 100,
            .text = "ID_peakedness_StdPageant",
            .function = FunctionType::Pageant,
            .open = Opens<PageantMainUI>(),
            .shown = [] { return PageantManager::Ins().IsShowPageant(); },
            .red = [] { return int(PageantManager::Ins().IsShowRedPoint()); },
            .page = 15,
            .ends = [] { return PageantManager::Ins().Ends(); }});
  main.Add({.name = "MonopolyGameButton",
            .place = MainPlace::Events,
            .order = 110,
            .text = "ID_RichMan",
            .function = FunctionType::RichMan,
            .open = Opens<MonoplyMainUILogic>(),
            .shown = [] { return MonoplyGameManager::Ins().IsShowRichman(); },
            .red = [] { return int(MonoplyGameManager::Ins().RedActive()); },
            .page = 26,
            .ends = [] { return MonoplyGameManager::Ins().Ends(); }});
}
