/*
 * Enters the engine's component classes in the table of names, some through the register functions
 * of their subjects and some directly. The table is a module of the current engine, so an engine
 * must exist, and each new one needs this call again.
 */
#include "engine/components.h"

#include "engine/animation/clip.h"
#include "engine/audio/source.h"
#include "engine/particles/system.h"
#include "engine/physics/query.h"
#include "engine/render/renderer.h"
#include "engine/terrain.h"
#include "engine/ui/fx.h"
#include "engine/ui/tween_kinds.h"
#include "engine/ui/widget.h"

void engine::RegisterEngineComponents() {
  RegisterRenderComponents();
  RegisterParticleComponents();
  RegisterAnimationComponents();
  RegisterAudioComponents();
  RegisterComponent<BoxCollider>();
  RegisterComponent<MeshCollider>();
  RegisterComponent<Terrain>();
  RegisterComponent<Canvas>();  // other widgets come from layout files
  RegisterComponent<UIParticleLayer>();
  RegisterComponent<TweenPosition>();
}
