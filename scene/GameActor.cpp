/*
 * Finds and prepares the objects that the 3D world shares, and answers questions of name lookup,
 * visibility and detail. Cameras, canvases and the main light are searched for on first use and
 * kept in one cache, and searched for again once their references are empty. The visibility
 * functions combine the cached camera with the state in CameraView. EnableGameCamera and
 * UpdateCameraDepthFlag do nothing until GetCachedCamera has stored a camera.
 */
#include "scene/GameActor.h"

#include "core/app/GameManager.h"
#include "core/stage/StageSubsystem.h"
#include "core/util/GameShader.h"
#include "core/util/Geometry.h"
#include "engine/audio/source.h"
#include "engine/physics/query.h"
#include "engine/render/build_list.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/ui/shown.h"
#include "resources/ResourceSubsystem.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraView.h"

#include <algorithm>

using engine::Module;
using engine::Vec3;

namespace {

struct Cached : RunDatas<Cached> {
  Ref<engine::Camera> camera;
  bool standIn = false;  // created here, until a scene has its own
  // The camera's layers after setup, which EnableGameCamera restores.
  int mask = 0;
  Ref<engine::Canvas> uiCanvas, loadingCanvas;
  Ref<engine::DirectionalLight> light;
};

// The main camera that was enabled last.
Ref<engine::Camera> FindMainCamera(const Ref<engine::Camera>& except) {
  Ref<engine::Camera> found;
  for (engine::Camera* camera : Module<engine::FrameBuilder>().cameras)
    if (camera->Node().tag == "MainCamera" && camera != except.get()) found = camera;
  return found;
}

Ref<engine::Camera> MakeCamera() {
  const auto node = engine::Node::New("Main Camera");
  node->tag = "MainCamera";
  node->Add<engine::AudioListener>();
  const auto camera = node->Add<engine::Camera>();
  camera->clear = engine::ClearMode::Color;
  return camera;
}

// Ranks lights only. White at intensity 1 gives 0.99, as the factor approximates a third.
float Brightness(const engine::DirectionalLight& light) {
  return (light.color.r + light.color.g + light.color.b) * 0.33f * light.intensity;
}

}  // namespace

// ---- GameActor: cameras and light

Ref<engine::Camera> GameActor::GetCachedCamera() {
  Cached& cached = Cached::Ins();
  if (cached.camera && !cached.standIn) return cached.camera;
  Ref<engine::Camera> found = FindMainCamera(cached.camera);
  if (!found && cached.camera) return cached.camera;
  if (cached.camera) engine::DestroyNow(&cached.camera->Node());
  cached.standIn = !found;
  if (!found) found = MakeCamera();

  // Widgets, invisible colliders and preview objects are removed from the picture; the scene's
  // other layers stay as they were.
  found->mask &= ~int(engine::Layers(LAYER_UI, LAYER_INVISIBLE, LAYER_PREVIEW));
  found->fov = CAM_FOV;
  found->near = CAM_NEAR_CLIP;
  // Far enough to see across the map: at least 2000 m for a longer side of 1000. A greater
  // distance set by the scene is kept.
  found->far = std::max(found->far, 2 * EnvorimentSetter::GetMapSize());
  cached.mask = found->mask;
  return cached.camera = found;
}

Ref<engine::Canvas> GameActor::GetUICameraByLayer(int Layer) {
  for (engine::Canvas* canvas : Module<engine::WidgetLayer>().canvases)
    if (canvas->Node().Layer() == Layer) return canvas;
  return {};
}

Ref<engine::Canvas> GameActor::GetCachedUICamera() {
  auto& canvas = Cached::Ins().uiCanvas;
  if (!canvas) canvas = GetUICameraByLayer(LAYER_UI);
  // No canvas on the UI layer yet, so one is cloned from the template. If that can't be loaded,
  // the result is empty and the next call tries again.
  if (!canvas)
    if (const auto root = ResourceSubsystem::LoadResourceSync<engine::NodeTemplate>("GUI/GuiPrefab/UIRoot"))
      canvas = engine::Clone(*root->Root())->GetBelow<engine::Canvas>(engine::Include::All);
  return canvas;
}

Ref<engine::Canvas> GameActor::GetCachedLoadingUICamera() {
  auto& canvas = Cached::Ins().loadingCanvas;
  if (!canvas) canvas = GetUICameraByLayer(LAYER_LOADING_CAMERA);
  return canvas;
}

