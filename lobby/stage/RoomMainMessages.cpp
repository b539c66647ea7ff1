/*
 * Routes the lobby server's room-main messages to their handlers, which carry a repeated login
 * from the answer to the end of the data. A successful login reports the socket to ComingBack,
 * runs the relogin steps and tells the listeners; the begin and the end of the data then run step
 * lists of their own. The handlers share State, whose flags decide whether the server hears at
 * once that the lobby is ready.
 */
#include "core/app/GameManager.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/stage/Practice.h"
#include "core/stage/StageSubsystem.h"
#include "lobby/stage/ComingBack.h"
#include "lobby/stage/DepotStageEvent.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/WaitingManager.h"
#include "platform/SDKChannelManager.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "state/lobby/LobbyNews.h"
#include "state/lobby/unlock/Refusals.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/loading/LoadingUILogic.h"

// Logins to the lobby's server, except the first one, which LoginStageEvent handles.
using namespace DepotStageEvent;
using namespace PROTO_ROOM_MAIN;

namespace {

// The logout hangs on the OK button, so the player can read the reason first.
void LogOutAfter(std::string text) {
  UIHelper::ShowDialog({.Desc = std::move(text), .OKStr = L("ID_OK"), .OKCallback = SDKChannelManager::Logout});
}

void ReceiveDepotServerReady(const TSM_READY& ready) {
  LoadingUILogic::LogStr() += "_ReceiveDepotServerReady";
  OnDepotServerReady(ready);
}

void ReceiveDepotServerLogin(const TSM_LOGIN& answer) {
  // A failed login logs out without a dialog, and ComingBack never hears that the socket has
  // entered.
  if (answer.Error != EInsideLoginError_Sccess) return SDKChannelManager::Logout();
  ComingBack::Ins().Enters(SocketType::Socket_Depot);
  LoadingUILogic::LogStr() += "_ReceiveDepotServerLogin";
  if (State::Ins().mIsLoadingSceneLoadFinished || HasLeftLobby()) SendToServerDepotReady();
  // These steps must run before PopAllUI: one of them notes whether the chat is the top screen,
  // and that can't be seen once the screens are closed.
  Run(ReloginSteps());
  if (StageSubsystem::CurStateType() == StageType_Depot) UISubsystem::PopAllUI();
  Events::Ins().OnReceiveReconnectDepotServerLogin();
}

void ReceiveDepotServerDataEnd(const MessageObject&) {
  // Cleared first, so that the steps and the listeners of the broadcast below already find it
  // false.
  State::Ins().mIsFirstLoginFlag = false;
  LoadingUILogic::LogStr() += "_ReceiveDataEnd";
  Run(DataEndSteps());
  GameManager::BroadcastManagerReceiveDepotServerDataFinish();
}

void ReceiveDepotServerError(const TSM_ERROR& error) {
  // Only code 1 ends the session. Other codes end the wait for an answer and show their text.
  if (error.error == 1) return LogOutAfter(L("ID_ServerHasNoData"));
  WaitingManager::HideLoadingUI(WaitingManager::LOAD_DRIVEVEHICLE_CMD_TYPE, WaitingManager::STOP);  // refused
  LobbyNews::Ins().Tell(UICommon::TextOfRefusal(error.error));
}

// Another device uses this account, or the account is locked. Reconnecting automatically would log out the other
// device.
void ReceiveDepotServerRefusedLogin(const TSM_REFUSED_LOGIN& refused) {
  // Set before the disconnect, so that code reacting to the lost line can already see the refusal.
  State::Ins().Refused = true;
  if (auto* net = GameManager::GetSubsystem<NetSubsystem>()) net->Disconnect(SocketType::Socket_Depot);
  LogOutAfter(TextOfRefusedLogin(refused.RefuseLoginReason));
}

}  // namespace

std::span<const StageMessage> RoomMainMessages() {
  using enum PROTO_ROOM_MAIN::SVR_CMD;
  constexpr auto kType = PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN;
  // Static, because the returned span points into this array after the function has ended.
  static constexpr StageMessage kMessages[] = {
      {kType, SM_READY, HandledBy<ReceiveDepotServerReady>},
      {kType, SM_LOGIN, HandledBy<ReceiveDepotServerLogin>},
      {kType, SM_DATA_BEGIN,
       [](const MessageObject&) {
         LoadingUILogic::LogStr() += "_ReceiveDataBegin";
         Run(DataBeginSteps());
       }},
      {kType, SM_DATA_END, &ReceiveDepotServerDataEnd},
      {kType, SM_ERROR, HandledBy<ReceiveDepotServerError>},
      {kType, SM_REFUSED_LOGIN, HandledBy<ReceiveDepotServerRefusedLogin>},
  };
  return kMessages;
}
