#include "lobby/guide/FunctionGuideSubsystem.h"

#include "core/app/GameManager.h"
#include "lobby/GuideDatas.h"
#include "tables/rows_guide.h"
#include "tables/store.h"

#include <algorithm>

bool FunctionGuideSubsystem::IsFunctionGuideFinish() { return GuideDatas::Ins().ServerSyncGuideStep == kEnd; }

const StdFunctionGuideStep* FunctionGuideSubsystem::GetFunctionGuideStep(std::uint32_t stepId) {
  return GetMetaData<StdFunctionGuideStep>(stepId);
}

bool FunctionGuideSubsystem::CanUseCompoentCheck(const StdFunctionGuideStep* step) {
  return step && GetMetaData<StdFunctionGuidePath>(step->self_component_id);
}

bool FunctionGuideSubsystem::IsShowSkip(std::uint32_t stepId) {
  const StdFunctionGuideStep* step = stepId ? GetFunctionGuideStep(stepId) : nullptr;
  constexpr int kDialogue = 1;
  return step && step->etype != kDialogue && step->skip == 1 && (step->skipto == 0 || step->skipto == int(kEnd));
}

float FunctionGuideSubsystem::FpsFactor() { return std::max(30 / std::max(GameManager::FPS(), 1.0f), 1.0f); }

void FunctionGuideSubsystem::SetFunctionGuide(int guideId) {
  mCurGuideData = {};
  if (const StdFunctionGuideStep* step = GetFunctionGuideStep(std::uint32_t(guideId)))
    mCurGuideData = {guideId, step->self_component_id, step->IsSub};
}
