/*
 * Shows the servers as reusable cells, keeps one of them selected and takes the player into its
 * lobby. Reloading merges the configured order with the service's list, fills the cells and
 * settles the selection in LoginData, which the gateway request reads later. While nothing is
 * selected, each frame looks for the fastest server. A click first brings the login up to date,
 * then starts the update check, whose result Enter either passes on to the gateway request or
 * shows to the player.
 */
#include "lobby/login/LoginUI_LoginLumoSDK.h"

#include "base/Format.h"
#include "base/JsonText.h"
#include "base/Split.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/setting/GamePrefs.h"
#include "core/stage/StageSubsystem.h"
#include "engine/ui/arrange.h"
#include "lobby/login/LoginWebRequestFunc.h"
#include "net/wait/WaitingManager.h"
#include "platform/SDKChannelManager.h"
#include "platform/updates/CDNUpdateChecker.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

using engine::Node;

namespace {

constexpr double kBetweenClicks = 5;  // s

void Enter(CDNUpdateCheckerResult result, const std::string& address) {
  // Only None goes on to the gateway, which still needs the waiting display from OnClickLogin.
  // With other results the way ends here, so the display must go and the screens be told.
  if (result != CDNUpdateCheckerResult::None) LoginWebRequestFunc::EndEntering();
  switch (result) {
    case CDNUpdateCheckerResult::None: return LoginWebRequestFunc::GetLoginGateway();
    case CDNUpdateCheckerResult::NeedUpdate: return CDNResourceUpdater::Start();
    case CDNUpdateCheckerResult::Error:
      Services::Ins().PointEvent(
          "首页公告请求结果",
          Format("&_Error|{0}|{1}", address, JsonText::Dump(SDKChannelManager::GetParamters().ToJson())));
      return UIHelper::PushDialog({.Desc = L("ID_CheckResourcesFailed"), .OKStr = L("ID_OK")});
    default:
      UIHelper::ShowToast(
          {Format("01:launcher rquest error! state:{0}",
                  result == CDNUpdateCheckerResult::NotFoundConfig ? "NotFoundConfig" : "SerializeError")});
  }
}

}  // namespace

void LoginUI_LoginLumoSDK::LoadResource() {
  need("DataGrid", serverGrid_);
  need("ServerItemPrifile", serverItemObj_);
  need("ServerName", serverName_);
  need("LoginButton").click(this, &LoginUI_LoginLumoSDK::OnClickLogin);
  // The template itself stays hidden. ReloadDatas makes copies of it, and each cell's Init shows
  // or hides its own.
  UpdateActive(serverItemObj_, false);
}

void LoginUI_LoginLumoSDK::ShowUI(const Param& param) {
  UIBase::ShowUI(param);
  Services::Ins().PointEvent("进入登录界面", "");
  Services::Ins().MarketEvent("游戏登录界面");
}

// ---- the list of servers

std::vector<LoginData::Server> LoginUI_LoginLumoSDK::GetServerList() {
  const LoginData& login = LoginData::Ins();
  std::vector<LoginData::Server> list;
  const auto add = [&list](const LoginData::Server& server) {
    // Null and servers already placed are dropped, so the second pass adds only what the table
    // doesn't order: with "b|a" there and a, c, b from the service, the result is b, a, c.
    if (server && std::ranges::find(list, server) == list.end()) list.push_back(server);
  };
  if (const StdOther* order = GetMetaData<StdOther>(OtherRow::ServerOrder))
    ForEachPart(order->type_string, "|", [&](std::string_view id) {
      const LoginData::Server known = login.Find(id);
      // One that the service doesn't name is closed. It keeps its place.
      add(known || id.empty() ? known : std::make_shared<const LoginSvrData>(LoginSvrData{.ID = std::string(id)}));
    });
  for (const LoginData::Server& server : login.SvrList) add(server);
  return list;
}

