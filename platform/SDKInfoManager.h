#pragma once

#include "platform/SDKParamters.h"

#include <cstdint>
#include <string>

// The kinds of channels through which players log in; servers identify each by a text.
enum class ESDKType : std::int32_t {
  PC,
  Quick,
  Facebook,
  Google,
  Twitter,
  Naver,
  Guest,
  Tarsk,
  LumoSDK,
  ZkvGlobalSDK,
  ZkvHUAWEIGlobalSDK,
  ZkvTARSKUSDK,
  ZkvGuanWangGlobalSDK,
  TarskGlobal,
  AndroidHuaWei,
  Morvath,
  GameCenter,
  IOSTarskU,
  HotUpdate,
  WvntSDK,
  VrdkSDK,
  HelperSDK,
  LeBianSDK,
  SamsungSceneSDK,
  JPushSDK,
  ZkvVrdkSDK,
  ZkvLeBianSDK,
  ObbMinPackage,
  RedMagicSDK,
  VivoVGBSDK,
  Common,
  Gradle,
  Bugly,
  DidodaAppsFlyer,
  DidodaFacebook,
  DidodaFireBase,
  LumoOAuth2,
  PC4399,
  PCQQ,
  PC360,
  PCShunWang,
  ReYun,
  PCLenovo,
  TopOnSDK,
  MarketSDK,
  SteamTarskUSDK,
};

// What servers are told about this program and its machine.
namespace SDKInfoManager {

std::string GetPackageName();
std::string GetGameVersion();  // name, version and code in one text
std::string GetDeviceInfo();   // random, chosen at the first start: it only distinguishes machines
std::string GetDeviceOS();
std::string GetDeviceOSVersion();    // only game halls' servers get it
std::string GetCPUInfos();           // the models of its processors, parted by ","
std::string GetCurSystemLanguage();  // the game's, by name
std::string GetChannelName(ESDKType type);

// Completes what a channel's login sends.
void SetParamter(SDKParamters& login, ESDKType type);

}  // namespace SDKInfoManager
