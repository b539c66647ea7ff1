/*
 * Renders a vehicle into a texture for a screen, using a root node and a layer of its own. The
 * texture doubles as the sign that a preview is open: the first vehicle hides the hall's one and
 * sets up view, root and shadow, and later vehicles only replace the one before. ClearPreview
 * undoes all of this, so the two have to stay in step.
 */
#include "lobby/showroom/PreviewController.h"

#include "core/util/SceneUtil.h"
#include "engine/render/renderer.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "scene/camera/DepotCameraFollow.h"

#include <utility>

using engine::Node;

void PreviewController::CreateVehiclePreview(std::shared_ptr<AVehicle> vehicle, Size size, DepotVehicle::Loaded loaded,
                                             Paints paints) {
  if (!vehicle || !vehicle->VehicleData()) return ClearPreview();
  // Compares the vehicles' data, not the objects, so another object with the same data and paints
  // changes nothing. The callback is not called then.
  if (mVehicle && mVehicle->Vehicle->VehicleData() == vehicle->VehicleData() && mPaints == paints) return;
  if (!GetTexture()) {
    DepotVehicleDatas::Ins().ShowOrHideDepotVehicle(false);
    mView.CreateRTT(size.width, size.height, int(engine::Layers(GameActor::LAYER_PREVIEW)));
    mRoot = Node::New("_PreviewVehicle_");
    if (const Ref<Node> stand = engine::Find("CamTarget")) mRoot->SetPosition(stand->Position());
    ShowShadow(true);
    mBegins = true;
  }
  mVehicle.reset();
  mPaints = std::move(paints);
  DepotVehicle::Plan plan{.Vehicle = vehicle, .Root = mRoot, .Circled = true, .Paints = mPaints};
  if (!vehicle->IsOwn())
    plan.EquipInfos = vehicle->GetProtoDefaultWeaponInfo(false);
  else
    plan.EquipInfos = vehicle->MountedWeapons();
  plan.OnVehicleLoadedCallback = {*this, [this, loaded](Ref<DepotVehicle> shown) {
                                    GameUtil::SetLayer(mRoot, GameActor::LAYER_PREVIEW);
                                    // The player may have turned the hall's vehicle to its back.
                                    const auto camera = DepotCameraFollow::Of(shown.get());
                                    // The camera is tested first, so that mBegins stays set until
                                    // there is a camera to reset. Later vehicles keep the angle
                                    // that the player has chosen.
                                    if (camera && std::exchange(mBegins, false)) camera->ResetCamaraParam();
                                    loaded(shown);
                                  }};
  mVehicle = std::make_unique<DepotVehicle>(plan);
}

// The preview shows only the shadow on the hall's stand, without which the vehicle seems to float.
void PreviewController::ShowShadow(bool alone) {
  const Ref<Node> stand = engine::Find("Level/Static/dizuo/dizuo01");
  const auto renderer = stand ? stand->GetBelow<engine::MeshRenderer>() : Ref<engine::MeshRenderer>();
  if (!renderer) return;
  if (alone) {
    // Kept to be put back by ShowShadow(false), as the renderer is about to get another material.
    mStand = renderer->SharedMaterial();
    const auto catcher = std::make_shared<engine::Material>();
    catcher->shader = "TarskWar/AlphaRenderShadow";
    catcher->queue = 3000;
    renderer->SetSharedMaterial(catcher);
  } else if (mStand) {
    renderer->SetSharedMaterial(std::exchange(mStand, nullptr));
  }
  renderer->Node().SetLayer(alone ? GameActor::LAYER_PREVIEW : GameActor::LAYER_DEFAULT);
}

void PreviewController::ClearPreview() {
  // Makes repeated calls harmless, such as one when the screen hides and another from the
  // destructor. Otherwise the second could show a vehicle that another screen has hidden.
  if (!GetTexture()) return;
  // The vehicle goes before the root under which it was built.
  mVehicle.reset();
  if (mRoot) engine::DestroyNow(mRoot);
  ShowShadow(false);
  mView.DestroyClearUp();
  DepotVehicleDatas::Ins().ShowOrHideDepotVehicle(true);
}
