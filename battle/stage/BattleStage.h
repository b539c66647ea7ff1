#pragma once

#include "battle/arena/GameArenaManager.h"
#include "core/stage/IStageEventProcessor.h"

class IStage;

// What the stages of battles share: a world for each visit, its frames, the battle's messages, and the way to its
// scene.
//
//   class MineStageEvent final : public BattleStage {
//     void OnSceneReady() override;  // make vehicles, or tell the server that this client is there
//   };
//   engine::Module<MineStageEvent>().Serve(StageSubsystem::GuideStage());
class BattleStage : public IStageEventProcessor {
public:
  void Serve(IStage& stage);                                              // from now on
  std::unique_ptr<GameArenaManager> mVehicleManager;                      // of the last visit; null before the first
  bool IsSceneReady() const { return sceneReady_; }                       // it isn't being loaded
  static void PlayBGMMusic(std::string_view fallback = "battleground2");  // of the map

protected:
  virtual void OnCreate() {}
  virtual void OnEnter() {}         // the world is new, and its scene is being loaded
  virtual void OnSceneReady() = 0;  // roots, scenery and camera effects exist
  virtual void OnSceneFailed();     // the lobby comes instead
  virtual void OnLeave() {}         // the world has been destroyed
  virtual void OnDestroy() {}
  void PrepareScene();  // leads to OnSceneReady

  // For the journal. `what`: "Start", "Finished" or "Failed".
  virtual void ReportScene(const std::string& scene, std::string_view what) const;

  // For a stage that begins before the game's tables are loaded.
  virtual std::string Map() const;  // the scene
  virtual void OnLoadingScene();    // it covers the change: shows the loading screen
  virtual void OnSceneLoaded() { PrepareScene(); }
  virtual void OnUpdate() { mVehicleManager->UpdateVehicleManager(); }

private:
  void Enter();
  void Leave();
  void SceneLoads(const MessageObject& Msg);
  void SceneLoaded(const MessageObject& Msg);
  void SceneFailed(const MessageObject& Msg);
  bool sceneReady_ = false;
};
