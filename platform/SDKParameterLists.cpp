/*
 * Gathers two lists of facts about the program, its machine and the player's channel. Both read
 * the current state at each call, from SDKInfoManager, the engine, GamePrefs and the channel's
 * connector, so they can change with the settings and the login. GetParamters gives an
 * SDKParamters, to which more can be added, and GetCltParam gives plain pairs.
 */
#include "base/Clock.h"
#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "engine/platform.h"
#include "engine/render/screen.h"
#include "platform/SDKChannelManager.h"
#include "platform/halls/LaunchValues.h"
#include "state/lobby/login/LoginData.h"
#include "ui/language/StringMessageLoc.h"

namespace SDKChannelManager {
namespace {

std::string AppChannelID() {
  // Without a connector the id is empty, so both lists can be made before one is set.
  const auto& connector = Channel::Ins().mSdkConnector;
  return connector ? connector->GetAppChannelID() : std::string();
}

}  // namespace

SDKParamters GetParamters() {
  // This constructor takes the pairs without looking for duplicates, so each name must stand here
  // once. AddParamter can't replace them later, not even the empty "sign".
  return {
      {"Timestamp", std::to_string(Clock::UnixTime())},
      {"deviceID", SDKInfoManager::GetDeviceInfo()},
      {"language", SDKInfoManager::GetCurSystemLanguage()},
      {"packagename", SDKInfoManager::GetPackageName()},
      {"sign", ""},
      {"version", SDKInfoManager::GetGameVersion()},
      {"deviceModel", engine::DeviceModel()},
      {"cpu", SDKInfoManager::GetCPUInfos()},
      {"match_quality", std::to_string(GamePrefs::GetIntValue("MatchQuality"))},
      {"channel_id", std::to_string(GetSDKChannelID())},
      {"app_channel_id", AppChannelID()},
      {"deviceOS", SDKInfoManager::GetDeviceOS()},
  };
}

// Servers expect all of these names. Values that this platform doesn't have are empty. The memory is the machine's,
// since drivers don't tell that of the graphics card.
std::vector<std::pair<std::string, std::string>> GetCltParam() {
  const LoginData& login = LoginData::Ins();
  const bool scanned = login.ScanCodeLogin == "1";  // then the account belongs to another device
  const auto& connector = Channel::Ins().mSdkConnector;
  const auto& screen = engine::Module<engine::Screen>();
  // After a scanned login the package and channel come from the login data, while version,
  // resolution and system are still this device's. "DeviceID" can fall back to a stored or drawn
  // id; "androidmac" has only the one given at launch. A screen of 1920 by 1080 becomes
  // "1920*1080".
  return {
      {"DeviceID", SDKInfoManager::GetDeviceInfo()},
      {"androidmac", LaunchValues::Of("DEVICE_ID")},
      {"Phone", engine::DeviceModel()},
      {"apkname", scanned ? login.PackageName : SDKInfoManager::GetPackageName()},
      {"apkversion", SDKInfoManager::GetGameVersion()},
      {"systemMemorySize", std::to_string(engine::MemoryMegabytes())},
      {"deviceIMEI", ""},
      {"resolution", Format("{0}*{1}", screen.width, screen.height)},
      {"deviceOS", SDKInfoManager::GetDeviceOS()},
      {"deviceOSVersion", SDKInfoManager::GetDeviceOSVersion()},
      {"deviceUDID", ""},
      {"IDFA", ""},
      {"APPUDID", ""},
      {"language", "Chinese"},
      {"channelcode", connector ? connector->GetChannelCode() : ""},
      {"packagelanguage", std::to_string(int(StringMessageLoc::GameLanguage()))},
      {"app_channel_id", AppChannelID()},
      {"channel_id", scanned ? login.CHANNEL : std::to_string(GetSDKChannelID())},
      {"reyun_deviceid", ""},
      {"IDFV", ""},
      {"AndroidID", ""},
      {"libVersion", "1.0.0"},
      {"vrdkbean", GamePrefs::GetStringValue(kServerBean)},
      {"vrdk_adsjson", ""},
  };
}

}  // namespace SDKChannelManager
