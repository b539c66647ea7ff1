/*
 * Computes texts that describe the program, its machine and its login channel. The edition's facts
 * come straight from Editions, while a drawn device id is kept in GamePrefs so that it outlasts a
 * restart. GetChannelName turns a login type into the text that SetParamter adds to a login.
 */
#include "platform/SDKInfoManager.h"

#include "base/Files.h"
#include "base/Format.h"
#include "base/Split.h"
#include "core/app/GameManager.h"
#include "core/setting/GamePrefs.h"
#include "platform/Editions.h"
#include "platform/halls/LaunchValues.h"
#include "rules/lobby/GameVersion.h"
#include "ui/language/StringMessageLoc.h"

#include <sys/utsname.h>

#include <algorithm>
#include <cctype>
#include <random>

namespace SDKInfoManager {
namespace {

constexpr std::string_view kDeviceId = "DeviceID";

}  // namespace

std::string GetPackageName() { return std::string(Editions::Current().package); }
std::string GetDeviceOS() { return std::string(Editions::Current().os); }

std::string GetDeviceOSVersion() {
  utsname system{};
  // The kernel's release is asked for only when the edition's system is "web"; elsewhere, or when
  // uname fails, the text is empty.
  return GetDeviceOS() == "web" && uname(&system) == 0 ? system.release : "";
}

std::string GetGameVersion() {
  return Format("{0}-{1}-{2}", GameVersion(), GameManager::SVN_VERSION, GameManager::CODE_VERSION);
}

std::string GetDeviceInfo() {
  // An id given at launch wins and isn't stored, so a stored one stays unchanged for later starts
  // without it.
  if (std::string given = LaunchValues::Of("DEVICE_ID"); !given.empty()) return given;
  std::string id = GamePrefs::GetStringValue(kDeviceId);
  if (!id.empty()) return id;
  std::random_device random;
  // 16 hexadecimal digits make 64 random bits. They are stored before returning, or the next call
  // would draw another id.
  for (int i = 0; i < 16; ++i) id += "0123456789abcdef"[random() % 16];
  GamePrefs::SetStringValue(kDeviceId, id);
  return id;
}

std::string GetCPUInfos() {
  std::string all;
  ForEachPart(GameUtil::GetStringFromFile("/proc/cpuinfo"), "\n", [&all](std::string_view line) {
    if (!line.starts_with("model name")) return;
    std::string model(Trimmed(line.substr(line.find(':') + 1)));
    std::ranges::transform(model, model.begin(), [](unsigned char c) { return std::toupper(c); });
    // Linux repeats the model for each logical processor, so a text that is already contained is
    // skipped: eight equal lines give one name.
    if (all.find(model) == all.npos) all += (all.empty() ? "" : ",") + model;
  });
  return all;
}

std::string GetCurSystemLanguage() { return StringMessageLoc::LanguageName(StringMessageLoc::GameLanguage()); }

std::string GetChannelName(ESDKType type) {
  using enum ESDKType;
  switch (type) {
    case PC: return "local";
    case Quick: return "tianxiang";
    case Facebook: return "FaceBook";
    case Google: return "Google";
    case Twitter: return "Twitter";
    case Naver: return "naver";
    case Guest: return "VISITOR";
    case Tarsk:
    case IOSTarskU: return "tarsku";
    case LumoSDK: return "HW_SELBRIN";
    case ZkvGlobalSDK:
    case TarskGlobal: return "android_tarskg";
    case ZkvHUAWEIGlobalSDK: return "android_huaweig";
    case ZkvTARSKUSDK: return "android_hw_tarskug";
    case ZkvGuanWangGlobalSDK: return "android_globalgwg";
    case AndroidHuaWei: return "HUAWEI";
    case Morvath: return "AndroidPlim";
    case GameCenter: return "AppleGameCenter";
    case LumoOAuth2:
    case PC360:
    case PCLenovo: return "OmvekGame";
    case PC4399: return "4399";
    case PCQQ: return "TENCENT-WEB";
    case PCShunWang: return "shunwang_3551";
    case SteamTarskUSDK: return "PCSteam";
    default: return {};
  }
}

// A type without a text, such as HotUpdate, gives an empty channel. A "channel" already in the
// login stays, since AddParamter keeps the first.
void SetParamter(SDKParamters& login, ESDKType type) { login.AddParamter("channel", GetChannelName(type)); }

}  // namespace SDKInfoManager
