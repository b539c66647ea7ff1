/*
 * Draws one vehicle on the map. The icon is picked once, when the item is made; after that each
 * update asks whether the player may see the vehicle, and only then moves the marker, turns the
 * arrow and sets the colour. The rule for visibility is static, so that the map can ask it for
 * names as well. Layer and colour both look first at whether the vehicle is destroyed, then at
 * whether the camera follows it, and only then at its side.
 */
#include "battle/hud/minimap/MipMapItem.h"

#include "battle/arena/SpecialBattle.h"
#include "battle/hud/HudModes.h"
#include "battle/hud/parts/AimedEnemy.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/visual/SideColors.h"
#include "core/state/ArenaMatch.h"
#include "ui/binding.h"

#include <algorithm>

namespace {

using enum EVehicleType;
constexpr std::pair<EVehicleType, const char*> kIcons[] = {
    {Vehicle_Helicopter, "tp_map_zaiju3"}, {Vehicle_Vavova, "tp_map_zaiju2"},
    {Vehicle_GunTurret, "tp_map_jipaota"}, {Vehicle_MachineGunTurret, "tp_map_jiqiangta"},
    {Vehicle_Roadblock, "tp_map_luzhang"}, {Vehicle_EscortCar, "tp_map_husongche"},
    {Vehicle_Artillery, "tp_map_zaiju8"},  {Vehicle_Blockhouse, "tp_zc_duilei2"},
};

const char* IconOf(const VehicleBase& vehicle) {
  // The table has the blockhouse icon of the player's side, so only one of the other side needs
  // the exception below. A type without an entry gets the general icon.
  const auto* found = std::ranges::find(kIcons, vehicle.GetVehicleType(), &std::pair<EVehicleType, const char*>::first);
  if (found == std::end(kIcons)) return "tp_map_zaiju1";
  return vehicle.GetVehicleType() == Vehicle_Blockhouse && !vehicle.IsTeam() ? "tp_zc_duilei1" : found->second;
}

}  // namespace

MipMapItem::MipMapItem(const Ref<engine::Node>& instance, const Ref<VehicleBase>& vehicle)
    : uiObj_(instance),
      arrow_(UIBinding::GetUIGameObject(instance, "ItemFlag")),
      vehicle_(vehicle),
      marker_(instance->Add<MapMarker>()),
      icon_(UIBinding::GetUIComponet<engine::Sprite>(instance, "Icon")),
      heading_(UIBinding::GetUIComponet<engine::Sprite>(instance, "ItemFlag")),
      name_(UIBinding::GetUIComponet<engine::Label>(instance, "ItemName")) {
  UISetters::UpdateSprite(icon_, IconOf(*vehicle));
  UISetters::UpdateActive(arrow_, vehicle->GetVehicleType() != Vehicle_Blockhouse);
}

// The first match decides: a destroyed vehicle lies with the wrecks even while the camera still
// follows it.
MipMapItem::Layer MipMapItem::DrawnIn() const {
  return vehicle_->IsDie()             ? Layer::Wreck
         : vehicle_->IsCameraFocused() ? Layer::Followed
         : vehicle_->IsTeam()          ? Layer::Teammate
                                       : Layer::Enemy;
}

// Must be called before the item is erased, since the item has no destructor that would take its
// node off the map.
void MipMapItem::Remove() const { engine::DestroyNow(uiObj_); }

bool MipMapItem::IsShown(const VehicleBase& vehicle) {
  const HudMode::Enemies rule = HudMode::Current().enemiesOnMap;
  // In this mode the return below is final for other vehicles, so even teammates are left out
  // unless they are the target or one of the listed types.
  if (rule == HudMode::kBuildings && !vehicle.IsLocalVehicle() && !vehicle.IsCameraFocused()) {
    const EVehicleType type = vehicle.GetVehicleType();
    return vehicle.GetVehicleID() == SpecialBattle::Ins().target || type == Vehicle_GunTurret ||
           type == Vehicle_MachineGunTurret || type == Vehicle_Roadblock || type == Vehicle_EscortCar;
  }
  const bool isBase = vehicle.GetVehicleType() == Vehicle_Blockhouse;  // bases are always visible
  if (vehicle.IsTeam() || vehicle.IsLocalVehicle() || rule == HudMode::kAll || isBase) return true;
  // An aimed enemy shows even in grass, because this returns before the tests below.
  if (rule == HudMode::kAimed) return vehicle.IsFreeView || AimedEnemy().get() == &vehicle;
  // Grass outweighs both AntiLight and a teammate's sighting, so this has to come before them.
  if (vehicle.VehicleScenery::HideInGrassViewFlag) return false;
  // A teammate sees it, and it is near enough for the player to be shown it in the world, too.
  return vehicle.AntiLight || (vehicle.EnemyTeamViewFlag > 0 && vehicle.GetVehicleView() == View_InView);
}

engine::Color MipMapItem::Color() const {
  constexpr engine::Color kOwn{1, 215 / 255.f, 0, 1}, kCompanion{0.2f, 0.85f, 0.25f, 1}, kDead{0.5f, 0.5f, 0.5f, 0.8f};
  if (vehicle_->IsDie()) return kDead;
  if (vehicle_->IsCameraFocused()) return kOwn;
  // The colours by type further down are for the rest: a roadblock for which this holds is green,
  // not red.
  if (vehicle_->IsTeamId()) return kCompanion;
  constexpr engine::Color kTurret{1, 70 / 255.f, 40 / 255.f, 1}, kRoadblock{1, 0, 0, 1},
      kConvoy{52 / 255.f, 243 / 255.f, 10 / 255.f, 1};
  const EVehicleType type = vehicle_->GetVehicleType();
  if (type == Vehicle_Blockhouse) return {1, 1, 1, 1};  // its icon has the colour of its side
  if (type == Vehicle_Roadblock) return kRoadblock;
  if (type == Vehicle_EscortCar) return kConvoy;
  const bool turret = type == Vehicle_GunTurret || type == Vehicle_MachineGunTurret;
  if (turret && ArenaMatch::Ins().BattleMode == EBattleMode::EBattleModePVEEscort) return kTurret;
  return SideColorOf(*vehicle_);
}

void MipMapItem::Update() {
  if (!vehicle_ || !uiObj_) return;
  const bool shown = IsShown(*vehicle_);
  uiObj_->SetActive(shown);
  // A hidden item keeps its old place and colour. Both are renewed in the same call that shows it
  // again.
  if (!shown) return;
  marker_->point = vehicle_->GetPosition();
  const float heading = vehicle_->IsCameraFocused() ? vehicle_->GetCameraFollowAngle() : vehicle_->GetAngle();
  // The sign is turned round: a heading of 90 becomes a rotation of -90.
  if (arrow_) arrow_->SetLocalEuler({0, 0, -heading});
  for (const auto& sprite : {icon_, heading_})
    if (sprite) sprite->color = Color();
}

void MipMapItem::ShowName(bool shown) { UISetters::UpdateLabel(name_, shown ? vehicle_->Name : ""); }
