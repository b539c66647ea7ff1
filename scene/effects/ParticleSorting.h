#pragma once

#include "core/util/SceneUtil.h"
#include "scene/effects/ParticleManager.h"

// Draws an effect before or behind others of its kind. An object keeps the first layer that it gets, even if it is
// reused.
void ChangeRenderSortingLayer(const ParticleObjectRef& Particle, GameUtil::ECANVAS_SORTING_LAYER Layer);
