#include "activities/ActivityDatas.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/TodayKey.h"
#include "economy/draws/MedalLotteryManager.h"
#include "lobby/main/MainEntrances.h"

class MedalLotteryUILogic;
class TreasureUILogic;

namespace {

// The dot of the medal lottery comes back every day.
constexpr std::string_view kSeen = "PrefsType_MedalLotteryRedPoint";

void OpenMedalLottery() {
  UISubsystem::PushUIPlugin<MedalLotteryUILogic>();
  GamePrefs::SetIntValue(TodayKey(kSeen), 1);
}

}  // namespace

void TreasureEntrance(MainEntrances& main) {
  main.Add({.name = "TreasureButton",
            .place = MainPlace::Events,
            .order = 180,
            .text = "ID_OP_Treasure",
            .function = FunctionType::Treasure,
            .open = Opens<TreasureUILogic>(),
            .shown = ActivityDatas::Runs<2101>,
            .page = 16,
            .ends = ActivityDatas::Ends<2101>});
  main.Add({.name = "MedalLotteryBtn",
            .place = MainPlace::Events,
            .order = 190,
            .text = "ID_DayGiftMedal_Title",
            .function = FunctionType::MedalLottery,
            .open = OpensBy<MedalLotteryUILogic>(OpenMedalLottery),
            .shown = [] { return !MedalLotteryManager::Ins().GetMedalLotteryList().empty(); },
            .red = [] { return GamePrefs::GetIntValue(TodayKey(kSeen)) == 0; }});
}
