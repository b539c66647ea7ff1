#include "battle/hud/minimap/MipmapUI.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/HudModes.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/state/GlobalDatas.h"
#include "engine/ui/arrange.h"
#include "io/input/InputSubsystem.h"
#include "scene/EnvorimentSetter.h"

void MipmapUI::Bind() {
  Ref<engine::Picture> texture;
  need("MapOutline", mMapOutline);
  need("MapTexture", texture);
  need("Item", mMapItemTemplate);
  need("CamView", mCamViewObj);
  need("Radius", mVehileRadius);
  need("MarkSmall", mMarkSmall);
  if (texture) texture->SetTexture(EnvorimentSetter::GetMapTexture());
  MapView::Ins().size = MapView::kSmall;
  InputSubsystem::RegisteKeycodeFunc('m', {*this, [this](Ref<engine::Node>) { OnClickScaleOption(); }});
}

void MipmapUI::OnClickScaleOption() {
  MapView& view = MapView::Ins();
  const bool may = HudMode::Current().largeMap && !GlobalDatas::Datas().IsLookBattle && mRoot->Active();
  if (!may && !view.Enlarged()) return;
  view.size = view.Enlarged() ? MapView::kSmall : MapView::kLarge;
  if (view.Enlarged())
    mCover.emplace(BattleCover::kStopsCamera);
  else
    mCover.reset();
  UpdateActive(mMarkSmall, !view.Enlarged());
  if (const auto outline = mMapOutline ? mMapOutline->Get<engine::Widget>() : nullptr) {
    outline->size = {view.size, view.size};
    mMapOutline->Get<engine::UIAnchor>()->ResetTrans();
  }
}

void MipmapUI::OnShow(bool shown) {
  if (!shown && MapView::Ins().Enlarged()) OnClickScaleOption();
}

void MipmapUI::Update(float) {
  UpdateVehicles();
  UpdateOwn();
}

void MipmapUI::UpdateVehicles() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || !mMapItemTemplate) return;
  std::erase_if(mMapItems, [&](const auto& entry) {
    const bool gone = !entry.second.GetVehicle() || arena->GetVehicle(entry.first) != entry.second.GetVehicle();
    if (gone) entry.second.Remove();
    return gone;
  });
  for (const auto& [id, vehicle] : arena->GetAllVehicles()) {
    auto found = mMapItems.find(id);
    if (found == mMapItems.end())
      found = mMapItems.try_emplace(id, NewUIObjectInstance(mMapItemTemplate), vehicle.get()).first;
    found->second.Update(MapView::Ins().Enlarged());
  }
}

void MipmapUI::UpdateOwn() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  UpdateActive(mCamViewObj, bool(vehicle));
  const auto weapon = vehicle ? vehicle->ActivedWeapon : nullptr;
  const float reach = weapon ? weapon->GetFireDistanceMax() : 0;
  if (mVehileRadius) mVehileRadius->Node().SetActive(reach > 0);
  if (!vehicle || !mVehileRadius || !mCamViewObj) return;
  const engine::Vec3 at = MapMarker::ToMap(vehicle->GetPosition());
  mCamViewObj->SetLocalPosition(at);
  mCamViewObj->SetLocalEuler({0, 0, -vehicle->GetCameraFollowAngle()});
  mVehileRadius->Node().SetLocalPosition(at);
  const float across = 2 * reach * MapView::Ins().size / EnvorimentSetter::GetMapSize();
  mVehileRadius->size = {across, across};
}
