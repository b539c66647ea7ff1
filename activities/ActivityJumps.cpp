/*
 * Lists the activities that a quick jump can lead to. Some rows bring a function that opens the
 * screen, and some only a condition that tells whether the target is open; the carnival has both.
 * The functions push their screens with the tab or view that the jump is meant for.
 */
#include "activities/tasks/TaskMainUILogic.h"
#include "base/Enum.h"
#include "state/activities/board_game/MonoplyGameManager.h"
#include "state/activities/carnival/CarnivalDataManager.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "state/activities/medals/MedalExchangeDataManager.h"
#include "state/activities/pageant/PageantManager.h"
#include "tables/enums.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/QuickJump.h"

class CarnivalUILogic;
class ChallengeActivityUILogic;

namespace {

void OpenCarnival(const Param&) {
  UISubsystem::PushUIPlugin<CarnivalUILogic>(nullptr,
                                             CarnivalUIParam{CarnivalEnterType::E_Depot, CarnivalShowType::E_Trail});
}
void OpenDailyTasks(const Param&) {
  constexpr std::int32_t kTab = Num(ETaskType::Daily);
  // With the task screen already on top, only its tab changes; pushing it would open it over
  // itself. If it lies below another screen, it is pushed as usual.
  if (UISubsystem::IsTop<TaskMainUILogic>())  // an achievement there leads to its first page
    return UISubsystem::GetUI<TaskMainUILogic>()->OnClickTabButton(kTab);
  UISubsystem::PushUIPlugin<TaskMainUILogic>(nullptr, kTab);
}
void OpenChallenge(const Param&) {
  constexpr std::string_view kClosed = "651";
  const ChallengeActivityManger& challenge = ChallengeActivityManger::Ins();
  if (!challenge.IsOpen()) return UIHelper::ShowToast({L(kClosed)});
  if (GlobalDatas::Datas().CurServerTime() < challenge.BeginTime)
    return UIHelper::ShowToast({L("ID_ChallengeOPenTip")});
  UISubsystem::PushUIPlugin<ChallengeActivityUILogic>();
}

}  // namespace

std::span<const QuickJump> ActivityJumps() {
  // Static, since the returned span refers to the array after the call. The carnival's condition
  // asks about E_Trail, the same view that OpenCarnival shows; the two have to change together.
  static constexpr QuickJump kJumps[] = {
      {QUI_DayTask, &OpenDailyTasks},
      {QUI_ChallengeTask, &OpenChallenge},
      {QUI_Carnival, &OpenCarnival, [] { return CarnivalDataManager::Ins().OpenCarnival(CarnivalShowType::E_Trail); }},
      {.id = int(FunctionType::MedalExchange), .isOpen = &MedalExchangeDataManager::IsOpen},
      {.id = int(FunctionType::RichMan), .isOpen = [] { return MonoplyGameManager::Ins().IsShowRichman(); }},
      {.id = QUI_Pageant, .isOpen = [] { return PageantManager::Ins().IsShowPageant(); }},
  };
  return kJumps;
}
