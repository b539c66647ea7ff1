/*
 * Fells trees, breaks other scenery and plays the effects that go with it. Hits seen by this
 * client enter through AddDestoryObj and AddFalldownObj, those told by the server through
 * ServerAddFalldownObj and ServerBreakCover. Both paths for trees end in Fall, which adds an entry
 * to FelledTrees; UpdateObjManager moves the entries on and drops the finished ones.
 * InitDestoryObjManager has to run before a battle, since it sets the effect ids that the getters
 * return.
 */
#include "battle/scenery/DestoryObjManager.h"

#include "battle/sound/SoundManager.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "scene/SceneSubsystem.h"
#include "scene/effects/ParticleManager.h"
#include "scene/scenery/BunkerBroken.h"
#include "scene/scenery/ElectricWireObjDestroy.h"
#include "scene/scenery/ObjFalldown.h"
#include "scene/scenery/StaticDynamicMeshHolder.h"
#include "scene/scenery/StaticDynamicMeshManager.h"
#include "tables/rows_battle.h"
#include "tables/store.h"

#include <algorithm>

using engine::Vec3;

namespace {

constexpr float kReach = 7.5f;     // metres from a tree's foot to where its top meets the ground
constexpr float kOldestFall = 30;  // seconds

// The ids are 0 until InitDestoryObjManager has chosen them for the map.
struct Destroyed : RunDatas<Destroyed> {
  int wood = 0, concrete = 0, tree = 0;  // ids of StdBattleEffect
};

// Compares the objects themselves, so that a second hit or message doesn't start another fall of
// the same tree.
bool IsFalling(const engine::Node& object) {
  return std::ranges::any_of(FelledTrees::Ins().all,
                             [&](const ObjFalldown& fall) { return fall.Tree() && &fall.Tree()->Node() == &object; });
}

// Follows the slope of the ground.
Vec3 FallDirection(Vec3 foot, Vec3 hit) {
  const Vec3 away = GameUtil::GetNormalizedVector3Y0(foot - hit);
  // A hit exactly above or below the foot leaves no level direction, so the tree then falls
  // forward.
  Vec3 top = foot + (away == Vec3{} ? engine::kForward : away) * kReach;
  // Sets the top to the height of the ground there. If that is 1 m above the foot, the direction
  // rises by 1 in 7.5 m, about 8 degrees.
  GameActor::SampleTerrainHeight(top, top.y, 0.25f, false, true);
  return Normalize(top - foot);
}

void SendToServer(const StaticDynamicMeshHolder& tree, Vec3 direction) {
  const Battlefield* arena = Battlefield::Now();
  PROTO_ARENA_LOGIC::TCM_MAPOBJ_UPDATE message;
  PROTO_ARENA_LOGIC::TMapObj& object = message.obj.Make();
  object.type = PROTO_ARENA_LOGIC::EMapObj_Tree;
  object.id = std::uint32_t(tree.GetObjInstanceID());
  // The game time of the fall, or 0 without a battlefield.
  object.status = arena ? float(arena->GetGameTimeFromStart()) : 0;
  object.param.Make() = GameUtil::ToServerPos(direction);
  NetSubsystem::Send(std::move(message));
}

// Broken scenery does without effects at the lowest quality.
void ShowDamage(int effect, Vec3 at) {
  if (GameSetting::Quality() != EQuality_Low) DestoryObjManager::PlayEffect(effect, at);
}

ObjFalldown& Fall(StaticDynamicMeshHolder& tree, Vec3 direction) {
  // Wires that hang on the tree come down with it.
  if (const auto wires = tree.Node().Get<ElectricWireObjDestroy>()) wires->Falldown();
  return FelledTrees::Ins().all.emplace_back(tree, direction);
}

}  // namespace

// Plays at any quality; the limit for scenery lies in ShowDamage. An id without a row does
// nothing.
void DestoryObjManager::PlayEffect(int id, Vec3 at) {
  const auto* row = GetMetaData<StdBattleEffect>(id);
  if (!row) return;
  SoundManager::PlayBlow(StartSound(*row), at);
  ParticleManager::Spawn(Play_NotLoop, ParticleOf(*row, ViewLOD_0), at);
}

