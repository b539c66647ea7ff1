/*
 * Adds the main screen's buttons for the lucky draw, the boxes and the capsules. Each entry hands
 * over functions instead of values, so visibility, red points and end times are read from the
 * managers whenever the main screen asks for them.
 */
#include "economy/draws/lucky/LuckyDrawDataManager.h"
#include "lobby/main/MainEntrances.h"
#include "state/activities/ActivityDatas.h"
#include "state/economy/draws/boxes/LotteryServerData.h"
#include "state/economy/draws/capsules/CapsuleToyUIManager.h"
#include "tables/row_names.h"

class CapsuleToyUILogic;
class LotteryUILogic;
class LuckyDrawUILogic;

// The server may have closed it since the main screen has opened: the screen closes with that answer.
static void OpenBoxes() {
  // Asks first but doesn't wait: the screen opens at once with what is known.
  LotteryServerData::CheckServerLotteryState();
  UISubsystem::PushUIPlugin<LotteryUILogic>();
}

// Other servers number the event differently. Theirs is known when the screen has been open.
static std::int64_t EndOfBoxes() {
  // 0 means that the server's own end isn't known, and the event table has to do.
  const std::int64_t end = LotteryServerData::Ins().SaleEnds();
  return end ? end : ActivityDatas::Ends<EventId::SupplyBoxes>();
}

void LotteryEntrance(MainEntrances& main) {
  // The red point is a plain yes or no here, 1 or 0, not a number of things to claim.
  main.Add({.name = "LuckDrawButton",
            .place = MainPlace::Events,
            .order = 155,
            .text = "ID_LuckyDraw",
            .function = FunctionType::LuckLottery,
            .open = Opens<LuckyDrawUILogic>(),
            .shown = [] { return LuckyDrawDataManager::Ins().IsHaveLuckyInfo(); },
            .red = [] { return LuckyDrawDataManager::Ins().IsShowRedPoint() ? 1 : 0; },
            .page = 34,
            .ends = [] { return LuckyDrawDataManager::Ins().Ends(); }});
  // The state is requested in two places: through `ask`, because `shown` depends on the answer,
  // and again in OpenBoxes on a click.
  main.Add({.name = "ActiveHeartButton",
            .place = MainPlace::Events,
            .order = 160,
            .text = "ID_XinDong",
            .function = FunctionType::Lottery,
            .open = OpensBy<LotteryUILogic>(OpenBoxes),
            .shown = [] { return LotteryServerData::Ins().isOpen; },
            .red = [] { return int(LotteryServerData::Ins().IsShowUrgencyRedPoint); },
            .ask = LotteryServerData::CheckServerLotteryState,
            .page = 22,
            .ends = EndOfBoxes});
  // Needs no request of its own: visibility, red point and end all come from CapsuleToyUIManager.
  main.Add({.name = "GashaponButton",
            .place = MainPlace::Events,
            .order = 170,
            .text = "ID_CapsuleToy",
            .function = FunctionType::CapsuleToyPrint,
            .open = Opens<CapsuleToyUILogic>(),
            .shown = [] { return CapsuleToyUIManager::Ins().IsShown(); },
            .red = [] { return int(CapsuleToyUIManager::Ins().Waits()); },
            .page = 27,
            .ends = [] { return CapsuleToyUIManager::Ins().Ends(); }});
}
