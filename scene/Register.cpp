/*
 * Registers the scene components with the engine, then fills two hooks in Services that lead to
 * GrassLOD and GameActor, so that code using them needs no scene header.
 */
#include "scene/Register.h"

#include "core/Services.h"
#include "scene/AsynSceneLoading.h"
#include "scene/DepotSceneSwitcher.h"
#include "scene/EnvorimentSetter.h"
#include "scene/GameActor.h"
#include "scene/camera/CameraHelper.h"
#include "scene/effects/ParticleMaterialTextureDesc.h"
#include "scene/effects/ParticleQuality.h"
#include "scene/scenery/BunkerBroken.h"
#include "scene/scenery/CornfieldActive.h"
#include "scene/scenery/ElectricWireObjDestroy.h"
#include "scene/scenery/GrassLOD.h"
#include "scene/scenery/RenderBatching.h"
#include "scene/scenery/StaticDynamicMeshHolder.h"
#include "scene/terrain/HexagonTerrain.h"

void RegisterScene() {
  engine::RegisterComponent<AsynSceneLoading>();
  engine::RegisterComponent<EnvorimentSetter>();
  engine::RegisterComponent<NightfVisionSetter>();
  engine::RegisterComponent<RotateToCamera>();
  engine::RegisterComponent<DepotSceneSwitcher>();
  engine::RegisterComponent<StaticDynamicMeshHolder>();
  engine::RegisterComponent<GrassLOD>();
  engine::RegisterComponent<HexagonTerrain>();
  engine::RegisterComponent<BunkerBroken>();
  engine::RegisterComponent<ElectricWireObjDestroy>();
  engine::RegisterComponent<CornfieldActive>();
  engine::RegisterComponent<CornfieldBurnActive>();
  engine::RegisterComponent<ParticleQuality>();
  engine::RegisterComponent<ParticleMaterialTextureDesc>();
  RegisterRenderBatching();
  Services::Ins().ShowGrass = &GrassLOD::ShowGrass;
  // Turns the bool and output parameter of SampleTerrainHeight into an optional. The caller gets
  // nullopt when there is neither a surface hit nor an active terrain, so the initial 0 can't be
  // mistaken for a measured height; a real height of 0 still arrives as a value.
  Services::Ins().GroundHeight = [](engine::Vec3 at, bool onBunkers, bool onJumps) {
    float height = 0;
    return GameActor::SampleTerrainHeight(at, height, 0, onBunkers, onJumps) ? std::optional(height) : std::nullopt;
  };
}
