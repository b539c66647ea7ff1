/*
 * Registers this device for push messages at the launcher service and passes the token it gets to
 * the lobby server. A stored flag encloses the attempt: it is set before the request and cleared
 * when the service reports success or the request fails. A crash in between leaves it set, and
 * later starts don't try again.
 */
#include "platform/push/JPushSDKManager.h"

#include "base/JsonText.h"
#include "core/setting/GamePrefs.h"
#include "core/state/RunDatas.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/ResolveHost.h"
#include "net/session/NetSubsystem.h"
#include "platform/SDKInfoManager.h"
#include "protocol/PROTO_ROLE.h"
#include "state/lobby/CustomParams.h"

#include <utility>

namespace JPushSDKManager {
namespace {

constexpr std::string_view kStarting = "isCanInitJPush";  // true from the start of the service until it reports success

struct Start : RunDatas<Start> {
  bool tried = false;
};

bool ServerAllows() {
  constexpr std::uint32_t kPushService = 13;
  return CustomParams::Ins().Allows(kPushService);
}

}  // namespace

void InitJPushSDK() {
  // A refusal by the server leaves `tried` false, so a later call in the same run may still go on.
  if (Start::Ins().tried || GamePrefs::GetBoolValue(kStarting) || !ServerAllows()) return;
  Start::Ins().tried = true;
  GamePrefs::SetBoolValue(kStarting, true);
  // Saved before the request, since a crash would lose a flag that is only in memory.
  GamePrefs::SaveGamePrefs();
  EngineWebRequestUtil{.methodType = WebRequestMethodType::Post, .Timeout = 20}.GetHttpContent(
      ResolveHost::LauncherUrl("/push"), JsonText::Dump({{"deviceID", SDKInfoManager::GetDeviceInfo()}}),
      [](const auto& answer) { OnReceive(answer.Value); },
      [](const auto&) { GamePrefs::SetBoolValue(kStarting, false); });  // nothing has started
}

void OnReceive(const std::string& strMsg) {
  const auto json = JsonText::Object(strMsg);
  // Only stage "1" clears the flag; a token is passed on whatever the stage is.
  if (const auto stage = json.find("InitStage"); stage != json.end() && *stage == "1")
    GamePrefs::SetBoolValue(kStarting, false);
  UpDatePushToken("JPushSDK", JsonText::Text(json, "JPushRegistrationID"));
}

void UpDatePushToken(std::string_view sdkType, const std::string& token) {
  if (token.empty()) return;
  NetSubsystem::Send(PROTO_ROLE::TCM_UPDATE_PUSH_TOKEN{.SDKType = std::string(sdkType), .token = token});
}

}  // namespace JPushSDKManager
