#pragma once

#include "base/Callback.h"
#include "core/stage/StageType.h"

// Which events a stage's processor handles. Empty callbacks are skipped.
struct StageEvent {
  TFunctionCallback<StageType> CreateStageEvent = {};   // the type of the stage before
  TFunctionCallback<StageType> DestoryStageEvent = {};  // the type of the stage to come
  TFunctionCallback<StageType> EnterStageEvent = {};
  TFunctionCallback<StageType> LeaveStageEvent = {};
  VoidFunctionCallback StageUpdateEvent = {};
  VoidFunctionCallback StageLateUpdateEvent = {};
  TFunctionCallback<bool> StageApplicationPauseEvent = {};
  TFunctionCallback<bool> StageApplicationFocusEvent = {};
};

// One of the game's six stages. It has no logic of its own: that is in the processor which filled its callbacks.
class IStage : public Tracked {
public:
  explicit IStage(StageType type) : type_(type) {}
  StageType GetStageType() const { return type_; }
  void SetStageEvent(StageEvent events) { events_ = std::move(events); }
  const StageEvent& Events() const { return events_; }

private:
  StageType type_;
  StageEvent events_;
};

class LoginStage : public IStage {
public:
  LoginStage() : IStage(StageType_Login) {}
  bool IsFromBattleGuideFinished = false;  // entered from the end of the tutorial battle
};
