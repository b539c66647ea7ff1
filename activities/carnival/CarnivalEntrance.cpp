#include "activities/ActivityDatas.h"
#include "activities/carnival/CarnivalDataManager.h"
#include "core/setting/GamePrefs.h"
#include "lobby/main/MainEntrances.h"

class CarnivalUILogic;
class HalfMonthUILogic;
class VeteransUILogic;

namespace {

template <CarnivalShowType type> Opening OpensCarnival() {
  return Opens<CarnivalUILogic>(CarnivalUIParam{CarnivalEnterType::E_Depot, type});
}
template <CarnivalShowType type> bool Runs() { return CarnivalDataManager::Ins().OpenCarnival(type); }

// Veterans are welcomed once on a device.
constexpr std::string_view kWelcomed = "PrefsType_VeteranPop";

void WelcomeVeteran() {
  GamePrefs::SetBoolValue(kWelcomed, true);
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
            .page = 10,
            .ends = ActivityDatas::Ends<2601>});
  main.Add({.name = "ActiveTrainButton",
            .place = MainPlace::Events,
            .order = 50,
            .text = "ID_ActiveTrain",
            .function = FunctionType::ActiveTrain,
            .open = OpensCarnival<E_Activity>(),
            .shown = Runs<E_Activity>,
            .page = 11,
            .ends = ActivityDatas::Ends<2206>});
  main.Add({.name = "VeteranButton",
            .place = MainPlace::Events,
            .order = 60,
            .text = "ID_Laobing",
            .open = OpensCarnival<E_Veteran>(),
            .shown = Runs<E_Veteran>,
            .page = 1,
            .ends = ActivityDatas::Ends<2602>});
  main.Add({.name = "HalfMonthButton",
            .place = MainPlace::Events,
            .order = 70,
            .text = "ID_HalfMonth_Title",
            .function = FunctionType::HalfMonth,
            .open = Opens<HalfMonthUILogic>(),
            .shown = ActivityDatas::Runs<2201>,
            .page = 17,
            .ends = ActivityDatas::Ends<2201>});
  main.Greet({.order = 10,
              .due = [] { return Runs<E_Veteran>() && !GamePrefs::GetBoolValue(kWelcomed); },
              .open = OpensBy<VeteransUILogic>(WelcomeVeteran)});
}
