/*
 * Shows the state of the vehicle that is driven or watched, from its name and silhouette to its
 * speed, throttle and armour. Bind looks up the widgets, Follow writes what is fixed for a
 * vehicle, and Update reads the changing values from it at each call. One share of hit points
 * drives both the bar and the fill of the silhouette, so the two move together.
 */
#include "battle/hud/status/BattlePlayerStateInfoUI.h"

#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Text.h"
#include "io/input/Joystick.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "tables/rows_vehicle.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

void BattlePlayerStateInfoUI::Bind() {
  need("VehicleName", mVehicleNameText);
  need("SpeedLabel", mSpeedText);
  need("SBOffset", mPanel);
  PlaceForFingers(mPanel, engine::Side::TopRight, {22, 152});
  const Ref<engine::Node> steps = GetUIGameObject(mRoot, "Steps");
  // The order gives the index its meaning in UpdateThrottle: 0 full, 1 half, 2 stop, 3 back.
  for (std::size_t i = 0; i < mSteps.size(); ++i) {
    constexpr const char* kSteps[] = {"Full", "Half", "Stop", "Back"};
    mSteps[i] = GetUIComponet<engine::Sprite>(steps, kSteps[i]);
  }
  const Ref<engine::Node> plates = GetUIGameObject(mRoot, "LumoSDK");
  // The order has to match the armour types in EVehicleEquipmentType, counted from
  // Equipment_ArmorFront, because UpdateArmor uses that distance as the index.
  for (std::size_t i = 0; i < mArmor.size(); ++i) {
    constexpr const char* kSides[] = {"Front", "Left", "Right", "Back"};
    const std::string side = kSides[i];
    mArmor[i] = {GetUIGameObject(plates, side), GetUIComponet<engine::Sprite>(plates, side + "Armor"),
                 GetUIComponet<engine::Label>(plates, side + "ArmorValue")};
  }
  mHp = HpBar(GetUIGameObject(mRoot, "Hp"));
}

// Needs a vehicle, since it is read at once; only Update copes with having none.
void BattlePlayerStateInfoUI::Follow(const Ref<VehicleBase>& vehicle) {
  mVehicle = vehicle;
  const StdVehicle* row = vehicle->Data().StdVehicle();
  UpdateLabel(mVehicleNameText, row ? L(row->name) : vehicle->Name);
  ShowSilhouette(row ? row->hp_icon : "");
  mHp.Jump();
}

// A side view of the vehicle in three layers: shadow, remaining hit points, outline.
void BattlePlayerStateInfoUI::ShowSilhouette(const std::string& vehicle) {
  const Ref<engine::Node> silhouette = GetUIGameObject(mRoot, "Silhouette");
  // Update changes the fill of this layer alone, so the shadow and the outline stay whole while
  // the hit points shrink between them.
  mHpShape = GetUIComponet<engine::Picture>(silhouette, "HPForeground");
  UpdateActive(silhouette, !vehicle.empty());
  if (vehicle.empty()) return;
  constexpr std::pair<const char*, const char*> kLayers[] = {
      {"HPBackground", "_hei"}, {"HPForeground", "_bai"}, {"HPIcon", "_xiangao"}};
  for (const auto& [name, ending] : kLayers)  // at once: these small files have no look until they are loaded
    UIHelper::UpdateTexture(
        GetUIComponet<engine::Picture>(silhouette, name),
        ResourceSubsystem::LoadResourceSync<engine::Texture>(GamePathHelper::GetBattleIcon(vehicle + ending)));
  UICommonUtil::PlayAnimation(silhouette);
}

void BattlePlayerStateInfoUI::Update(float seconds) {
  UpdateActive(mPanel, !(PlayedByFingers::Now() && MapView::Ins().Enlarged()));  // its phrases cover the panel
  if (!mVehicle) return;
  // A destroyed vehicle counts as 0, whatever hit points it still reports. The silhouette takes
  // its share afterwards, when the bar is up to date.
  mHp.Show(mVehicle->IsDie() ? 0 : mVehicle->GetHP(), mVehicle->GetMaxHp(), seconds);
  if (mHpShape) mHpShape->fillAmount = mHp.Share();
  // Cut to whole km/h, so the label is rewritten only when that number changes: 12.5 m/s gives 45,
  // which goes to GetSpeedStr as 450 tenths.
  const int speed = int(mVehicle->GetShownSpeed() * 3.6f);  // km/h
  if (std::exchange(mCachedSpeed, speed) != speed)
    UpdateLabel(mSpeedText, GameUtil::GetSpeedStr(speed * 10, L("ID_UI_Speed")));
  UpdateThrottle();
  UpdateArmor();
}

// Shows the mounted armour plates and their remaining hit points.
void BattlePlayerStateInfoUI::UpdateArmor() {
  std::array<const VehicleEquipment*, 4> plates{};
  for (const auto& part : mVehicle->GetVehicleEquipments()) {
    // Other equipment falls outside 0 to 3 and is skipped. If two parts have the same side, the
    // later one is shown.
    const int side = int(part->EquipmentType()) - int(EVehicleEquipmentType::Equipment_ArmorFront);
    if (side >= 0 && side < int(plates.size())) plates[std::size_t(side)] = part.get();
  }
  for (std::size_t i = 0; i < plates.size(); ++i) {
    UpdateActive(mArmor[i].group, plates[i] != nullptr);
    if (!plates[i]) continue;
    // Whole percent, rounded down: 450 of 800 gives 56. A plate with 3 of 800 gives 0 and loses
    // its number, but is still drawn solid because it has hit points. The maximum counts as at
    // least 1, so that nothing is divided by zero.
    const int hp = plates[i]->GetHP(), left = 100 * hp / std::max(plates[i]->GetMaxHP(), 1);
    if (mArmor[i].plate) mArmor[i].plate->color.a = hp > 0 ? 1 : 0.15f;
    UpdateLabel(mArmor[i].value, left > 0 ? std::to_string(left) : "");
  }
}

void BattlePlayerStateInfoUI::UpdateThrottle() {
  constexpr engine::Color kLit{74 / 255.f, 227 / 255.f, 239 / 255.f, 1}, kDim{1, 1, 1, 0.28f};
  // The throttle of a watched driver isn't known, but their speed is.
  const bool own = mVehicle->IsLocalVehicle();
  const float drive = own ? Joystick::GetPosition().y : mVehicle->GetSimulateMoveAccSpeed();
  constexpr float kRest = 0.01f;
  // HalfSpeed forces the half step whatever the other value says. For the player's own vehicle the
  // limit applies to the speed setting, not to how far the stick is pushed.
  const bool half = mVehicle->HalfSpeed || (own ? Joystick::Ins().MoveSpeedFlagValue : drive) < 0.75f;
  // Without HalfSpeed, a watched vehicle at 0.8 lights full, at 0.5 half, at 0.005 stop and at
  // -0.4 back. Values within kRest of zero count as standing, and backwards has no half step.
  const std::size_t step = drive > kRest ? (half ? 1 : 0) : drive < -kRest ? 3 : 2;
  for (std::size_t i = 0; i < mSteps.size(); ++i)
    if (mSteps[i]) mSteps[i]->color = i == step ? kLit : kDim;
}