void GameActor::UpdateCameraDepthFlag(EQuality Quality) {
  if (!Cached::Ins().camera) return;
  const StageType stage = StageSubsystem::CurStateType();
  const bool fades =
      stage != StageType_Depot && stage != StageType_Login && Quality != EQuality_Low && !CameraView::Ins().bTopview;
  GameShaderHelper::SwithShaderKeyword(fades, "WATER_FADE_ENABLED");
}

void GameActor::EnableGameCamera(bool Enable) {
  const Cached& cached = Cached::Ins();
  if (!IsOnDepotStage() || !cached.camera || cached.camera->target) return;  // a screen uses the camera for a picture
  // An empty mask draws no layers, while the camera itself stays enabled and cached.
  cached.camera->mask = Enable ? cached.mask : 0;
}

bool GameActor::IsOnDepotStage() { return StageSubsystem::CurStateType() == StageType_Depot; }

Ref<engine::DirectionalLight> GameActor::GetMainDirectionLight() {
  auto& light = Cached::Ins().light;
  if (light) return light;
  // The first light is taken unconditionally; later ones must be strictly brighter, so the earlier
  // of two equals stays.
  for (engine::DirectionalLight* sun : Module<engine::FrameBuilder>().suns)
    if (!light || Brightness(*sun) > Brightness(*light)) light = sun;
  return light;
}

// ---- GameActor: objects by name

Ref<engine::Node> GameActor::GetChildGameObject(const Ref<engine::Node>& Root, std::string_view Name) {
  if (Root)
    for (engine::Node* child : Root->Children())
      if (child->name == Name) return child;
  return {};
}

Ref<engine::Node> GameActor::GetGameObject(const Ref<engine::Node>& Root, std::string_view Name) {
  // A direct child wins over a deeper node of the same name, which the tree search might meet
  // first.
  if (Ref<engine::Node> child = GetChildGameObject(Root, Name)) return child;
  return Root ? engine::FindInTree(*Root, Name) : nullptr;
}

std::string GameActor::GetGameObjectHierarchyPath(const Ref<engine::Node>& Obj) {
  if (!Obj) return {};
  const Ref<engine::Node> parent = Obj->Parent();
  return parent ? GetGameObjectHierarchyPath(parent) + "/" + Obj->name : Obj->name;
}

// ---- GameActor: visibility

bool GameActor::IsPointVisible(Vec3 Position, bool CheckBunker) {
  const Vec3 seen = GetCachedCamera()->WorldToViewport(Position);
  // The viewport runs from 0 to 1 both ways, edges excluded; a z of 0 or less is not in front of
  // the camera.
  if (seen.x <= 0 || seen.x >= 1 || seen.y <= 0 || seen.y >= 1 || seen.z <= 0) return false;
  if (!CheckBunker) return true;
  engine::LayerMask hides = engine::Layers(LAYER_BUNKER, LAYER_BUNKER_BROKEN, LAYER_BUNKER_BROKEN_BUFF);
  // At low quality, hills don't hide a point; only cover does.
  if (GameSetting::Quality() != EQuality_Low) hides |= engine::Layers(LAYER_TERRAIN);
  const CameraView& view = CameraView::Ins();
  const bool above = view.bTopview || view.bTopViewWatch;  // walls beside the vehicle hide nothing then
  // The line normally starts at the point the camera looks at, not at the camera, so cover between
  // those two doesn't count.
  return !engine::Linecast(above ? view.CameraPosition : view.CameraTargetPosition, Position, hides);
}

float GameActor::GetCameraDistance(Vec3 Pos) {
  return GameUtil::DistanceWithoutY(Pos, CameraView::Ins().CameraTargetPosition);
}
float GameActor::GetWatchFreeCameraDistance(Vec3 Pos) {
  return GameUtil::DistanceWithoutY(Pos, CameraView::Ins().CameraPosition);
}

EVehicleViewLOD GameActor::GetDistanceViewLOD(float Distance) {
  const CameraView& view = CameraView::Ins();
  // Zooming in extends the limits and a helicopter shortens them. Plain limits are 30 and 60 m;
  // zoomed they are 75 and 150, and with both factors 49.5 and 99. A distance exactly on a limit
  // gets the lower detail.
  const float reach = (view.CameraKickoff() ? 2.5f : 1) * (view.bHelicopter ? 0.66f : 1);
  return Distance < 30 * reach ? ViewLOD_0 : Distance < 60 * reach ? ViewLOD_1 : ViewLOD_2;
}

// At a target of 60 frames a second, 0.5 becomes 1. It uses the target rate, not the measured one.
float GameActor::ScaleFactor(float Factor) { return float(GameManager::TARGET_FPS()) * Factor / 30; }
