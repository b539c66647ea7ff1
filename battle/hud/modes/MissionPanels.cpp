/*
 * Shows how a battle against the computer stands: a line of progress, a row per teammate, and the
 * convoy's route on the map. The panels read SpecialBattle and the arena's vehicles anew in each
 * update. UpdateTeam adds rows as teammates turn up and redoes kind and name when a vehicle object
 * is replaced. For the route, WayBehind measures how far the truck has come, and
 * MissionWayUI::Update spends that length section by section.
 */
#include "battle/hud/modes/MissionPanels.h"

#include "base/Format.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/util/Geometry.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/vehicles/VehicleSigns.h"

#include <algorithm>
#include <limits>

// ---- MissionProgressUI

namespace {
// While the truck waits for players, shows how far away it is.
std::string ConvoyProgress() {
  const SpecialBattle& battle = SpecialBattle::Ins();
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> truck = arena ? arena->GetVehicle(battle.target) : nullptr;
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  // The distance needs a truck that stands, is alive and hasn't arrived, and a vehicle of the
  // player's own. In other cases the percentage is shown.
  if (battle.moving || battle.percent >= 100 || !truck || truck->IsDie() || !own)
    return Format(L("id_Carrier_plant_schedule"), battle.percent);
  const auto far = int(GameUtil::DistanceWithoutY(truck->GetPosition(), own->GetPosition()));
  return Format(L("ID_ConvoyWaits"), Format(L("ID_UI_Distance"), far * 10));
}
}  // namespace

void MissionProgressUI::Bind() {
  need("Teamroot", mTeam);
  need("PlayerItem", mPlayerItem);
  // Between the vehicle's state and the abilities, since the driving controls have the lower left.
  PlaceForFingers(mTeam, engine::Side::TopRight, {22, 271});
}

void MissionProgressUI::Update(float seconds) {
  const SpecialBattle& battle = SpecialBattle::Ins();
  constexpr float kTeam = 256;  // units
  // Rows are added further down by UpdateTeam, so the list appears one update after its first row.
  UpdateActive(mTeam, !mListMipPI.empty() && MapView::Ins().LeavesRoom(*mRoot, kTeam));
  std::string progress;
  // The order decides the text: a number of waves means a fixed end, a wave without one means an
  // endless battle. If neither is set, the text stays empty and hides "Progress" below.
  if (GameArenaManager::IsPveEscortMode())
    progress = ConvoyProgress();
  else if (battle.waves)
    progress = Format(L("ID_AtheraProgress"), battle.wave, battle.waves);
  else if (battle.wave)
    progress = Format(L("ID_Endless_Progress_Desc"), battle.wave, battle.endlessWaves);
  UpdateLabel(mRoot, "ProgressText", progress);
  UpdateActive(GetUIGameObject(mRoot, "Progress"), !progress.empty() && !MapView::Ins().Enlarged());
  UpdateTeam(seconds);
}

void MissionProgressUI::UpdateTeam(float seconds) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || !GameArenaManager::IsPveBattleMode()) return;
  for (const auto& [id, vehicle] : arena->GetAllVehicles()) {
    // Leaves out the other side, the player's own vehicle, the target to protect, and machine gun
    // turrets, which are no teammates to list.
    if (!vehicle->IsTeam() || vehicle->IsLocalVehicle() || id == SpecialBattle::Ins().target ||
        vehicle->GetVehicleType() == EVehicleType::Vehicle_MachineGunTurret)
      continue;
    auto found = mListMipPI.find(id);
    // Rows are kept by vehicle id and stay when the vehicle is destroyed, so a teammate keeps the
    // same row after a respawn under that id.
    if (found == mListMipPI.end()) {
      const Ref<engine::Node> row = NewUIObjectInstance(mPlayerItem);
      UpdateActive(row, true);
      found = mListMipPI.emplace(id, PveMipPlayerItem{row, HpBar(row)}).first;
    }
    const Ref<engine::Node>& row = found->second.row;
    // A new row has no vehicle yet, so this also fills it the first time. Later it runs when the
    // id belongs to another vehicle object; name and health below are refreshed in each update.
    if (found->second.vehicle != vehicle.get()) {
      found->second.vehicle = vehicle.get();
      const StdVehicle* kind = vehicle->Data().StdVehicle();
      VehicleSigns(row).Show(kind ? std::uint32_t(kind->id) : 0);
      UpdateLabel(row, "VehicleName", kind ? LParsed(kind->name) : "");
    }
    const auto name = GetUIComponet<engine::Label>(row, "TeamPlayerName");
    UpdateLabel(name, vehicle->Name, vehicle->IsDie() ? engine::Color{1, 0.25f, 0.2f, 1} : engine::Color{1, 1, 1, 1});
    UpdateActive(GetUIGameObject(row, "DeadFlagIcon"), vehicle->IsDie());
    UpdateActive(GetUIGameObject(row, "VehicleName"), !PlayedByFingers::Now());  // the list ends above the abilities
    found->second.hp.Show(vehicle->IsDie() ? 0 : vehicle->GetHP(), vehicle->GetMaxHp(), seconds);
  }
}

