#pragma once

#include "base/Param.h"
#include "core/app/ISubsystem.h"
#include "core/stage/IStage.h"

#include <vector>

// The stack of stages. A switch empties it and starts a new base (login, lobby); a push lays a stage over the others,
// which are left but not destroyed, and get no frame steps until a switch removes them.
class StageSubsystem final : public ISubsystem {
public:
  static void EnterLoginStage(bool IsFromBattleGuideFinished);
  static void EnterDepotStage();
  static void EnterArenaStage();
  static void EnterGuideStage();
  static void EnterRunMapStage();
  static void EnterReplaceDepotStage();

  // The stage objects live for the whole run, so processors can fill their callbacks before anything else starts.
  static ::LoginStage& LoginStage();
  static IStage& DepotStage();
  static IStage& ArenaStage();
  static IStage& GuideStage();
  static IStage& RunMapStage();
  static IStage& ReplaceDepotStage();

  static StageType CurStateType();  // of the stage last switched to or pushed
  static bool IsGuideStage() { return CurStateType() == StageType_Guide; }
  // Posts an event of the tutorial battle; outside of it, nothing.
  static void ProcessGuideMessage(std::uint32_t Command, Param Obj = {});

  void SwitchStage(IStage& Stage);
  void PushStage(IStage& Stage);
  IStage* GetActivedStage() const { return stages_.empty() ? nullptr : stages_.back(); }
  StageType GetCurStageType() const { return stages_.empty() ? StageType_None : stages_.back()->GetStageType(); }
  StageType GetLastStageType() const { return lastType_; }

  void Update() override;
  void LateUpdate() override;
  void OnApplicationPause(bool pause) override;
  void OnApplicationFocus(bool focus) override;

private:
  void Leave(IStage& stage, StageType next, bool destroy);
  void Enter(IStage& stage);

  std::vector<IStage*> stages_;  // the last one is active
  StageType lastType_ = StageType_None;
};
