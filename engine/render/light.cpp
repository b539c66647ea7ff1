/*
 * Lists lights with the frame builder while they are enabled; a new one goes to the end, so the
 * list keeps the order of enabling.
 */
#include "engine/render/light.h"

#include "engine/engine.h"
#include "engine/render/build_list.h"

namespace engine {

void DirectionalLight::OnEnable() { Module<FrameBuilder>().suns.push_back(this); }
void DirectionalLight::OnDisable() { std::erase(Module<FrameBuilder>().suns, this); }

void PointLightSource::OnEnable() { Module<FrameBuilder>().lamps.push_back(this); }
void PointLightSource::OnDisable() { std::erase(Module<FrameBuilder>().lamps, this); }

}  // namespace engine
