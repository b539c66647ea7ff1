#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "lobby/notice/RollingNotice.h"
#include "lobby/stage/DepotStageEvent.h"
#include "lobby/unlock/NewFunctions.h"
#include "platform/SDKChannelManager.h"
#include "scene/SceneSubsystem.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/dialogs/DialogUILogic.h"
#include "widgets/loading/LoadingUILogic.h"

class DepotMainUILogic;

namespace DepotStageEvent {
namespace {

// s: pause after a role was created; time in which the main screen opens behind the loading screen
constexpr double kAfterCreation = 1.5, kSettle = 1;
constexpr int kLobbyTheme = 5;  // value of StdTitle::Type

std::string StageMusic() {
  const StdTitle* theme = GetMetaData<StdTitle>(SceneSubsystem::DEPOT_THEME_ID());
  return theme && theme->Type == kLobbyTheme && !theme->Music.empty() ? theme->Music : "battleground2";
}

// The main screen had time to open behind the loading screen.
void Finish() {
  LoadingUILogic::LogStr() += "_OnCreateUI-CloseLoadingUI";
  IStageEventProcessor::PlayStageBGM(StageMusic());
  UIHelper::CloseLoadingUI();
  GameManager::CalculateFPSAvg(true);
}

void OnCreateUI() {
  State::Ins().BackDepotFromArenaFlag = false;
  LoadingUILogic::LogStr() += "_OnCreateUI";
  GlobalDatas& player = GlobalDatas::Datas();
  if (player.MilitaryUpStart != 0)
    player.IsMilitaryUp = true;  // a battle began between two of the new ranks
  else if (!FunctionUnlocks::Ins().PreUnlockFunctionList.empty())
    FunctionUnlockManager::CheckUnlockComplete(true);  // or before the screen with their new functions had opened
  const bool reconnects = bool(UISubsystem::GetUI(kScreenType<DepotMainUILogic>));
  UISubsystem::PushUIPlugin(kScreenType<DepotMainUILogic>,
                            [reconnects](const Ref<UIBase>& ui) {
                              if (!ui) return;
                              Run(ResultSteps());
                              const auto* stages = GameManager::GetSubsystem<StageSubsystem>();
                              if (!reconnects && stages && stages->GetLastStageType() == StageType_Login)
                                Services::Ins().PointEvent("进入大厅场景", "");
                              RollingNotice::ShowAll();
                              TimerSubsystem::After(kSettle, Finish);
                            },
                            {});
}

}  // namespace

void OnReceiveDepotServerDataEnd() {
  // The server has logged the player out in a battle, whose end has closed the dialog that said so.
  if (State::Ins().Refused && DialogUILogic::IsDialogVisible() == DialogUILogic::kHidden)
    return UIHelper::ShowDialog({.Desc = L("ID_Kick_0"), .OKStr = L("ID_OK"), .OKCallback = SDKChannelManager::Logout});
  if (!CheckDepotSessionState()) return;  // the data comes again after the reconnect
  // Some servers also send this while the player is still choosing their name.
  if (!State::Ins().m_IsExiteRole && GlobalDatas::Datas().Uid.empty()) return;
  if (std::exchange(State::Ins().m_IsExiteRole, true)) return OnCreateUI();
  TimerSubsystem::After(kAfterCreation, OnCreateUI);
}

}  // namespace DepotStageEvent
