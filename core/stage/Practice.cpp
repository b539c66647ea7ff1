/*
 * Tells from the current stage type whether the player is practising or in battle, and leads
 * practice back to the lobby.
 */
#include "core/stage/Practice.h"

#include "core/stage/StageSubsystem.h"

bool IsPractising() {
  const StageType stage = StageSubsystem::CurStateType();
  return stage == StageType_RunMap || stage == StageType_Guide;
}
void LeavePractice() {
  if (IsPractising()) StageSubsystem::EnterDepotStage();
}
bool HasLeftLobby() { return StageSubsystem::CurStateType() == StageType_Arena || IsPractising(); }