// ---- MissionWayUI

namespace {
constexpr engine::Color kBehind{1, 171 / 255.f, 25 / 255.f, 1};

// How far the truck has come on its way, in metres. Its progress in percent may count something else.
float WayBehind(const std::vector<engine::Vec3>& points) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> truck = arena ? arena->GetVehicle(SpecialBattle::Ins().target) : nullptr;
  float behind = 0, length = 0, nearest = std::numeric_limits<float>::max();
  // Without a truck the loop doesn't start and the way behind is 0.
  for (std::size_t i = 1; truck && i < points.size(); ++i) {
    const engine::Vec3 section = GameUtil::Flat(points[i] - points[i - 1]),
                       at = GameUtil::Flat(truck->GetPosition() - points[i - 1]);
    // Finds the point of the section closest to the truck, as a share of its length. For a section
    // (10, 0, 0) and a truck at (4, 0, 3) from its start, that is 40 / 100 = 0.4, and the truck is
    // 3 aside. The clamp keeps the point between both ends, and the 0.01 avoids a division by zero
    // when two points coincide.
    const float share = std::clamp(Dot(at, section) / std::max(LengthSquared(section), 0.01f), 0.f, 1.f);
    const float aside = Length(at - section * share);
    // `length` still holds the sections before this one: with 20 before and 0.4 of 10 here, 24 lie
    // behind. It must be compared before `nearest` is updated. On a tie the earlier section stays.
    if (aside < nearest) behind = length + Length(section) * share;
    nearest = std::min(nearest, aside);
    length += Length(section);
  }
  return behind;
}
}  // namespace

void MissionWayUI::Bind() {
  Ref<engine::Sprite> piece;
  need("Piece", piece);
  mRoot->SetSiblingIndex(0);  // below the markers of vehicles
  const auto& points = SpecialBattle::Ins().points;
  UpdateActive(GetUIGameObject(mRoot, "StartFlag"), !points.empty());
  UpdateActive(GetUIGameObject(mRoot, "EndFlag"), !points.empty());
  if (points.empty() || !piece) return;
  // One piece joins two neighbouring points, so 3 points give 2 pieces, and mWay[i] runs from
  // point i to point i + 1. Update relies on that.
  for (std::size_t i = 1; i < points.size(); ++i) {
    mWay.push_back(NewUIObjectInstance(&piece->Node())->Get<engine::Sprite>());
    mWay.back()->Node().SetActive(true);
  }
  mReached = NewUIObjectInstance(&piece->Node())->Get<engine::Sprite>();
  mReached->color = kBehind;
  GetUIGameObject(mRoot, "StartFlag")->Add<MapMarker>()->point = points.front();
  GetUIGameObject(mRoot, "EndFlag")->Add<MapMarker>()->point = points.back();
}

void MissionWayUI::Update(float) {
  constexpr engine::Color kAhead{221 / 255.f, 211 / 255.f, 180 / 255.f, 1};
  const SpecialBattle& battle = SpecialBattle::Ins();
  const float width = MapView::Ins().Enlarged() ? 4 : 3;
  float left = WayBehind(battle.points);  // beyond the sections before
  bool between = false;
  // Take sections of 10 and 20 with 14 behind. The first is coloured as behind and leaves 4; the
  // second stays ahead, and mReached covers its first 4 / 20. Then `left` is negative, and later
  // sections are ahead as well.
  for (std::size_t i = 0; i < mWay.size(); ++i) {
    const engine::Vec3 from = battle.points[i], to = battle.points[i + 1];
    const float length = GameUtil::DistanceWithoutY(from, to);
    MapMarker::LayLine(*mWay[i], from, to, width, 2);
    mWay[i]->color = left >= length ? kBehind : kAhead;
    // Both limits are strict, so no partial piece is laid when the truck is exactly at a point,
    // and a section without length can't cause a division by zero.
    if (left > 0 && left < length) {
      MapMarker::LayLine(*mReached, from, from + (to - from) * (left / length), width, 1);
      between = true;
    }
    left -= length;
  }
  // Hides the partial piece when no section is partly done, or it would stay where it was last
  // laid. Without a route there is no mReached, hence the null reference.
  UpdateActive(Ref<engine::Node>(mReached ? &mReached->Node() : nullptr), between);
}
