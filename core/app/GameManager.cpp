/*
 * Starts the game's systems from an AppTable, drives them each frame and shuts them down. Start
 * creates the subsystems before the managers and then registers Update and LateUpdate with the
 * engine. Calls to running systems go through Walk, which wraps each one in a Guard under that
 * system's name. sManager points to the running game; the static functions that reach all managers
 * do nothing without it.
 */
#include "core/app/GameManager.h"

#include "base/Guard.h"
#include "core/Services.h"
#include "core/app/FrameClock.h"
#include "core/app/FrameRate.h"
#include "core/app/LobbyWatches.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/GameSetting.h"
#include "core/util/EngineThreadQueue.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/several.h"

#include <stdexcept>

namespace {

void RunSteps(std::span<const AppStep> steps) {
  for (const AppStep& step : steps) Guard(step.name, step.run);
}

// Creates the systems of one kind. Those that fail to start are reported and left out.
template <class Base> void Create(std::span<const SystemRow<Base>> rows, Registry<Base>& registry,
                                  GameManager* Base::* manager, GameManager* game) {
  for (const SystemRow<Base>& row : rows)
    Guard(row.name, [&] {
      // SystemName and the manager pointer are set before Init, so Init may use them. Add comes
      // last: if Init throws, the system is never registered and its unique_ptr destroys it.
      auto system = row.create();
      system->SystemName = row.name;
      (*system).*manager = game;
      system->Init();
      registry.Add(row.index(), std::move(system));
    });
}

template <class Base, class F> void Walk(const Registry<Base>& registry, F step) {
  for (Base* system : registry.InOrder()) Guard(system->SystemName, [&] { step(*system); });
}

}  // namespace

GameManager::GameManager(const AppTable& table) {
  // Thrown before sManager is changed. The destructor doesn't run for an object whose constructor
  // threw, so the running game keeps its pointer.
  if (sManager) throw std::logic_error("the game runs already");
  engine::PerEngine(sManager);
  sManager = this;
  Start(table);
}

GameManager::~GameManager() {
  // Quit has to come first, as it still walks both registries, and sManager is cleared last
  // because DestroyCleanUpManagerDatas tests it. The managers, created after the subsystems, go
  // before them.
  Quit();
  managers_.Clear();
  subsystems_.Clear();
  sManager = nullptr;
}

void GameManager::Start(const AppTable& table) {
  FrameClock::Ins();  // starts the clock
  RunSteps(table.before);
  Create(table.subsystems, subsystems_, &ISubsystem::Manager, this);
  Create(table.managers, managers_, &IManagerSystem::GManager, this);
  UpdateGameTargetFps(StageType_None);
  RunSteps(table.after);
  auto& engine = engine::Engine::Current();
  engine.At(engine::Phase::Update, {this, &GameManager::Update});
  engine.At(engine::Phase::Late, {this, &GameManager::LateUpdate});
}

void GameManager::Update() {
  FrameRate::Ins().NextFrame();
  WatchWindow();
  // The clock steps before the systems are updated, so that they read the time of this frame and
  // not of the last one.
  FrameClock::Ins().NextFrame();
  WatchFocus();
  Guard("ResourceUpdateWatch", [] { ResourceUpdateWatch::Ins().NextFrame(); });
  Walk(subsystems_, [](ISubsystem& system) { system.Update(); });
  const float delta = engine::Time().smoothDelta;
  // Managers follow the subsystems. EnableUpdate is asked anew each frame, so a manager can pause
  // and resume its own updates.
  Walk(managers_, [delta](IManagerSystem& system) {
    if (system.EnableUpdate()) system.OnUpdate(delta);
  });
  FrameClock::Ins().UpdateShaders();
  Guard("Back", [this] { WatchBackKey(); });
  Guard("SlowFrameWatch", [] { SlowFrameWatch::Ins().NextFrame(); });
}

void GameManager::WatchBackKey() {
  constexpr int kF11 = engine::key::F1 + 10;
  const auto& input = engine::Module<engine::Input>();
  if (input.Pressed(kF11)) GameSetting::SetEnabledFullScreen(!GameSetting::EnabledFullScreen());
  if (!input.Released(engine::key::Escape)) return;
  // More than half a second must pass between two accepted releases. After one at 10.0 s, one at
  // 10.4 s is ignored and leaves backKeyTime_ alone, so one at 10.6 s counts again.
  if (RealtimeSinceStartup() - backKeyTime_ <= 0.5) return;
  backKeyTime_ = RealtimeSinceStartup();
  Services::Ins().Back();
}

void GameManager::LateUpdate() {
  Walk(subsystems_, [](ISubsystem& system) { system.LateUpdate(); });
}

bool GameManager::IsAdjustBattleGuideToLoginAfter() {
  const int channel = Services::Ins().SdkChannelId();
  return channel == 11 || channel == 18;
}
bool GameManager::IsNeedEnterGuideStage() {
  const Services& services = Services::Ins();
  // As long as CanSkipCGVideo has its default, which returns true, the answer is no.
  return IsAdjustBattleGuideToLoginAfter() && !services.CanSkipCGVideo() && services.NewPlayer();
}

void GameManager::OnApplicationPause(bool pause) {
  FrameClock::Ins().Wake();
  Walk(subsystems_, [pause](ISubsystem& system) { system.OnApplicationPause(pause); });
}

void GameManager::WatchFocus() {
  const bool focus = engine::Module<engine::Input>().Focused();
  // exchange stores the new state and returns the old one, so the systems hear of a change once
  // instead of in every frame.
  if (std::exchange(focused_, focus) == focus) return;
  Walk(subsystems_, [focus](ISubsystem& system) { system.OnApplicationFocus(focus); });
}

void GameManager::Quit() {
  // The preferences are saved before the systems hear of the end. DestroyClearUp then reaches the
  // managers while they all still exist; the destructor removes them afterwards.
  GamePrefs::SaveGamePrefs();
  Walk(subsystems_, [](ISubsystem& system) { system.OnApplicationQuit(); });
  DestroyCleanUpManagerDatas();
  EngineThreadQueue::Ins().Dispose();
}

void GameManager::SwitchSceneClearManagerDatas() {
  if (sManager) Walk(sManager->managers_, [](IManagerSystem& system) { system.SwitchSceneClearData(); });
}
void GameManager::BroadcastManagerReceiveDepotServerDataFinish() {
  if (sManager) Walk(sManager->managers_, [](IManagerSystem& system) { system.OnSyncReceiveDepotServerDataFinish(); });
}
void GameManager::DestroyCleanUpManagerDatas() {
  if (sManager) Walk(sManager->managers_, [](IManagerSystem& system) { system.DestroyClearUp(); });
}
