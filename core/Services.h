#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"

#include <functional>
#include <string>
#include <string_view>

// What core/ and net/ ask of the folders above them. Each owner fills its slots from its register function; until then
// the defaults do no harm. The folders above call each other directly.
struct Services : RunDatas<Services> {
  // Texts and screens.
  std::function<std::string(std::string_view id)> L = [](std::string_view id) { return std::string(id); };
  std::function<void(const std::string& text)> Toast = [](const std::string&) {};  // white, for 0.75 s
  struct Dialog {
    std::string text, ok;
    VoidFunctionCallback onOk;
    std::string cancel;  // empty: no such button
    VoidFunctionCallback onCancel;
  };
  std::function<void(const Dialog& dialog)> PushDialog = [](const Dialog&) {};
  std::function<bool()> IsLoading = [] { return false; };  // a loading screen is shown
  std::function<void()> LoadingClearDialog = [] {};        // drops the dialog that waits behind it
  std::function<void()> SyncServerFunctionSwitchState = [] {};  // open screens look at GlobalConfig again

  // Features.
  std::function<bool(std::uint32_t id)> ActivityIsOpen = [](std::uint32_t) { return false; };
  std::function<bool(int functionType)> FunctionUnlocked = [](int) { return false; };
  std::function<bool()> InRaceBattle = [] { return false; };

  // Scenery.
  std::function<void(bool show)> ShowGrass = [](bool) {};
  std::function<void()> UpdateBattleScreenEffect = [] {};  // after GameSetting changed what it reads

  std::function<void(float delay)> ShowWaitingOverlay = [](float) {};  // it becomes visible after so many seconds
  std::function<void()> HideWaitingOverlay = [] {};

  // The launcher's web service: its host name, and addresses to begin with where names can't be relied on.
  std::function<std::string()> LauncherHost = [] { return std::string(); };
  std::function<std::vector<std::string>()> LauncherFallbackIps = [] { return std::vector<std::string>(); };

  // Story videos; the end is called in any case.
  std::function<bool()> CanSkipCGVideo = [] { return true; };
  std::function<void(std::string_view file, const VoidFunctionCallback& onEnd)> PlayVideo =
      [](std::string_view, const VoidFunctionCallback& onEnd) { onEnd(); };

  // Platform and analytics.
  std::function<void(std::string_view point, const std::string& parameter)> PointEvent =
      [](std::string_view, const std::string&) {};
  std::function<void()> SdkSplashFinished = [] {};
  std::function<void()> SdkQuit = [] { engine::Engine::Current().quit = true; };
  std::function<int()> SdkChannelId = [] { return 0; };
  std::function<std::string()> ResourceVersionNum = [] { return std::string(); };
  std::function<bool()> NewPlayer = [] { return false; };  // the account that logged in has no role yet
};
