#pragma once

#include "base/Callback.h"
#include "core/app/AppTable.h"
#include "core/app/Registry.h"
#include "core/stage/StageType.h"

// The running game: starts the systems of an AppTable in order, steps them each frame, and hands them out by class.
// GameStartEntrance makes the one that there is.
class GameManager final : public Tracked {
public:
  explicit GameManager(const AppTable& table);
  ~GameManager() override;
  GameManager(const GameManager&) = delete;
  GameManager& operator=(const GameManager&) = delete;
  static GameManager* Manager() { return sManager; }

  // By exact class; null when it isn't there (yet). What they return lives until exit.
  template <class T> static T* GetSubsystem() { return sManager ? sManager->subsystems_.template Find<T>() : nullptr; }

  static constexpr std::string_view RESOURCE_VERSION = "3.0", CODE_VERSION = "1442970", SVN_VERSION = CODE_VERSION;

  // Clocks: seconds, the same within a frame.
  static double RealtimeSinceStartup();
  static float RealDeltaTime();
  static float ShaderGameTime();
  static void ClearGameTime();

  // Frame rate. FPS and AverageFPS are 0.5 above the measured value, so that truncating them rounds.
  static int TARGET_FPS();
  static void UpdateGameTargetFps(StageType TargetStage);
  static void StartRecordFps();
  static void StopRecordFps();
  static float FPS();
  static float AverageFPS();
  static void CalculateFPSAvg(bool isStart);  // proposes low graphics when the lobby is slow

  // Walks over the manager systems.
  static void SwitchSceneClearManagerDatas();
  static void BroadcastManagerReceiveDepotServerDataFinish();
  static void DestroyCleanUpManagerDatas();

  // Screen: the pictures' resolution follows from the window's size and the options.
  static void InitGameScreen();
  static void SetWindowSize(bool bFullScreen);
  static constinit inline VoidFunctionCallback OnWindowChangedEvent;

  // Loads the configuration tables, unless they are loaded.
  static void InitProtoDataManager(VoidFunctionCallback ready);

  // Whether new players fight the tutorial battle after the login instead of before it, and whether this one is due.
  static bool IsAdjustBattleGuideToLoginAfter();
  static bool IsNeedEnterGuideStage();

  void OnApplicationPause(bool pause);

  // ---- Nothing in the game calls what follows.
  template <class T> static T* GetManagerSystem() {
    return sManager ? sManager->managers_.template Find<T>() : nullptr;
  }
  static float SystemDeltaTime();

private:
  void Start(const AppTable& table);
  void Update();
  void LateUpdate();
  void Quit();
  void WatchWindow();
  void WatchBackKey();
  void WatchFocus();

  static constinit inline GameManager* sManager = nullptr;
  Registry<ISubsystem> subsystems_;
  Registry<IManagerSystem> managers_;
  std::pair<int, int> windowSize_{};
  double backKeyTime_ = 0;
  bool focused_ = true;
};
