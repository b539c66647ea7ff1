#pragma once

#include "core/app/GameManager.h"

#include <optional>

// The game from its first frame to its last. Needs a running engine:
//
//   engine::Engine engine;
//   GameStartEntrance game(GameTable());
//   while (!engine.quit) game.Step();
class GameStartEntrance {
public:
  explicit GameStartEntrance(const AppTable& table);  // starts everything and enters the first stage
  void Step();                                        // one frame, as long as the clock says

  GameManager& Manager() { return *manager_; }

private:
  void OnLogoVideoPlayFinished();
  void CGVideoPlayFinished();
  void EnterGuideStage();

  std::optional<GameManager> manager_;
  double lastFrame_ = 0;
};
