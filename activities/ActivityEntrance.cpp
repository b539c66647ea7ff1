#include "activities/ActivityDatas.h"
#include "activities/ActivityDateManager.h"
#include "activities/pageant/PageantManager.h"
#include "lobby/main/MainEntrances.h"
#include "platform/SDKChannelManager.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"

class ActivityMainUILogic;
class MedalExchangeUILogic;
class MonoplyMainUILogic;
class PageantMainUI;
class RechargeUILogic;
class VivoRewardUILogic;

namespace {

// The activity centre's event of the week; null: there is none.
const ActivityDatas::Activity* EventOfTheWeek() {
  for (const auto* one : ActivityDatas::Ins().GetTimeLimitActivityList())
    if (ActivityDatas::ActivityIsOpen(*one)) return one;
  return nullptr;
}

void OpenEventOfTheWeek() {
  if (const auto* event = EventOfTheWeek()) ActivityDateManager::Ins().PickOnActivityID = event->activity_id;
  UISubsystem::PushUIPlugin<ActivityMainUILogic>();
}

void NameEventOfTheWeek(const Ref<engine::Node>& page) {
  const auto* event = EventOfTheWeek();
  if (event && engine::FindBelow(*page, "ItemTitleText"))
    UISetters::UpdateLabel(page, "ItemTitleText", L(event->activity_name));
}

}  // namespace

void ActivityEntrance(MainEntrances& main) {
  constexpr int kVivo = 2;  // a channel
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
  main.Add({.name = "FirstPayResetButton",
            .place = MainPlace::Events,
            .order = 130,
            .text = "ID_FirstPayReset",
            .open = Opens<RechargeUILogic>(),
            .shown = ActivityDatas::Runs<1900>,
            .page = 30,
            .ends = ActivityDatas::Ends<1900>});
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
  main.Add({.name = "MedalExchangeButton",
            .place = MainPlace::Events,
            .order = 90,
            .text = "ID_MedalExchange_Title",
            .function = FunctionType::MedalExchange,
            .open = Opens<MedalExchangeUILogic>(),
            .shown = ActivityDatas::Runs<2205>,
            .page = 14,
            .ends = ActivityDatas::Ends<2205>});
  main.Add({.name = "PageantButton",
            .place = MainPlace::Events,
            .order = 100,
            .text = "ID_peakedness_StdPageant",
            .function = FunctionType::Pageant,
            .open = Opens<PageantMainUI>(),
            .shown = [] { return PageantManager::Ins().IsShowPageant(); },
            .red = [] { return int(PageantManager::Ins().IsShowRedPoint()); },
            .page = 15,
            .ends = ActivityDatas::Ends<2202>});
  main.Add({.name = "MonopolyGameButton",
            .place = MainPlace::Events,
            .order = 110,
            .text = "ID_RichMan",
            .function = FunctionType::NormalBattle,
            .open = Opens<MonoplyMainUILogic>(),
            .shown = ActivityDatas::Runs<2203>,
            .page = 26,
            .ends = ActivityDatas::Ends<2203>});
  main.Add({.name = "VivoRewardButton",
            .place = MainPlace::Events,
            .order = 300,
            .text = "ID_VIPRewardvivo",
            .open = Opens<VivoRewardUILogic>(),
            .shown = [] { return SDKChannelManager::GetSDKChannelID() == kVivo; }});
}
