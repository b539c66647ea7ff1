/*
 * Connects to the lobby's server and logs the player in. DoConnectDepotServer starts an attempt
 * and announces it to ComingBack, which also hears of its failure. Once the server reports ready,
 * OnDepotServerReady takes over its clock and answers with the login. SendToServerDepotReady asks
 * for the player's data later, when the stage has its scene and tables.
 */
#include "base/Format.h"
#include "base/JsonText.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "core/util/ServerCalendar.h"
#include "engine/log.h"
#include "lobby/stage/ComingBack.h"
#include "lobby/stage/DepotStageEvent.h"
#include "net/session/LobbyServer.h"
#include "net/session/NetSubsystem.h"
#include "platform/SDKChannelManager.h"
#include "platform/journal/PlayerReports.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "state/garage/vehicles/LoanTimes.h"
#include "state/lobby/login/LoginData.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/loading/LoadingUILogic.h"

namespace DepotStageEvent {
namespace {

NetSubsystem* Net() { return GameManager::GetSubsystem<NetSubsystem>(); }

// Players who repeat the tutorial are logged in already.
void OnConnectDepotServerSuccessed(const Param&) {
  // A success needs an answer here only in the tutorial before a login. Otherwise the server's
  // ready message leads on to OnDepotServerReady.
  if (!StageSubsystem::IsGuideStage() || !GlobalDatas::Datas().Uid.empty()) return;
  TimerSubsystem::After(
      0.5, [] { StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Aeran_Guide_NetSession_Disconnect)); });
}

void OnConnectDepotServerFailed(const Param& failed) {
  // Without a session there is nothing to report, but ComingBack must still learn that its attempt
  // is over.
  if (const auto session = failed.As<NetSession>()) ReportFailure(*session);
  ComingBack::Ins().Drops(SocketType::Socket_Depot);
}

}  // namespace

void DoConnectDepotServer() {
  NetSubsystem* net = Net();
  if (!net) return;
  // Comes before the disconnect: a refused player is logged out instead of connected again.
  if (State::Ins().Refused) return SDKChannelManager::Logout();
  if (net->IsSocketConnected(SocketType::Socket_Depot)) LoadingUILogic::LogStr() += "-->ActiveDisConnectDepotNet<--";
  net->Disconnect(SocketType::Socket_Depot);
  const auto& gates = LoginDataDepot::Ins().LoginSvrDataDepots;
  if (!LoginData::Ins().CurSelectedSvr || gates.empty()) return engine::LogError("大厅网关列表为空----->!");
  std::vector<ConnectInfo> addresses;
  for (const LoginSvrDataDepot& gate : gates) {
    // Starts at 0, so that the address has a defined protocol type even if Read stores nothing.
    int type = 0;
    JsonText::Read(gate.mType, type);
    addresses.push_back({.IP = gate.Ip, .Port = gate.Port, .ProtoType = std::uint32_t(type)});
  }
  // Has to precede ConnectTo: if that failed at once, Drops would come before Connects, and a dead
  // attempt would count as in progress.
  ComingBack::Ins().Connects(SocketType::Socket_Depot);
  net->ConnectTo(SocketType::Socket_Depot, std::move(addresses), OnConnectDepotServerFailed,
                 OnConnectDepotServerSuccessed);
}

// Not a mere query: a false result has already asked ComingBack to reconnect, so the caller can
// simply return.
bool CheckDepotSessionState() {
  const NetSubsystem* net = Net();
  if (net && net->IsSocketConnected(SocketType::Socket_Depot)) return true;
  ComingBack::Ins().NeedsLobby();
  return false;
}

void OnDepotServerReady(const PROTO_ROOM_MAIN::TSM_READY& ready) {
  // Dividing by 1000.0 keeps the fraction of a second: 250 ms become 0.25.
  GlobalDatas::Datas().SetCurServerTime(ready.servertime, ready.milliseconds / 1000.0);
  LoanTimes::Ins().login = ready.servertime;
  GlobalDatas::Datas().CurServerVersion = ready.version;
  ServerCalendar::SetZone(ready.utc_offsets);
  // A server that sends its UTC offsets is taken to be one with the extensions.
  LobbyServer::Ins().hasExtensions = !ready.utc_offsets.empty();
  PROTO_ROOM_MAIN::TCM_LOGIN login{.login_data = LoginDataDepot::Ins().Login_data};
  for (auto& [name, value] : SDKChannelManager::GetCltParam())
    login.clt_param.push_back({.name = name, .value = value});
  // Set at each login, including one after a reconnect. Continue in DepotStage.cpp reads it to
  // decide whether the player's data must be requested.
  State::Ins().mIsFirstLoginFlag = true;
  NetSubsystem::Send(std::move(login));
  PlayerReports::LobbyLogin();
}

std::string TextOfRefusedLogin(std::uint32_t reason) {
  if (reason == PROTO_ROOM_MAIN::ERefuseLoginReason_Locked) return L("ID_onlineBanned");
  // Reason 3 looks for the text ID_Kick_3, and falls back to the general ID_Kick_0 if there is
  // none.
  const std::string id = Format("ID_Kick_{0}", reason);
  return L(HasText(id) ? id : "ID_Kick_0");
}

void SendToServerDepotReady() {
  LoadingUILogic::LogStr() += "_SendToServerDepotReady";
  NetSubsystem::SendNetMessage(SocketType::Socket_Depot, MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN,
                                                                            PROTO_ROOM_MAIN::CLT_CMD::CM_READY));
}

}  // namespace DepotStageEvent
