/*
 * Puts the camp war's button among the events of the main screen, and decides when it shows, what
 * it says, when it has a red mark and whether a tap gets the player in. These answers come from
 * the current phase and the player's camp at each call, so the button follows the clock without
 * being told. During Phase::None it is hidden.
 */
#include "base/Format.h"
#include "lobby/main/MainEntrances.h"
#include "rules/social/CampRules.h"
#include "state/garage/items/ItemManager.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

class WarCampEnterUILogin;

namespace {

using Phase = CampDatas::Phase;

void OpenCampWar() {
  const Phase phase = CampDatas::PhaseNow();
  // Whoever has a camp gets in during any phase, also to see the result. Without one there is
  // nothing to join before the start or after the end, so each of these gives its own toast
  // instead.
  if (CampDatas::Ins().mSelfCampID == 0 && phase == Phase::Over) return UIHelper::ShowToast({L("ID_Camp_EndErrorTip")});
  if (CampDatas::Ins().mSelfCampID == 0 && phase == Phase::Announced)
    return UIHelper::ShowToast({L("ID_CampNoOpenTip")});
  UISubsystem::PushUIPlugin<WarCampEnterUILogin>();
}

// The player can join a camp, or donate pennants to theirs.
bool HasSomethingToDo() {
  // A member needs both a pennant and a time when donations count. For the others the mark means
  // that a camp can be joined, which is so only while the war runs.
  const CampDatas& camps = CampDatas::Ins();
  return camps.mSelfCampID ? camps.CanRaise() && ItemManager::GetItemCount(Pennant::kItem) > 0
                           : CampDatas::PhaseNow() == Phase::Running;
}

// "Camp war in" before it, and later who has won.
void NamePhase(const Ref<engine::Node>& page) {
  const auto title = UIBinding::GetUIComponet<engine::Label>(page, "ItemTitleText");
  const Phase phase = CampDatas::PhaseNow();
  UISetters::UpdateLabel(title, phase == Phase::Over
                                    ? CampDatas::Ins().Standing("ID_Camp_Won", "ID_Camp_Draw")
                                    : L(phase == Phase::Announced ? "ID_Camp_BeforeStart" : "ID_Camp"));
}

}  // namespace

void CampEntrance(MainEntrances& main) {
  // The board in the hall opens the war by this name too, so its taps meet the same refusals in
  // OpenCampWar. A new name has to be changed in both places.
  main.Add({.name = "CampWarButton",
            .place = MainPlace::Events,
            .order = 20,
            .text = "ID_Camp",
            .function = FunctionType::Camp1,
            .open = OpensBy<WarCampEnterUILogin>(OpenCampWar),
            .shown = [] { return CampDatas::PhaseNow() != Phase::None; },
            .red = HasSomethingToDo,
            .tick = NamePhase,
            .page = 32,
            .ends = CampDatas::EndOfPhase});
}
