/*
 * Keeps a pool of bullets for each row of StdBullet and moves them between an idle and an alive
 * list. Spawn takes an idle bullet or builds one from the row's model; when it ends, its
 * DestroyBullet calls Destroy here, which puts it back. Callers hold BulletRefs, which turn null
 * once the flight they were made for is over. It also preloads models, particles and sounds, and
 * shares a few lights among all muzzle flashes. Loops that may end bullets work on the copy from
 * AliveBullets, the others directly on the lists.
 */
#include "battle/weapons/bullets/BulletManager.h"

#include "battle/sound/SoundManager.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/WeaponKinds.h"
#include "battle/weapons/traps/TrapEffect.h"
#include "core/setting/GameSetting.h"
#include "engine/assets/node_file.h"
#include "engine/render/light.h"
#include "resources/ResourceSubsystem.h"
#include "scene/BattleRoot.h"
#include "scene/EnvorimentSetter.h"
#include "scene/effects/ParticleManager.h"
#include "tables/rows_battle.h"
#include "tables/store.h"

#include <algorithm>
#include <array>
#include <list>
#include <map>

namespace {

// All bullets of one row of StdBullet.
struct TypedBullets {
  std::shared_ptr<engine::NodeTemplate> model;
  std::list<std::shared_ptr<BattleBulletBase>> idle, alive;  // splicing moves a bullet without allocating
};

struct Pools : RunDatas<Pools> {
  std::map<std::int32_t, TypedBullets> rows;  // by id, since all games must go through the bullets in the same order
  Ref<engine::Node> root;
  std::array<Ref<engine::PointLightSource>, 4> lights;  // as many as a frame has
};

// The pool is made on first use, and loading its model blocks, which is why PreInitBulletManager
// does it ahead. A failed load isn't remembered, so the next call tries again. The pointer stays
// valid while other rows are added, as a map doesn't move its entries.
TypedBullets* PoolOf(const StdBullet& row) {
  auto& rows = Pools::Ins().rows;
  if (const auto found = rows.find(row.GetProtoID()); found != rows.end()) return &found->second;
  auto model = ResourceSubsystem::LoadResourceSync<engine::NodeTemplate>(row.bullet_res);
  return model ? &rows.emplace(row.GetProtoID(), TypedBullets{std::move(model), {}, {}}).first->second : nullptr;
}

}  // namespace

// The object outlives its flight in the pool, so its existence alone proves nothing. A reference
// made at use 3 yields null once DestroyBullet has raised the count to 4, even if the same bullet
// is flying again.
BattleBulletBase* BulletRef::get() const {
  BattleBulletBase* bullet = bullet_.get();
  return bullet && bullet->Use() == use_ ? bullet : nullptr;
}

Ref<engine::Node> BulletManager::GetTransform() {
  Ref<engine::Node>& root = Pools::Ins().root;
  if (!root) root = engine::Node::New("_RT_BulletManager_", BattleRoot());
  return root;
}

BulletRef BulletManager::Spawn(int BulletID) {
  const auto* row = GetMetaData<StdBullet>(BulletID);
  TypedBullets* pool = row ? PoolOf(*row) : nullptr;
  if (!pool) return {};
  // An idle bullet whose model is gone can't fly. The new one goes to the front, where the splice
  // below picks it up.
  if (pool->idle.empty() || !pool->idle.front()->GetGameObject()) {
    auto bullet = WeaponKinds::Ins().bullets.Make(EBattleBulletType(row->type));
    // An unknown row or a missing model gives an empty reference, but a type without a registered
    // class throws.
    if (!bullet) throw std::logic_error(Format("Bullet Type : {0} NOT Registed!!!", row->type));
    bullet->InitBullet(*row, engine::Clone(*pool->model->Root(), GetTransform()));
    pool->idle.push_front(std::move(bullet));
  }
  pool->alive.splice(pool->alive.end(), pool->idle, pool->idle.begin());  // the bullet that was idle longest
  BattleBulletBase& bullet = *pool->alive.back();
  bullet.Spawn();
  return {bullet, bullet.Use()};
}

void BulletManager::Destroy(BattleBulletBase& bullet) {
  const auto pool = Pools::Ins().rows.find(bullet.GetBulletType()->GetProtoID());
  if (pool == Pools::Ins().rows.end()) return;  // the bullet belongs to a battle that is over
  auto& [model, idle, alive] = pool->second;
  const auto place = std::ranges::find(alive, &bullet, [](const auto& one) { return one.get(); });
  // It goes to the back while Spawn takes from the front, so its smoke gets as much time as
  // possible to drift off. A bullet that isn't in the alive list is left alone.
  if (place != alive.end()) idle.splice(idle.end(), alive, place);
}

