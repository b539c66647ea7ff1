/*
 * Registers the scene's two component types with the engine, by type.
 */
#include "scene/components.h"

#include "scene/EnvorimentSetter.h"

void RegisterSceneComponents() {
  engine::RegisterComponent<EnvorimentSetter>();
  engine::RegisterComponent<NightfVisionSetter>();
}
