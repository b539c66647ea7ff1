#pragma once

#include "app/AppTable.h"
#include "app/free_run.h"
#include "base/Clock.h"
#include "core/app/GameStartEntrance.h"
#include "engine/components.h"
#include "engine/engine.h"
#include "engine/render/build_list.h"
#include "engine/workers.h"

#include <functional>
#include <optional>

// The game from its first frame, without a window; `begin` starts a battle. Needs the library `app`.
//
//   WholeGame game([] { RunMapStageEvent::Enter("ProvingGround"); });
//   game.StepUntil([] { return GameArenaManager::Manager()->IsGameReady(); });
struct WholeGame {
  explicit WholeGame(std::function<void()> begin) {
    engine::Module<engine::Workers>().waits = true;
    engine::Module<engine::FrameBuilder>().waits = true;
    engine::RegisterEngineComponents();
    FirstStep::Ins().take = std::move(begin);
    entrance.emplace(GameTable());
  }
  void Step(double seconds = 1 / 30.) {
    clock.Advance(seconds);
    entrance->Step();
  }
  // False when it takes longer than 10 minutes of game time.
  bool StepUntil(const std::function<bool()>& done, const std::function<double()>& frame = [] { return 1 / 30.; }) {
    for (const double end = Clock::Now() + 600; Clock::Now() < end;) {
      if (done()) return true;
      Step(frame());
    }
    return false;
  }

  Clock::Stepped clock;
  engine::Engine engine;
  std::optional<GameStartEntrance> entrance;
};
