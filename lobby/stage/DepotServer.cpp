#include "base/Format.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "core/state/LoginClear.h"
#include "engine/log.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/login/LoginData.h"
#include "lobby/stage/DepotStageEvent.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/WaitingManager.h"
#include "platform/JsonText.h"
#include "platform/SDKChannelManager.h"
#include "platform/journal/PlayerReports.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/UIHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/loading/LoadingUILogic.h"

namespace DepotStageEvent {
namespace {

constexpr int kReconnects = 666;  // row of StdOther

NetSubsystem* Net() { return GameManager::GetSubsystem<NetSubsystem>(); }

void OnConnectDepotServerSuccessed(const Param&) {
  if (!StageSubsystem::IsGuideStage()) return;
  TimerSubsystem::After(0.5, [] {
    StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Aeran_Guide_NetSession_Disconnect));
  });
}

void IsNowConnectOrReturnLogout() {
  const bool goesOn = StageSubsystem::CurStateType() == StageType_Arena
                          ? !UIHelper::IsLoading()
                          : FunctionGuideSubsystem::IsFunctionGuideFinish();
  goesOn ? DoConnectDepotServer() : SDKChannelManager::Logout();
}

void Ask(std::string_view text, const std::string& detail, std::string_view button, VoidFunctionCallback action) {
  UIHelper::ShowDialog({.Desc = detail.empty() ? L(text) : L(text) + "\n" + detail,
                        .OKStr = L(button),
                        .OKCallback = std::move(action)});
}

// No address answers, or a connection has dropped. The first times the game comes back by itself, then the player
// decides, then he has to log in again.
void OnConnectDepotServerFailed(const Param& failed) {
  State& state = State::Ins();
  const bool battleDropped = std::exchange(state.mAutoReconnectFlag, 0) > 0;
  const std::shared_ptr<NetSession> session = failed.As<NetSession>();
  SocketReport report{.tag = "DepotServer", .state = {}, .all = {}};
  std::string detail;
  if (session) {
    const bool battle = StageSubsystem::CurStateType() == StageType_Arena;
    report = Describe(*session, "DepotServer",
                      battle ? Format("Depot({0})", CheckArenaSocketIsValid() ? "True" : "False") : "Depot");
    detail = Format("{0}\n({1})", report.state, GlobalDatas::Datas().RoleNumID);
  }
  if (state.Connet_count <= 3) WaitingManager::Reset();
  if (battleDropped) return;  // the player knows already

  if (state.Connet_count <= 1) {
    Services::Ins().PointEvent("SocketError", Format("{0}|{1}", report.tag, report.all));
    auto* timers = GameManager::GetSubsystem<TimerSubsystem>();
    if (timers && session && IsOpenReconnect() && session->GetSocketState().bCanTriggerNetReconnect &&
        !UIHelper::IsLoading()) {
      UIHelper::ShowToast({L("ID_BrokenLinkAndReconnect")});
      timers->RegisteFrame(IsNowConnectOrReturnLogout);
    } else {
      Ask("ID_Net_Error1", detail, "ID_BtnTryAgain", IsNowConnectOrReturnLogout);
    }
  } else if (state.Connet_count == 2) {
    Ask("ID_Net_Error2", detail, "ID_BtnTryAgain", IsNowConnectOrReturnLogout);
  } else {
    Ask("ID_Net_Error3", {}, "ID_BackLogin", SDKChannelManager::Logout);
  }
  DisconnectAllInArena();
}

}  // namespace

bool IsOpenReconnect() {
  const auto* row = GetMetaData<StdOther>(kReconnects);
  return row && row->type_int == 1;
}

void DoConnectDepotServer() {
  NetSubsystem* net = Net();
  if (!net) return;
  if (State::Ins().Refused) return SDKChannelManager::Logout();
  if (net->IsSocketConnected(SocketType::Socket_Depot)) {
    net->Disconnect(SocketType::Socket_Depot);
    LoadingUILogic::LogStr() += "-->ActiveDisConnectDepotNet<--";
  }
  const auto& gates = LoginDataDepot::Ins().LoginSvrDataDepots;
  if (!LoginData::Ins().CurSelectedSvr || gates.empty()) return engine::LogError("大厅网关列表为空----->!");
  std::vector<ConnectInfo> addresses;
  for (const LoginSvrDataDepot& gate : gates) {
    int type = 0;
    JsonText::Read(gate.mType, type);
    addresses.push_back({.IP = gate.Ip, .Port = gate.Port, .ProtoType = std::uint32_t(type)});
  }
  ++State::Ins().Connet_count;
  net->ConnectTo(SocketType::Socket_Depot, std::move(addresses), OnConnectDepotServerFailed,
                 OnConnectDepotServerSuccessed);
}

bool CheckDepotSessionState() {
  const NetSubsystem* net = Net();
  if (net && net->IsSocketConnected(SocketType::Socket_Depot)) return true;
  DoConnectDepotServer();
  return false;
}

void SendToServerDepotLogin() {
  PROTO_ROOM_MAIN::TCM_LOGIN login{.login_data = LoginDataDepot::Ins().Login_data};
  for (auto& [name, value] : SDKChannelManager::GetCltParam())
    login.clt_param.push_back({.name = name, .value = value});
  State::Ins().mIsFirstLoginFlag = true;
  NetSubsystem::Send(std::move(login));
  PlayerReports::LobbyLogin();
}

void SendToServerDepotReady() {
  LoadingUILogic::LogStr() += "_SendToServerDepotReady";
  NetSubsystem::SendNetMessage(SocketType::Socket_Depot, MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN,
                                                                            PROTO_ROOM_MAIN::CLT_CMD::CM_READY));
}

}  // namespace DepotStageEvent
