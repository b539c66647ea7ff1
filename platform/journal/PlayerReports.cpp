/*
 * Translates what happens to the player into the records that each service expects. Register comes
 * first, because GameStarted, ReportGraphics and TaskClaimed send their points through the slot it
 * fills in Services. The other records go straight to the journal, to VrdkSDKManager or to
 * GamePointManager. Most values are read from GlobalDatas and LoginData at the moment of the call,
 * so these must be up to date by then.
 */
#include "platform/journal/PlayerReports.h"

#include "base/Format.h"
#include "base/JsonText.h"
#include "base/Number.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "engine/platform.h"
#include "platform/Editions.h"
#include "platform/SDKInfoManager.h"
#include "platform/halls/HallSettings.h"
#include "platform/halls/LaunchValues.h"
#include "platform/journal/GamePointManager.h"
#include "platform/journal/MarketEvents.h"
#include "platform/journal/VrdkSDKManager.h"
#include "rules/lobby/GameVersion.h"
#include "state/lobby/login/LoginData.h"

namespace PlayerReports {
namespace {

using namespace VrdkSDKManager;
using Journal::Write;
using JsonText::Text;

// Two services record the same events of players on their way to a first payment.
void Attribute(std::string_view operation, const Journal::Values& values = {}) {
  Write("AppsFlyer", operation, values);
  Write("Facebook", operation, values);
}

// Reported once per installation.
void ReportGraphics() {
  constexpr const char* kReported = "PrefsType_OPENGL_VERSION_KEY";
  const std::string& version = engine::Module<engine::Desktop>().openGl;
  // An unknown version leaves the flag unset, so that a later start can still report it.
  if (version.empty() || GamePrefs::GetBoolValue(kReported)) return;
  Services::Ins().PointEvent("OpenglVersion",
                             Format("{0}|{1}|{2}", version, SDKInfoManager::GetGameVersion(), engine::DeviceModel()));
  GamePrefs::SetBoolValue(kReported, true);
}

std::string Rank() { return std::to_string(GlobalDatas::Datas().Militaryrank()); }

}  // namespace

void Register() {
  // Points sent through this slot may be a name or a number as text; GamePointManager tells them
  // apart.
  Services::Ins().PointEvent = [](std::string_view point, const std::string& parameter) {
    GamePointManager::Ins().ExecutionEvent(point, parameter);
  };
  Services::Ins().MarketEvent = MarketEvent::SendOpenChannelMarketEvent;
}

void GameStarted() {
  Services::Ins().PointEvent("打开游戏", "");
  Services::Ins().PointEvent("上传版本号",
                             Format("GameV:[{0}] CodeV:[{1}]  CDNResourceVersionNum:[{2}] ", GameVersion(),
                                    GameManager::SVN_VERSION, Services::Ins().ResourceVersionNum()));
  ReportGraphics();
  Write("WvntSDK", "enterGame");
}

void SDKLogin(const nlohmann::ordered_json& event) {
  VrdkRecordCommonValue(BT_SDKLogin, {.user_id = Text(event, "Uid")},
                        {{"login_state", std::to_string(JsonText::Number(event, "State"))}});
}

void LoggedIn() { Write("AppsFlyer", "OnSDKLogin"); }

void ServerList() {
  // Without a selected server there is nothing to report, and its ID below couldn't be read.
  const auto& server = LoginData::Ins().CurSelectedSvr;
  if (!server) return;
  VrdkRecordCommonValue(BT_RequestServerList, {.server_id = server->ID});
  // The parts of a parameter are split at "|": server 12 gives "12|1", so 12 is part 1 and 1 is
  // part 2.
  GamePointManager::Ins().ExecutionEvent("区服状态请求", server->ID + "|1");
}

void LobbyLogin() {
  const LoginData& login = LoginData::Ins();
  if (!login.CurSelectedSvr) return;
  // An ID that isn't a number is recorded as 0.
  Write("WvntSDK", "setGameServerId",
        {{"serverId", std::to_string(ReadNumber<int>(login.CurSelectedSvr->ID).value_or(0))}});
  Write("WvntSDK", "setThirdUserId", {{"thirdUserId", login.PLATFORM_USERID}});
  Write("WvntSDK", "setGameUserId", {{"gameUserId", login.UID}});
}

void RoleCreated() {
  const GlobalDatas& player = GlobalDatas::Datas();
  // A role has two identifiers: RoleNumID goes out as role_id and Uid as role_key. The WvntSDK
  // records below name the same two roleNumId and roleId.
  VrdkRecordCommonValue(BT_CreateRole, {.role_id = std::to_string(player.RoleNumID), .role_key = player.Uid});
}

void RoleArrived(bool created) {
  const GlobalDatas& player = GlobalDatas::Datas();
  const std::string user = LoginData::Ins().UID, number = std::to_string(player.RoleNumID);
  VrdkRecordCommonValue(BT_RoleLogin, {.role_id = number, .role_key = player.Uid});
  // A new role is registered before its login is recorded, so the journal shows both in this
  // order. A returning one gets the login alone.
  if (created) {
    Write("WvntSDK", "playerRegister",
          {{"gameUserId", user}, {"roleId", player.Uid}, {"roleName", player.Name}, {"roleNumId", number}});
    Attribute("OnCreateRole");
  }
  Write("WvntSDK", "playerLogin",
        {{"gameUserId", user},
         {"roleId", player.Uid},
         {"roleName", player.Name},
         {"registerTime", std::to_string(player.CreateTime)},
         {"level", Rank()},
         {"vipLevel", "0"}});
  Attribute("OnGameLogin");
  // This service gets the role's name as its user, not one of the ids.
  Write("Bugly", "SetUserId", {{"userId", player.Name}});
}

void GuideFinished() { Attribute("OnTorialComplete"); }

void Paid(const nlohmann::ordered_json& event) {
  // Answers with another state aren't recorded as purchases.
  if (Text(event, "state") == "1")
    Attribute("OnPurchase", {{"amount", Text(event, "amount")}, {"priceType", Text(event, "priceType")}});
}

void FirstPaid() { Write("AppsFlyer", "OnFirstPay"); }

void TaskClaimed(int kind, std::uint32_t task) {
  // Task 42 gives the parameter "42|1".
  Services::Ins().PointEvent("奖励领取点击", Format("{0}|1", task));
  Write(
      "WvntSDK", "passTask",
      {{"taskType", std::to_string(kind)}, {"taskId", std::to_string(task)}, {"subTask", "0"}, {"taskProgr", "100%"}});
}

void Milestone(Step step) {
  // Steps are recorded in the PCQQ edition alone, since the openid below comes from that hall's
  // login data.
  if (Editions::Current().type != ESDKType::PCQQ) return;
  Write("VelmarionLog", "UpLoadLog",
        {{"appid", HallAppKey()},
         {"openid", ValueOf(LaunchValues::LoginData(), "ID")},
         {"pf", "qqgame"},
         {"pointid", "8"},
         {"pointtype", "TASK"},
         {"pointnum", std::to_string(step)}});
}

void Logout() {
  const GlobalDatas& player = GlobalDatas::Datas();
  // An empty name is taken as no role being there: nothing is recorded and ForgetRole isn't
  // called, so a logout before the role has arrived does nothing.
  if (player.Name.empty()) return;
  Write(
      "WvntSDK", "playerLogout",
      {{"phyRemain", std::to_string(player.Medals)}, {"roleName", player.Name}, {"level", Rank()}, {"vipLevel", "0"}});
  ForgetRole();
}

}  // namespace PlayerReports
