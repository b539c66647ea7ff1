/*
 * Tracks for each web page of the server whether it exists and whether it has news, and opens it.
 * Ask sends the change text that the player last saw of each page, and the messages in the answer
 * go one by one through OnReceiveHelperSDKCallback into modules_. showActivitypotEntrance saves
 * the current change text as seen, which the next Ask then reports. kModules, modules_ and the
 * enum share one order, so a position in one is valid in the others.
 */
#include "lobby/helper/HelperSDKManager.h"

#include "base/Base64.h"
#include "base/Format.h"
#include "base/JsonText.h"
#include "base/Number.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/GameSetting.h"
#include "core/setting/PageVolume.h"
#include "core/state/GlobalDatas.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/ResolveHost.h"
#include "platform/WebPage.h"
#include "state/lobby/CustomParams.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/login/LoginData.h"

#include <algorithm>

namespace {

// In the order of HelperSDKModule.
constexpr struct {
  // key names the page in requests, in "Entrance" messages and in the saved setting; mark is the
  // event that reports its news; page is its path on the launcher's host.
  std::string_view key, mark, page;
} kModules[] = {
    {"activity", "activitypot", "activity/index.html"},
    {"spread", "pot", "pull/index.html"},
    {"tactic", "gonglvspot", "sdk/index.html"},
    {"club", "clubpot", "sdk/club.html"},
};

// A message names its event, or has its number in this list.
constexpr std::string_view kEvents[] = {"activitypot", "Entrance", "MusicVolume", "gonglvspot", "pot", "clubpot"};

std::string EventOf(const nlohmann::ordered_json& message) {
  const std::string event = JsonText::Text(message, "EventType");
  const auto number = ReadNumber<std::size_t>(event);
  // "2" becomes "MusicVolume"; "9" is past the end and stays as it is, like a name.
  return number && *number < std::size(kEvents) ? std::string(kEvents[*number]) : event;
}

std::string SeenKey(std::string_view module) {
  // The Uid keeps accounts on one device apart: for Uid 77 and the club the key is
  // 77_HelperPageSeen_club.
  return Format("{0}_HelperPageSeen_{1}", GlobalDatas::Datas().Uid, module);
}

bool SwitchedOff() {
  constexpr std::uint32_t kHelperPages = 6;
  return !CustomParams::Ins().Allows(kHelperPages);
}

}  // namespace

void HelperSDKManager::Ask() {
  nlohmann::ordered_json seen;
  for (const auto& module : kModules) seen[std::string(module.key)] = GamePrefs::GetStringValue(SeenKey(module.key));
  // The handler for failures is empty, so the states of the last answer stay in place.
  EngineWebRequestUtil{.methodType = WebRequestMethodType::Post, .Timeout = 20}.GetHttpContent(
      ResolveHost::LauncherUrl("/helper"), JsonText::Dump(seen),
      [](const auto& answer) {
        const auto json = JsonText::Object(answer.Value);
        if (const auto messages = json.find("messages"); messages != json.end())
          for (const auto& message : *messages) Ins().OnReceiveHelperSDKCallback(JsonText::Dump(message));
      },
      {});
}

void HelperSDKManager::OnReceiveHelperSDKCallback(const std::string& msg) {
  const auto json = JsonText::Object(msg);
  const std::string event = EventOf(json);
  if (event == "Entrance") {  // one module per message
    // {"EventType":"Entrance","club":true} sets there for Club. If a message held several keys,
    // the first in the order of kModules would count.
    const auto module = std::ranges::find_if(kModules, [&json](const auto& one) { return json.contains(one.key); });
    if (module != std::end(kModules))
      modules_[std::size_t(module - kModules)].there = JsonText::Flag(json, module->key);
  } else if (!json.contains(event)) {
    // Other events carry their value under their own name. Without it the message is dropped, so
    // that a missing value isn't taken for false.
    return;
  } else if (event == "MusicVolume") {  // of the game: false while a page plays sounds
    // The rate has to be set before the game's volume is worked out again.
    PageVolume::Ins().rate = JsonText::Flag(json, event) ? 1 : 0;
    GameSetting::UpdateMusicVolume();
  } else if (const auto module = std::ranges::find(kModules, event, [](const auto& one) { return one.mark; });
             module != std::end(kModules)) {
    // The distance from the start of the table is the enum's value: "gonglvspot" is found at 2,
    // which is Tactic.
    Module& state = modules_[std::size_t(module - kModules)];
    state.marked = JsonText::Flag(json, event);
    state.change = JsonText::Text(json, "change");
  }
}

void HelperSDKManager::HelperShare(std::span<const std::uint8_t> jpeg,
                                   Callback<void(const std::string& refused)> done) {
  // The picture is copied and encoded before the request starts, so the caller's buffer may go
  // once this returns.
  const std::string bytes(jpeg.begin(), jpeg.end());
  EngineWebRequestUtil{.methodType = WebRequestMethodType::Post, .Timeout = 30}.GetHttpContent(
      ResolveHost::LauncherUrl("/share"),
      JsonText::Dump({{"login_data", LoginDataDepot::Ins().Login_data}, {"picture", ToBase64(bytes)}}),
      [done](const auto& answer) { done(JsonText::Text(JsonText::Object(answer.Value), "error")); },
      [done](const auto&) { done("ID_Share_SaveFailed"); });
}

bool HelperSDKManager::IsThere(HelperSDKModule module) const { return modules_[module].there && !SwitchedOff(); }

bool HelperSDKManager::IsNew(HelperSDKModule module) const {
  // The mark itself is kept, so news that came during the first steps shows when they are
  // finished.
  return modules_[module].marked && GuideDatas::IsFinished();
}

void HelperSDKManager::showActivitypotEntrance(HelperSDKModule module) {
  modules_[module].marked = false;
  GamePrefs::SetStringValue(SeenKey(kModules[module].key), modules_[module].change);
  OpenWebPage(ResolveHost::LauncherUrl("/" + std::string(kModules[module].page)));
}
