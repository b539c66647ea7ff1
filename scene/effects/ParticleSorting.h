#pragma once

#include "core/util/SceneUtil.h"
#include "scene/effects/ParticleManager.h"

// Puts an effect before or behind others of its kind. The first layer that an object gets stays, whoever uses it next.
void ChangeRenderSortingLayer(const ParticleObjectRef& Particle, GameUtil::ECANVAS_SORTING_LAYER Layer);
