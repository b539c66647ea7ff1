#include "economy/draws/lucky/LuckyDrawDataManager.h"
#include "lobby/main/MainEntrances.h"
#include "state/activities/ActivityDatas.h"
#include "state/economy/draws/boxes/LotteryServerData.h"
#include "state/economy/draws/capsules/CapsuleToyUIManager.h"
#include "tables/row_names.h"

class CapsuleToyUILogic;
class LotteryUILogic;
class LuckyDrawUILogic;

void LotteryEntrance(MainEntrances& main) {
  main.Add({.name = "LuckDrawButton",
            .place = MainPlace::Events,
            .order = 155,
            .text = "ID_LuckyDraw",
            .function = FunctionType::LuckLottery,
            .open = Opens<LuckyDrawUILogic>(),
            .shown = [] { return LuckyDrawDataManager::Ins().IsHaveLuckyInfo(); },
            .red = [] { return LuckyDrawDataManager::Ins().IsShowRedPoint() ? 1 : 0; },
            .page = 34,
            .ends = ActivityDatas::Ends<EventId::LuckyDraw>});
  main.Add({.name = "ActiveHeartButton",
            .place = MainPlace::Events,
            .order = 160,
            .text = "ID_XinDong",
            .function = FunctionType::Lottery,
            .open = Opens<LotteryUILogic>(),
            .shown = ActivityDatas::Runs<EventId::SupplyBoxes>,
            .red = [] { return int(LotteryServerData::Ins().IsShowUrgencyRedPoint); },
            .page = 22,
            .ends = ActivityDatas::Ends<EventId::SupplyBoxes>});
  main.Add({.name = "GashaponButton",
            .place = MainPlace::Events,
            .order = 170,
            .text = "ID_CapsuleToy",
            .function = FunctionType::CapsuleToyPrint,
            .open = Opens<CapsuleToyUILogic>(),
            .shown = ActivityDatas::IsShown<EventId::Capsules>,
            .red = [] { return int(CapsuleToyUIManager::Ins().Waits()); },
            .page = 27,
            .ends = ActivityDatas::Ends<EventId::Capsules>});
}
