/*
 * Takes the game from start-up to its first stage, then steps it frame by frame. The constructor
 * scales the screen, starts the systems and picks the way in: either up to two videos and then the
 * login stage, or the guide stage, unless the tutorial battle comes after the login. Each Step
 * offers its time to the film screen before the engine.
 */
#include "core/app/GameStartEntrance.h"

#include "base/Clock.h"
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "engine/video/film_screen.h"

GameStartEntrance::GameStartEntrance(const AppTable& table) {
  GameManager::InitGameScreen();
  manager_.emplace(table);
  IStageEventProcessor::SetWindowFullScreen(true);
  OnLogoVideoPlayFinished();
  lastFrame_ = Clock::Now();  // otherwise the first frame would include the start-up
}

void GameStartEntrance::Step() {
  const double now = Clock::Now();
  const double delta = now - std::exchange(lastFrame_, now);
  // While the film screen claims the frame, the engine isn't stepped, and since lastFrame_ has
  // already moved on, that time isn't made up afterwards.
  if (!engine::Module<engine::FilmScreen>().Step(delta)) engine::Engine::Current().Step(delta);
}

void GameStartEntrance::OnLogoVideoPlayFinished() {
  Services& services = Services::Ins();
  services.SdkSplashFinished();
  if (!services.CanSkipCGVideo()) return EnterGuideStage();
  // The second video is only for players who watched the first one to its end.
  services.PlayVideo("cg1_hw.mp4", {*manager_, [this] {
                                      if (!engine::Module<engine::FilmScreen>().seen) return CGVideoPlayFinished();
                                      Services::Ins().PlayVideo("cg2_hw.mp4",
                                                                {*manager_, [this] { CGVideoPlayFinished(); }});
                                    }});
}

void GameStartEntrance::CGVideoPlayFinished() {
  Services::Ins().PointEvent("进入loading", "");
  StageSubsystem::EnterLoginStage(false);
}

void GameStartEntrance::EnterGuideStage() {
  if (GameManager::IsAdjustBattleGuideToLoginAfter()) return CGVideoPlayFinished();
  StageSubsystem::EnterGuideStage();
}
