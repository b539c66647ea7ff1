#pragma once

#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageType.h"

// Changes the theme of the lobby: leaves the old scene for an empty one, and enters the lobby again.
class ReplaceDepotStageEvent final : public IStageEventProcessor {
public:
  static void RegisteReplaceStageEvent();

private:
  void OnEnterReplaceStage(StageType last);
  void OnLeaveReplaceStage(StageType next);
  static void ReplaceDepotFinished(bool bNewDepot);
};
