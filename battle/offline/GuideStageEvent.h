#pragma once

#include "battle/offline/ArenaGuideManage.h"
#include "battle/offline/GuideSkipUI.h"
#include "battle/stage/BattleStage.h"

// The tutorial battle: what a new player plays once, before they first log in. No server takes part; the stage decides
// who is hurt, and ArenaGuideManage leads through it.
//
//   scene and launch data (CDNManager) -> vehicles -> ArenaGuideManage, step by step -> login
class GuideStageEvent final : public BattleStage {
public:
  static void RegisteGuideStageEvent();  // hands this processor to its stage
  static void RegisterCommand();         // "Tutorial" of the console enters it
  static GuideStageEvent& Ins();
  static void LowerQuality();  // if the tutorial ran slowly; the lobby asks for it
  int CurGuideStep() const { return mGuideManage ? mGuideManage->CurGuideStep() : 0; }

  // What a battle server would tell of a hit, and of a vehicle's end.
  static void ExecuteHpChangeLogic(const VehicleBase& shooter, const VehicleBase& target, int NewHp);
  static void Destroy(const VehicleBase& shooter, const VehicleBase& target);

private:
  std::string Map() const override;
  void OnEnter() override;
  void OnLoadingScene() override;
  void OnSceneLoaded() override;
  void OnSceneReady() override;
  void OnSceneFailed() override;
  void OnUpdate() override;
  void OnLeave() override;

  void EnterGuideLogic();
  void PreLoadArenaUI();
  void PreLoadCallback();
  void PlayStartCGVideo();
  void OnVideoCG1EndPlayCallback();
  void OnAeranGuideEnd(const MessageObject& Msg);
  void OnAeranGuideNetSessionDisconnect();
  void ToLogin();

  std::unique_ptr<ArenaGuideManage> mGuideManage;  // while the battle is there
  std::unique_ptr<GuideSkipUI> mSkip;
  bool bInited = false, bEnding = false, bSceneFirst = false, bSlow = false;
  int mPreLoadResCount = 0;                                // still to come
  bool bManualControl = true, bRightCameraKickoff = true;  // the player's own settings, which wait
};
