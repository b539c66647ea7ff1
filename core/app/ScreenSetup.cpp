/*
 * Sets the render scale from the resolution option and the window's width, and sets it again,
 * before the window callbacks run, when the size changes.
 */
#include "base/Enum.h"
#include "base/Guard.h"
#include "core/app/GameManager.h"
#include "core/setting/GameQuality.h"
#include "engine/engine.h"
#include "engine/platform.h"
#include "engine/render/screen.h"
#include "engine/render/settings.h"

#include <algorithm>

void GameManager::InitGameScreen() {
  constexpr float kScale[] = {0.65f, 0.85f, 1};
  constexpr float kWidest = 2160;  // pixels
  const auto level = std::size_t(std::clamp(Num(GameSetting::Resolution()), 0, 2));
  const float width = float(engine::Module<engine::Screen>().width);
  // Widths beyond 2160 pixels are brought down to that first: at 3840 and level 1, 0.85 × 0.5625 ≈
  // 0.478, or 1836 pixels across.
  engine::Module<engine::RenderSettings>().scale = kScale[level] * std::min(1.0f, kWidest / width);
}

void GameManager::WatchWindow() {
  const auto& screen = engine::Module<engine::Screen>();
  const std::pair size(screen.width, screen.height);
  // windowSize_ starts as 0 × 0, so the first real size counts as a change too.
  if (std::exchange(windowSize_, size) == size) return;
  InitGameScreen();
  Guard("OnWindowChangedEvent", OnWindowChangedEvent);
}

void GameManager::SetWindowSize(bool bFullScreen) { engine::Module<engine::Desktop>().fullScreen(bFullScreen); }
