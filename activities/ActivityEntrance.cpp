#include "activities/ActivityDatas.h"
#include "activities/pageant/PageantManager.h"
#include "lobby/main/MainEntrances.h"
#include "platform/SDKChannelManager.h"

class ActivityMainUILogic;
class MedalExchangeUILogic;
class MonoplyMainUILogic;
class PageantMainUI;
class VivoRewardUILogic;

void ActivityEntrance(MainEntrances& main) {
  constexpr int kVivo = 2;  // a channel
  main.Add({.name = "ActiveButton",
            .place = MainPlace::Offers,
            .order = 5,
            .text = "ID_Active",
            .function = FunctionType::Activity,
            .open = Opens<ActivityMainUILogic>(),
            .page = 24});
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
