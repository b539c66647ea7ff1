#pragma once

#include "core/stage/IStageEventProcessor.h"

// What battle servers say about the map: trees that others felled, cover that was hit and broke. For the stages of
// battles: RegisteStageEvents(SceneryMessages()).
std::span<const StageMessage> SceneryMessages();