// A copy, because ending a bullet moves it to another list, which would upset a loop over the
// alive ones. If one ends in the meantime, its reference here turns null.
std::vector<BulletRef> BulletManager::AliveBullets() {
  std::vector<BulletRef> bullets;
  std::size_t count = 0;
  for (const auto& [row, pool] : Pools::Ins().rows) count += pool.alive.size();
  bullets.reserve(count);
  for (const auto& [row, pool] : Pools::Ins().rows)
    for (const auto& bullet : pool.alive) bullets.emplace_back(*bullet, bullet->Use());
  return bullets;
}

// Walks the lists themselves without a copy, so `look` must neither spawn nor end bullets.
void BulletManager::LookAtBullets(const std::function<void(const BattleBulletBase&)>& look) {
  for (const auto& [row, pool] : Pools::Ins().rows)
    for (const auto& bullet : pool.alive) look(*bullet);
}

BulletRef BulletManager::Find(int GUID) {
  for (const BulletRef& bullet : AliveBullets())
    if (bullet->GetBulletGUID() == GUID) return bullet;
  return {};
}

void BulletManager::PreInitBulletManager() {
  // High quality gives row 0 of the table, and each step down the next one; the clamp keeps other
  // settings inside it.
  const int variant = std::clamp(Num(EQuality_High) - Num(GameSetting::Quality()), 0, 2);
  using B = StdBullet;
  static constexpr std::string B::* kParticles[3][4] = {
      {&B::res_flame_particle1, &B::hit_bunker_particle1, &B::hit_ground_particle1, &B::hit_vehicle_particle1},
      {&B::res_flame_particle2, &B::hit_bunker_particle2, &B::hit_ground_particle2, &B::hit_vehicle_particle2},
      {&B::res_flame_particle3, &B::hit_bunker_particle3, &B::hit_ground_particle3, &B::hit_vehicle_particle3}};
  for (const StdBullet& row : GetMetaDataMap<StdBullet>()) {
    // Loads only the model; the bullets themselves are built by Spawn when needed.
    if (!row.bullet_res.empty()) PoolOf(row);
    for (auto particle : kParticles[variant]) ParticleManager::Prespawn(row.*particle);
    for (auto sound : {&B::res_fire_sound, &B::hit_bunker_sound, &B::hit_ground_sound, &B::hit_vehicle_sound})
      SoundManager::PreplayAudioSource(row.*sound);
  }
  for (const StdTrap& row : GetMetaDataMap<StdTrap>()) TrapEffect::Preload(row.battleeffect);
  for (const StdBattleEffect& row : GetMetaDataMap<StdBattleEffect>()) ParticleManager::Prespawn(UIParticleOf(row));
}

void BulletManager::SpawnBulletLight(engine::Vec3 at) {
  if (GameSetting::Quality() == EQuality_Low) return;
  // A light not yet made counts as -1 and one that is off as 0, so missing ones are made first,
  // then free ones used, and after that the dimmest is taken over. With 0.8, 0.3, 0 and a missing
  // one, the missing one is chosen.
  Ref<engine::PointLightSource>& light =
      *std::ranges::min_element(Pools::Ins().lights, {}, [](const auto& one) { return one ? one->intensity : -1; });
  if (!light) {
    light = engine::Node::New("_BulletLight_", GetTransform())->Add<engine::PointLightSource>();
    light->color = {1, 0.78f, 0.45f, 1};
    light->range = 16;
  }
  light->intensity =
      NightfVisionSetter::IsNightfVisionScene() ? 2 : 0.8f;  // by day, more would make the ground flicker
  light->Node().SetPosition(at);
  light->Node().SetActive(true);
}

void BulletManager::LateUpdateBulletManager(float DeltaTime) {
  for (const Ref<engine::PointLightSource>& light : Pools::Ins().lights) {
    if (!light || light->intensity == 0) continue;
    // At 0.02 s per frame a light loses a fifth each time: 0.8, 0.64, 0.51 and so on, until it
    // goes out after ten frames. The clamp keeps frames longer than 0.1 s from pushing it below 0.
    light->intensity = engine::Lerp(light->intensity, 0, engine::Clamp01(10 * DeltaTime));
    if (light->intensity > 0.1f) continue;
    // Fading alone would only approach 0; the exact value marks the light as free.
    light->intensity = 0;
    light->Node().SetActive(false);
  }
  // A bullet that ended in this loop would be spliced into the idle list, and the loop would run
  // on in there.
  for (const auto& [row, pool] : Pools::Ins().rows)
    for (const auto& bullet : pool.alive) bullet->LateUpdateBullet(DeltaTime);
}

void BulletManager::DestoryAliveBullets() {
  for (const BulletRef& bullet : AliveBullets())
    if (bullet && !bullet->Values.IsTrap) bullet->Vanish();
}

void BulletManager::DestroyBulletManager() {
  // Frees the bullets without ending their flights, so no skill is notified. If one is still held
  // elsewhere and ends later, Destroy finds no pool for it and returns. The root then takes the
  // models and lights below it along.
  Pools::Ins().rows.clear();
  engine::DestroyNow(Pools::Ins().root);
}
