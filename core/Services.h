#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"
#include "engine/terrain.h"

#include <optional>
#include <string>
#include <string_view>

// What core/, net/, ui/ and state/ ask of the folders above them. Each owner fills its slots from its register
// function; an empty slot does nothing and answers no, 0 or empty text. The folders above call each other directly.
struct Services : RunDatas<Services> {
  // Texts and screens.
  Callback<std::string(std::string_view id)> L = [](std::string_view id) { return std::string(id); };
  Callback<void(const std::string& text)> Toast;          // white, for 0.75 s
  Callback<void(const std::string& text)> Warn;           // the same in red
  Callback<void(std::uint32_t code)> ShowRefusal;         // what a server refused, in red
  Callback<void(const std::string& text)> ShowException;  // for developers, above all else
  struct Dialog {
    std::string title = {}, text = {}, ok = {};
    VoidFunctionCallback onOk = {};
    std::string cancel = {};  // empty: no such button
    VoidFunctionCallback onCancel = {};
  };
  Callback<void(const Dialog& dialog)> PushDialog;
  Callback<void(const Dialog& dialog)> LoadingShowDialog;  // while the game starts: there are no other screens yet
  Callback<void(const std::string& title, const std::string& text)> Explain;  // a long text, to be read and closed
  Callback<bool()> IsLoading;                                                 // a loading screen is shown
  Callback<void()> UpdateLoading;                                             // each frame
  Callback<void()> LoadingClearDialog;                                        // drops the dialog that waits behind it
  Callback<void()> ScreensCleared;                 // all of them were destroyed, as their scene will be
  Callback<bool()> LobbyMainVisible;               // the lobby's main screen is the one on top
  Callback<void(float delay)> ShowWaitingOverlay;  // becomes visible after `delay` seconds
  Callback<void()> HideWaitingOverlay;
  Callback<void()> SyncServerFunctionSwitchState;                         // open screens look at GlobalConfig again
  Callback<void()> RefreshScreens;                                        // open screens show their data again
  Callback<void()> Back = [] { engine::Engine::Current().quit = true; };  // closes a screen, or asks to quit

  // Features.
  Callback<bool(std::uint32_t id)> ActivityIsOpen;
  Callback<bool(int functionType)> FunctionUnlocked;
  // Asks how many to buy, or shows why that isn't possible; false if the shop doesn't sell it now.
  Callback<bool(std::uint32_t shop, std::uint32_t item)> OfferToBuy;
  Callback<bool()> InRaceBattle;
  Callback<void(bool show)> ShowBattleControls;  // everything that is drawn over a battle
  Callback<bool()> NewPlayer;                    // the account that logged in has no role yet

  // Scenery.
  // The height of the ground there, which may be a bridge or bunker; nothing where there is none.
  Callback<std::optional<float>(engine::Vec3 at, bool onBunkers, bool onJumps)> GroundHeight =
      [](engine::Vec3 at, bool, bool) -> std::optional<float> {
    const Ref<engine::Terrain> terrain = engine::Terrain::Active();
    if (!terrain) return {};
    return terrain->Height(at) + terrain->Node().Position().y;
  };
  Callback<void(bool show)> ShowGrass;

  // The launcher's web service: "host" or "host:port".
  std::function<std::string()> LauncherHost = [] { return std::string(); };

  // Story videos; the end is called in any case.
  Callback<bool()> CanSkipCGVideo = [] { return true; };
  Callback<void(std::string_view file, const VoidFunctionCallback& onEnd)> PlayVideo =
      [](std::string_view, const VoidFunctionCallback& onEnd) { onEnd(); };

  // Platform, analytics and downloads.
  Callback<void(std::string_view point, const std::string& parameter)> PointEvent;
  Callback<void(std::string_view event)> MarketEvent;  // for the advertising channels
  Callback<void()> SdkSplashFinished;
  Callback<bool()> ScreenHasHole;  // the left or right edge hides something
  Callback<int()> SdkChannelId;
  Callback<void(const std::vector<std::string>& items)> AskLocalPrices;  // the platform's store answers if it has any
  Callback<std::string()> ResourceVersionNum;
  Callback<std::string()> DownloadFolder;                                     // of resources for this version
  Callback<void(const TFunctionCallback<bool>& needed)> CheckResourceUpdate;  // answers in any case
  Callback<void()> StartResourceUpdate;
};
