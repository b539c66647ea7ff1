#include "core/Services.h"
#include "lobby/main/MainEntrances.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

class ChallengeActivityUILogic;

namespace {

struct Phase {
  std::string_view title;
  std::int64_t end;  // Unix seconds
};

// The current phase: before the challenge, while it runs, or while its rewards can still be claimed.
std::optional<Phase> PhaseNow() {
  const ChallengeActivityManger& challenge = ChallengeActivityManger::Ins();
  if (!challenge.IsOpen()) return {};
  const Phase phases[] = {{"ID_ChallengeActivityStartTime", challenge.BeginTime},
                          {"ID_Challenge", challenge.RewardTime},
                          {"ID_ChallengeActivityEndTime", challenge.EndTIme}};
  for (const Phase& phase : phases)
    if (GlobalDatas::Datas().CurServerTime() <= phase.end) return phase;
  return {};
}

void ShowPhase(const Ref<engine::Node>& page) {
  const auto phase = PhaseNow();
  if (phase && engine::FindBelow(*page, "ItemTitleText"))
    UISetters::UpdateLabel(page, "ItemTitleText", L(phase->title));
}

void OpenChallenge() {
  if (GlobalDatas::Datas().CurServerTime() >= ChallengeActivityManger::Ins().BeginTime)
    return UISubsystem::PushUIPlugin<ChallengeActivityUILogic>();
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
                  return int(challenge.JudeCanRewardAllTasks()) + int(challenge.MayTryVehicle());
                },
            .tick = ShowPhase,
            .page = 33,
            .ends =
                [] {
                  const auto phase = PhaseNow();
                  return phase ? phase->end : 0;
                }});
}
