#pragma once

#include "battle/offline/ArenaGuideManage.h"
#include "battle/offline/GuideSkipUI.h"
#include "battle/stage/BattleStage.h"

// The tutorial battle, which new players play once, before their first login. There is no server; the stage computes
// damage, and ArenaGuideManage runs the script.
//
//   scene and launch data (CDNManager) -> vehicles -> ArenaGuideManage, step by step -> login
class GuideStageEvent final : public BattleStage {
public:
  static void RegisteGuideStageEvent();  // hands this processor to its stage
  static void RegisterCommand();         // "Tutorial" of the console enters it
  static GuideStageEvent& Ins();
  static void LowerQuality();  // if the tutorial ran slowly; called by the lobby
  int CurGuideStep() const { return guideManage_ ? guideManage_->CurGuideStep() : 0; }

  // What a battle server would send for a hit, and for a destroyed vehicle. `weapon`: a row of StdEquip.
  static void ExecuteHpChangeLogic(const VehicleBase& shooter, std::int64_t weapon, const VehicleBase& target,
                                   int NewHp);
  static void Destroy(const VehicleBase& shooter, const VehicleBase& target);

private:
  std::string Map() const override;
  void OnEnter() override;
  void OnLoadingScene() override;
  void ReportScene(const std::string& scene, std::string_view what) const override;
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

  std::unique_ptr<ArenaGuideManage> guideManage_;  // during the battle
  std::unique_ptr<GuideSkipUI> skip_;
  bool inited_ = false, ending_ = false, sceneFirst_ = false, slow_ = false;
  int preLoadResCount_ = 0;  // still to come
};
