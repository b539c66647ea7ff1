/*
 * Adds the button for the paint screen to the main menu, with its red dot and the check for
 * whether it should draw attention.
 */
#include "core/state/GlobalDatas.h"
#include "lobby/main/MainEntrances.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/lobby/SettingDatas.h"

class PaintMainNewUILogic;

namespace {

// True after IsMilitaryUp in any case; otherwise only until one of the two settings, used or seen,
// is set.
bool IsNew() {
  const SettingDatas& settings = SettingDatas::Ins();
  return GlobalDatas::Datas().IsMilitaryUp || !(settings.UsedCustomSetting(SettingDatas::Type_Coat_Use) ||
                                                settings.UsedCustomSetting(SettingDatas::Type_Coat_Seen));
}

}  // namespace

void PaintEntrance(MainEntrances& main) {
  main.Add({.name = "CoatingButton",
            .place = MainPlace::Menu,
            .order = 40,
            .text = "ID_Coating",
            .function = FunctionType::Paint,
            .open = Opens<PaintMainNewUILogic>(),
            .red = [] { return PaintDataManager::Ins().PaintIsExistRedPoint(); },
            .marksNew = true,
            .beckons = IsNew});
}