void LoginUI_LoginLumoSDK::ReloadDatas() {
  LoginData& login = LoginData::Ins();
  const auto servers = GetServerList();
  for (std::size_t i = serverItemList_.size(); i < servers.size(); ++i)
    serverItemList_.push_back(MakeCell<LumoServerItem>(
        NewUIObjectInstance(serverItemObj_),
        TFunctionCallback<LoginData::Server>(*this, [this](LoginData::Server server) { OnSelectServer(server); })));
  // Cells are never removed. Those beyond the list get null, which hides them and stops their
  // measurement.
  for (std::size_t i = 0; i < serverItemList_.size(); ++i)
    serverItemList_[i]->Init(i < servers.size() ? servers[i] : nullptr);
  UpdateActive(serverGrid_, servers.size() > 1);  // a single server is no choice
  if (serverGrid_) engine::ArrangeSoon(*serverGrid_);
  // The selected one may have left the list.
  if (login.CurSelectedSvr && !servers.empty()) login.CurSelectedSvr = login.Find(login.CurSelectedSvr->ID);
  // Reached with no earlier choice, or one that is gone. If this finds nothing either and there
  // are several servers, the selection stays null and OnUpdate chooses by speed.
  if (!login.CurSelectedSvr) login.CurSelectedSvr = login.Find(GamePrefs::GetStringValue(PrefsType_LastServerId));
  if (servers.size() == 1) login.CurSelectedSvr = servers.front();
  OnSelectServer(login.CurSelectedSvr);
}

void LoginUI_LoginLumoSDK::OnReceiveSvrListRefreshCallback(int) {
  if (IsVisible()) ReloadDatas();
}

void LoginUI_LoginLumoSDK::OnSelectServer(LoginData::Server server) {
  LoginData::Ins().CurSelectedSvr = server;
  const bool isChoice = serverItemList_.size() > 1;  // a single server needs no name
  UpdateLabel(serverName_, server && isChoice ? server->Label() : "");
  for (const auto& cell : serverItemList_) cell->SetSelectState(server);
}

void LoginUI_LoginLumoSDK::OnUpdate(float) {
  for (const auto& cell : serverItemList_) cell->Update();
  if (!LoginData::Ins().CurSelectedSvr) ChooseFastest();
}

// Waits until every server has answered or timed out.
void LoginUI_LoginLumoSDK::ChooseFastest() {
  const LumoServerItem* fastest = nullptr;
  for (const auto& cell : serverItemList_) {
    if (!cell->GetServerData()) continue;
    const int delay = cell->GetServerDelayTime();
    // A delay of -1 is still being measured, and choosing now could miss a faster server. Delays
    // of 80, 45 and 9999 select the 45; when all are 9999, nothing is selected and the next frame
    // tries again.
    if (delay < 0) return;
    if (delay < (fastest ? fastest->GetServerDelayTime() : SelectSvrManager::kNoAnswer)) fastest = cell.get();
  }
  if (fastest) OnSelectServer(fastest->GetServerData());
}

// ---- entering the lobby

void LoginUI_LoginLumoSDK::OnClickLogin(Ref<Node>) {
  const ELoginState stage = SDKChannelManager::Channel::Ins().mELoginStage;
  // While the platform is asked for another account, the servers would still let in the previous one.
  if (stage == ELoginState::NotLogin || stage == ELoginState::Logining) return SDKChannelManager::Login();
  // The platform has let the player in, but the launcher service hasn't yet. The request does
  // nothing if one is already pending.
  if (stage == ELoginState::SDKLoginSuccess) return LoginWebRequestFunc::GetLoginAccout();
  const double now = GameManager::RealtimeSinceStartup();
  // Guards only the way into the lobby; the login steps above don't wait. kLongAgo lies far enough
  // back that the first click passes: at 2 s, 2 + 100 is more than 5.
  if (now - lastOnClickTimer_ < kBetweenClicks) return;
  lastOnClickTimer_ = now;
  Services::Ins().PointEvent("点击快速登陆", "");
  Services::Ins().PointEvent("点击进入游戏", "");
  Services::Ins().MarketEvent("点击开始游戏");
  if (GameManager::IsNeedEnterGuideStage()) return StageSubsystem::EnterGuideStage();
  WaitingManager::ShowLoadingUI(WaitingManager::GET_LOGIN_GATEWAY_CMD_TYPE, WaitingManager::START);
  CDNUpdateChecker::StartCheck(Enter);  // then the gateway
}
