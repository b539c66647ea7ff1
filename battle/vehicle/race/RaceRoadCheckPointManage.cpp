/*
 * Reads a race's check points and podium from nodes of the scene, ranks the racers along the
 * course and puts copies of their vehicles on the podium. Ranking needs the course from
 * InitRaceCheckPointInfo, and the podium needs the stages from InitAwardStages; without them the
 * calls that use them do nothing visible. In UpdateRanks the racers' standings go through
 * RaceOrder and come back as ranks to the same racers.
 */
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"

#include "battle/sound/SoundManager.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "core/app/GameManager.h"
#include "core/util/SceneUtil.h"
#include "engine/particles/system.h"
#include "io/sound/VoiceSoundPlaySubsystem.h"
#include "scene/effects/ParticleManager.h"
#include "tables/rows_battle.h"
#include "tables/store.h"

#include <algorithm>

using engine::Node;

const StdLogicMapMatchRace* RaceRoadCheckPointManage::RaceMapInfo() {
  return Battlefield::IsPveRaceMode() ? GetMetaData<StdLogicMapMatchRace>(ArenaMatch::Ins().ClientMapId) : nullptr;
}

int RaceRoadCheckPointManage::RaceTotalCircle() {
  // Outside races the laps practically never run out. A row with 0 laps counts as 1, because
  // VehicleRace::AddValidPoint ends the race at RaceCircle >= total, which 0 would fulfil at the
  // first gate.
  constexpr int kEndless = 99;
  const auto* map = RaceMapInfo();
  return map ? std::max(1, int(map->circle)) : kEndless;
}

// Replaces the course even if RacePointObj is empty, so no gates of an earlier scene remain.
// Heights are dropped: places on the course are compared in x and z only.
void RaceRoadCheckPointManage::InitRaceCheckPointInfo(const Ref<Node>& RacePointObj) {
  std::vector<RacePointInfo> points;
  if (RacePointObj)
    for (const auto& child : RacePointObj->Children())
      points.emplace_back(child->name, MapSpot{child->Position().x, child->Position().z});
  course = RaceCourse(points);
}

void RaceRoadCheckPointManage::UpdateRanks() {
  const Battlefield* arena = Battlefield::Now();
  if (!arena || course.Points().empty() || !arena->IsGameReady()) return;
  // Both lists grow in step, so ranks[i] belongs to racers[i]. Vehicles without race data are in
  // neither.
  std::vector<VehicleRace*> racers;
  std::vector<RaceStanding> standings;
  for (const auto& [id, vehicle] : arena->GetAllVehicles())
    if (VehicleRace* race = vehicle->Race()) {
      racers.push_back(race);
      standings.push_back(race->Standing());
    }
  const std::vector<int> ranks = RaceOrder(course.Ways()).Ranks(standings);
  for (std::size_t i = 0; i < racers.size(); ++i) racers[i]->SetRaceRealRank(ranks[i]);
}

// ---- podium

void RaceRoadCheckPointManage::InitAwardStages(const Ref<Node>& AwardStages) {
  awardStagesRoot_ = AwardStages;
  // Cleared before the early return, so that an empty AwardStages also forgets the old stages.
  listAwardStage_.clear();
  if (!AwardStages) return;
  for (const auto& stage : AwardStages->Children()) listAwardStage_.push_back(stage);
  ShowAwardStage(false);
}

void RaceRoadCheckPointManage::ShowAwardStage(bool bShow) {
  if (awardStagesRoot_) awardStagesRoot_->SetActive(bShow);
}

Ref<Node> RaceRoadCheckPointManage::GetAwardStageTransformByRank(int rank) const {
  // Ranks count from 1 and the list from 0: with three stages, rank 3 reads index 2 and rank 4
  // gets nothing.
  if (rank < 1 || rank > int(listAwardStage_.size())) return {};
  const Ref<Node>& stage = listAwardStage_[std::size_t(rank - 1)];
  return stage && !stage->Children().empty() ? stage->Children().front() : stage;
}

void RaceRoadCheckPointManage::AttachVehicleToAwardStage(VehicleBase& vehicle, int Ranking) {
  constexpr float kSize = 1.5f;
  constexpr int kWinner = 70001;  // id of the voice message
  ShowAwardStage(true);
  const Ref<Node> place = GetAwardStageTransformByRank(Ranking);
  VehicleVisual* visual = vehicle.GetVehicleVisual();
  if (!place || !visual || !visual->GetGameObject()) return;
  if (vehicle.IsDie()) {  // no wrecks on the podium
    // This changes the racer's own visual, so it has to come before Clone, which copies the look
    // of that moment.
    visual->OnRelive();
    for (const auto& part : vehicle.GetVehicleEquipments())
      if (part->EquipmentVisual()) part->EquipmentVisual()->Materials().ShowRelive();
  }
  // Otherwise the copy of a racer who was far away could be invisible, or a rough shape without guns.
  vehicle.ChangeVehicleView(View_InView);
  vehicle.ChangeVehicleLOD(ViewLOD_0);
  const Ref<Node> copy = engine::Clone(*visual->GetGameObject());
  // Level and with the gun to the front, whatever the racer's last pose was.
  for (const char* part : {"vehicle_body", "vehicle_head"})
    if (const auto turned = GameUtil::FindSubGameObject(copy, part)) turned->SetLocalRotation({});
  // Dust trails would be drawn from the course to the podium.
  std::vector<Ref<engine::ParticleSystem>> smoke;
  // Inactive systems are included, and all go before AttachGameObject moves the copy.
  copy->Collect(smoke, engine::Include::All);
  for (const auto& system : smoke) engine::DestroyNow(system);
  GameUtil::AttachGameObject(place, copy, {}, engine::kOne * kSize);
  if (const auto shadow = GameUtil::FindSubGameObject(copy, "_FakePShaow_")) {  // it lies as the course did: flatten it
    const auto sheet = shadow->Get<engine::MeshRenderer>();
    // The mesh is copied first because other renderers may share it.
    const auto flat = std::make_shared<engine::Mesh>(*sheet->mesh);
    // The height is 0.05 in the copy's units, taken through world space into the shadow's own.
    const float ground = shadow->PointToLocal(copy->PointToWorld({0, 0.05f, 0})).y;
    for (engine::Vertex& vertex : flat->vertices) vertex.position.y = ground;
    flat->Finish();
    sheet->mesh = flat;
    shadow->SetActive(true);
  }
  // A place was found, so Ranking is within the list here.
  listAwardStage_[std::size_t(Ranking - 1)]->SetActive(true);
  if (Ranking > 1) return;
  ParticleManager::Spawn(Play_Loop, "razi_sc_dianfengjingsu_yanhua", place);
  SoundManager::PlayAudioSource("ui_win", place->Position(), 1, SoundManager::FIRE_MIN_DISTANCE);
  if (auto* voices = GameManager::GetSubsystem<VoiceSoundPlaySubsystem>()) voices->PlayVoiceSound(kWinner, {}, {});
}
