#pragma once

#include "app/AppTable.h"
#include "core/app/GameStartEntrance.h"
#include "engine/components.h"
#include "engine/render/build_list.h"
#include "engine/several.h"
#include "engine/ui/problems.h"
#include "engine/workers.h"
#include "net/session/NetThread.h"
#include "tests/rig/Meanings.h"

#include <gtest/gtest.h>

#include <memory>
#include <optional>

// One of several whole games that run side by side, on one thread and one clock. Needs the library `app`. What a game
// can't show (UiProblems) fails the test.
class OneGame {
public:
  OneGame() = default;
  ~OneGame() { Kill(); }
  OneGame(const OneGame&) = delete;
  OneGame& operator=(const OneGame&) = delete;

  // Runs a function in this game's context: meanwhile, everything that belongs to the current game is this game's.
  template <class F> auto In(F work) {
    struct Turn {
      engine::Aside& aside;
      explicit Turn(engine::Aside& aside) : aside(aside) { aside.Swap(); }
      ~Turn() { aside.Swap(); }
    } turn(aside_);
    return work();
  }

  // The caller runs the event loop, which serves the game's connections. `prepare` runs before the game's first step.
  template <class F> void Start(std::shared_ptr<IoLoop> loop, F prepare) {
    In([&] {
      engine_ = std::make_unique<engine::Engine>();
      engine::Module<engine::Workers>().waits = true;
      engine::Module<engine::FrameBuilder>().waits = true;
      engine::RegisterEngineComponents();
      NetThread::Ins().loop = std::move(loop);
      Meanings::CheckGame();
      prepare();
      entrance_.emplace(GameTable());
    });
  }
  void Kill() {
    if (!engine_) return;
    In([&] {
      EXPECT_EQ(engine::Module<engine::UiProblems>().Text(), "");
      entrance_.reset();
      engine_.reset();
    });
  }
  bool Running() const { return engine_ != nullptr; }
  void Step() {
    if (Running()) In([&] { entrance_->Step(); });
  }

private:
  engine::Aside aside_;
  std::unique_ptr<engine::Engine> engine_;
  std::optional<GameStartEntrance> entrance_;
};
