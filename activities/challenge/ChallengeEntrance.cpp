/*
 * Adds the peak event's button to the main screen and supplies the callbacks that open it, show or
 * hide it, count its red marks, refresh its page and tell when it ends. PhaseNow is the common
 * source for visibility, title and end time, and reads the manager and the server clock afresh at
 * each call. Opening depends on the begin time alone, so the button can be visible while a tap
 * still gives only a toast.
 */
#include "base/Format.h"
#include "core/Services.h"
#include "lobby/main/ActivityPageUILogic.h"
#include "lobby/main/MainEntrances.h"
#include "resources/GamePathHelper.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "tables/constants.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/Screen.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/setters.h"
#include "widgets/UIHelper.h"

#include <utility>

class ChallengeActivityUILogic;

namespace {

struct Phase {
  // A view of a string literal, so it stays valid after the local array in PhaseNow is gone.
  std::string_view title;
  std::int64_t end;  // Unix seconds
};

// The current phase: before the challenge, while it runs, or while its rewards can still be claimed.
std::optional<Phase> PhaseNow() {
  const ChallengeActivityManger& challenge = ChallengeActivityManger::Ins();
  if (!challenge.IsOpen()) return {};
  // The ends must stay in ascending order, since the loop takes the first one that has not passed.
  // With ends 100, 200 and 300, the time 150 gives the second phase, 200 still does because the
  // end itself counts, and 301 gives none.
  const Phase phases[] = {{"ID_ChallengeActivityStartTime", challenge.BeginTime},
                          {"ID_Challenge", challenge.RewardTime},
                          {"ID_ChallengeActivityEndTime", challenge.EndTIme}};
  for (const Phase& phase : phases)
    if (GlobalDatas::Datas().CurServerTime() <= phase.end) return phase;
  return {};
}

// The phase, the vehicle that can be won, and how many leases wait; in the first days that it can be driven for
// nothing. New leases shine as soon as the player sees the page.
void ShowPhase(const Ref<engine::Node>& page) {
  const auto phase = PhaseNow();
  const auto tip = UIBinding::GetUIGameObject(page, "BubbleTip");
  if (!phase || !tip) return;
  UISetters::UpdateLabel(page, "ItemTitleText", L(phase->title));
  ChallengeActivityManger& challenge = ChallengeActivityManger::Ins();
  const auto* prize = GetMetaData<StdVehicle>(challenge.PermanentStdVehicleID);
  // A prize without a table row hides the whole bubble; the code below relies on the row being
  // there.
  UISetters::UpdateActive(tip, prize != nullptr);
  if (!prize) return;
  NamedUI::SetPicture(UIBinding::GetUIComponet<engine::Picture>(tip, "BubblePrize"),
                      GamePathHelper::GetIconPath(prize->item_icon));
  // Outside the playing time the leases count as 0, which turns off both the waiting text and the
  // effect.
  const std::uint32_t leases = challenge.CanPlay() ? challenge.LeaseOrderCount : 0;
  // The trial comes before the leases: with 3 leases waiting and a trial on offer only the trial
  // text appears. Without the trial the text holds the prize's name and the 3, and with no leases
  // just the name.
  UISetters::UpdateLabel(tip, "BubbleTipLabel",
                         challenge.MayTryVehicle() ? L("ID_ChallengeGetTmp")
                         : leases                  ? Format(L("ID_ChallengeWaits"), L(prize->name), leases)
                                                   : L(prize->name));
  // While the page is not in front the flag stays set, so the effect is kept for a later tick.
  // Once it plays, the flag is cleared, or every tick would start it again.
  if (!leases || !challenge.NewGetLeaseOrder || !ActivityPageUILogic::IsInFront(page)) return;
  challenge.NewGetLeaseOrder = 0;
  UIHelper::PlayParitcle(UIBinding::GetUIGameObject(tip, "Arrived"), true);
}

void OpenChallenge() {
  if (GlobalDatas::Datas().CurServerTime() >= ChallengeActivityManger::Ins().BeginTime) {
    Services::Ins().PointEvent("打开巅峰挑战", "");
    return UISubsystem::PushUIPlugin<ChallengeActivityUILogic>();
  }
  Services::Ins().PointEvent("活动关闭后打开巅峰挑战", "");
  UIHelper::ShowToast({L("ID_ChallengeOPenTip")});
}

}  // namespace

void ChallengeEntrance(MainEntrances& main) {
  main.Add({.name = "ADButton",
            .place = MainPlace::Events,
            .order = 80,
            .text = "ID_Challenge",
            .function = FunctionType::Challenge,
            .open = OpensBy<ChallengeActivityUILogic>(OpenChallenge),
            .shown = [] { return PhaseNow().has_value(); },
            .red =
                [] {
                  const ChallengeActivityManger& challenge = ChallengeActivityManger::Ins();
                  // With a limit of 3, two leases are not full and three are. The comparison goes
                  // by value even if one side is signed and the other unsigned, where a plain >=
                  // could turn a negative number into a huge one.
                  const bool full =
                      challenge.CanPlay() && challenge.CanLease() > 0 &&
                      std::cmp_greater_equal(challenge.LeaseOrderCount, Constant(OtherRow::LeaseOrderLimit));
                  // The reasons add up instead of excluding each other: full leases put 1 on top
                  // of what the tasks and the trial give.
                  return int(challenge.JudeCanRewardAllTasks()) + int(challenge.MayTryVehicle()) + int(full);
                },
            .tick = ShowPhase,
            .page = 33,
            .ends =
                [] {
                  const auto phase = PhaseNow();
                  // 0 means that no phase applies, the same case in which the button is hidden.
                  return phase ? phase->end : 0;
                }});
}
