/*
 * Watches for two things in the lobby: a low frame rate, which leads to a dialog and then to lower
 * graphics quality, and new resources, which lead to a download. Both are small state machines on
 * GameManager's clock, with flags that hold back a second question or request while the first is
 * unanswered.
 */
#include "core/app/LobbyWatches.h"

#include "core/Services.h"
#include "core/app/FrameRate.h"
#include "core/app/GameManager.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/GameQuality.h"
#include "core/stage/StageSubsystem.h"
#include "engine/input.h"

#include <algorithm>

namespace {
constexpr std::string_view kLowered = "PrefsType_QualityLowered";
}

void GameManager::CalculateFPSAvg(bool isStart) { SlowFrameWatch::Ins().Start(isStart); }

void SlowFrameWatch::Start(bool on) {
  on_ = on;
  asking_ = false;
  Begin(GameManager::RealtimeSinceStartup());
}

void SlowFrameWatch::Begin(double at) {
  begin_ = at;
  sum_ = frames_ = 0;
}

void SlowFrameWatch::NextFrame() {
  const double now = GameManager::RealtimeSinceStartup();
  if (!on_) return;
  if (!engine::Module<engine::Input>().Focused()) {  // desktops slow down windows that nobody sees
    FrameRate::Ins().Reset();
    // A pause that reaches beyond now is kept; otherwise the 15 s start afresh, so frames from
    // before the loss of focus don't count.
    return Begin(std::max(begin_, now));
  }
  if (asking_ || now < begin_ || GameSetting::Quality() == EQuality_Low) return;
  if (GamePrefs::GetBoolValue(kLowered)) return;  // the player has chosen a better quality since
  sum_ += GameManager::AverageFPS();
  ++frames_;
  if (now - begin_ < 15) return;
  const double average = sum_ / frames_;
  // With a start at 100 s, the verdict falls at 115 s and, if nothing is asked, the next count
  // begins at 145 s.
  Begin(now + 30);
  const Services& services = Services::Ins();
  if (average > 20 || !services.LobbyMainVisible()) return;
  asking_ = true;
  Services::Dialog dialog;
  dialog.text = services.L("ID_QualityLowTip");
  dialog.ok = services.L("ID_OK");
  dialog.onOk = {*this, [this] {
                   asking_ = false;
                   GamePrefs::SetBoolValue(kLowered, true);
                   GameSetting::LowerQuality();
                 }};
  services.PushDialog(dialog);
}

void ResourceUpdateWatch::NextFrame() {
  if (StageSubsystem::CurStateType() != StageType_Depot) {
    found_ = false;
    return;
  }
  const Services& services = Services::Ins();
  const double now = GameManager::RealtimeSinceStartup();
  if (found_) {
    // found_ outlasts loading and covered screens, so the download starts once the main screen
    // shows; leaving the lobby drops it.
    if (services.IsLoading() || !services.LobbyMainVisible()) return;
    found_ = false;
    services.StartResourceUpdate();
  } else if (!checking_ && now >= next_) {
    checking_ = true;
    next_ = now + 20;
    services.CheckResourceUpdate({*this, [this](bool needed) {
                                    checking_ = false;
                                    found_ = needed;
                                  }});
  }
}