int DestoryObjManager::DestoryWoodEffectID() { return Destroyed::Ins().wood; }
int DestoryObjManager::DestoryConvreteEffectID() { return Destroyed::Ins().concrete; }
int DestoryObjManager::FalldownTreeEffectID() { return Destroyed::Ins().tree; }

void DestoryObjManager::AddDestoryObj(const Ref<VehicleBase>& Vehicle, const Ref<engine::Node>& DestoryObj,
                                      int EffectID) {
  // An object that is already inactive has been destroyed, so further hits on it show nothing.
  if (!DestoryObj || !DestoryObj->Active()) return;
  if (const auto cover = DestoryObj->Get<BunkerBroken>()) cover->Broken();
  DestoryObj->SetActive(false);
  // Without a vehicle the object still goes, but unseen effects and sounds are spared.
  if (Vehicle) ShowDamage(EffectID, DestoryObj->Position());
}

void DestoryObjManager::AddFalldownObj(const Ref<VehicleBase>& Vehicle, const Ref<engine::Node>& FallObj, Vec3 HitPos,
                                       int EffectID) {
  if (!FallObj || !FallObj->Active() || IsFalling(*FallObj)) return;
  const auto tree = FallObj->Get<StaticDynamicMeshHolder>();
  const Vec3 direction = FallDirection(FallObj->Position(), HitPos);
  // Only an object with a StaticDynamicMeshHolder can fall; any other is hidden at once.
  if (tree)
    Fall(*tree, direction);
  else
    FallObj->SetActive(false);
  if (!Vehicle) return;
  ShowDamage(EffectID, FallObj->Position());
  // The falls that other vehicles cause are shown here but not sent; only the player's own are
  // reported.
  if (tree && Vehicle->IsLocalVehicle()) SendToServer(*tree, direction);
}

void DestoryObjManager::ServerAddFalldownObj(int InstanceID, Vec3 FallDir, bool InitObj, float DeltaLiveTime) {
  const auto tree = StaticDynamicMeshManager::GetStaticDynamicMesh(InstanceID);
  // A tree that is still falling here keeps its fall when the server names it too.
  if (!tree || IsFalling(tree->Node())) return;
  ObjFalldown& fall = Fall(*tree, Normalize(FallDir));
  // A fall 95 s ago counts as 30 s, a negative time as 0. Without InitObj the fall is played from
  // its start.
  if (InitObj) fall.FinishFall(std::clamp(DeltaLiveTime, 0.0f, kOldestFall));
}

void DestoryObjManager::ServerBreakCover(std::uint32_t Id, bool Reconnect) {
  const auto cover = BunkerBroken::Find(Id);
  // Asked before the cover is broken below, because the effect belongs only to cover that still
  // stands.
  if (cover && cover->Node().Active() && !Reconnect) ShowDamage(DestoryConvreteEffectID(), cover->Node().Position());
  BunkerBroken::Broken(Id, Reconnect);
}

// ---- start and end of the battle

void DestoryObjManager::InitDestoryObjManager(const StdClientMap* Map) {
  Destroyed& destroyed = Destroyed::Ins();
  destroyed.wood = Map ? Map->WoodEffectId : 10011;
  destroyed.concrete = Map ? Map->ConvreteEffectID : 10012;
  destroyed.tree = Map ? Map->TreeEffectID : 10013;
  std::string scene = SceneSubsystem::LoadSceneName();
  // Lower case lets the search below find "Level02" too. The unsigned char matters: std::tolower
  // isn't defined for negative values.
  std::ranges::transform(scene, scene.begin(), [](unsigned char c) { return char(std::tolower(c)); });
  // Applies only without a map row; a row's own TreeEffectID is kept.
  if (!Map && scene.find("level02") != scene.npos) destroyed.tree = 10017;
}

void DestoryObjManager::UpdateObjManager(float DeltaTime) {
  // UpdateFalldown both moves a tree and tells whether its entry can go.
  std::erase_if(FelledTrees::Ins().all, [&](ObjFalldown& fall) { return fall.UpdateFalldown(DeltaTime); });
}

void DestoryObjManager::ClearDestoryObjManager() {
  // The falls go first, as they refer to trees whose meshes are cleared last.
  FelledTrees::Ins().all.clear();
  BunkerBroken::ClearBunkerBrokens();
  StaticDynamicMeshManager::ClearStaticDynamicMeshManager();
}
