/*
 * Keeps the traps that the server has placed in the two lists of Laid: bullets in mines, lasting
 * effects in traps. CreateRemoteMine lets MakeTrap decide between them: a trap goes to LayTrap,
 * and null means that LayBullet spawns a bullet. UpdateMineManager drops empty references, looks
 * for missing owners and then updates both lists. DestoryRemoteMine ends one trap through
 * DestroyBullet, DestoryRemoteMines lets all of them vanish, and ClearRemoteMines just empties the
 * lists.
 */
#include "battle/weapons/traps/TrapManager.h"

#include "base/Guard.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/traps/GroundBullet.h"
#include "battle/weapons/traps/TrapKinds.h"
#include "core/util/Geometry.h"
#include "tables/rows_battle.h"
#include "tables/store.h"

#include <algorithm>

namespace {

// Distances in the message are whole thousandths of a metre: 2500 becomes 2.5.
float Metres(std::uint32_t thousandths) { return float(thousandths) / 1000; }

// Whether the trap belongs to nobody, whoever the server names: what it gives isn't a hit by that vehicle.
bool IsForAll(int bulletId) {
  using enum EBattleBulletType;
  const auto* row = GetMetaData<StdBullet>(bulletId);
  constexpr EBattleBulletType kKinds[] = {BT_DropBox, BT_RaceHitBox};
  // A bullet id without a row counts as not for all, so LayBullet then asks for an owner.
  return row && std::ranges::find(kKinds, EBattleBulletType(row->type)) != std::end(kKinds);
}

struct Laid : RunDatas<Laid> {
  std::vector<BulletRef> mines;
  std::vector<std::shared_ptr<BattleTrapBase>> traps;
};

void LayTrap(std::shared_ptr<BattleTrapBase> trap, const PROTO_ARENA_LOGIC::TTrap& message,
             const Ref<VehicleBase>& owner) {
  trap->VehicleOwer = owner;
  trap->OwnerId = owner ? owner->GetVehicleID() : -1;
  trap->BulletGUID = int(message.trapID);
  trap->DamageRadius = Metres(message.damageDistance);
  trap->ViewDistance = Metres(message.viewDistance);
  trap->IsNew = IsJustLaid(message.gameTurn);
  // CreateTarp has to follow the assignments above: SmokeVeil, for one, reads VehicleOwer and
  // IsNew in it.
  if (owner || !trap->NeedsOwner()) trap->CreateTarp(GameUtil::ToGamePos(*message.pos));
  Laid::Ins().traps.push_back(std::move(trap));
}

void LayBullet(const StdTrap& row, const PROTO_ARENA_LOGIC::TTrap& message, const Ref<VehicleBase>& owner) {
  const bool forAll = IsForAll(int(row.bullet_id));
  // A bullet that isn't for all needs its owner, which is dereferenced below for the id.
  if (!owner && !forAll) return;
  const BulletRef bullet = BulletManager::Spawn(int(row.bullet_id));
  if (!bullet) return;
  bullet->SetRemoteBulletGUID(int(message.trapID));
  BulletValues values;
  values.OwnerId = forAll ? -1 : owner->GetVehicleID();
  values.IsTrap = true;
  values.IsNeedTrigger = message.needTriggle;
  values.IsIncludeHelicopter = row.TargetContainHelicopter == 1;
  values.TrapBattleEffect = int(row.battleeffect);
  values.ViewDistance = Metres(message.viewDistance);
  values.DamageRadius = Metres(message.damageDistance);
  values.TriggerRadius = Metres(message.triggleDistance);
  values.ServerDelayTriggerTime = float(message.triggerTime);
  values.TargetPos = GameUtil::ToGamePos(*message.targetPos);
  values.StartGameTurn = message.gameTurn;
  // Values must be complete before Fire, since MineBullet::Fire already takes the ring's radius
  // and the arming rules of its first update from them.
  bullet->Values = values;
  bullet->Fire({.Owner = forAll ? Ref<VehicleBase>() : owner, .Start = GameUtil::ToGamePos(*message.pos)});
  Laid::Ins().mines.push_back(bullet);
}

// If the owner continues in another vehicle, or somebody takes theirs over, the new vehicle has the same id. What the
// old one has laid then belongs to the new one.
void FindOwners() {
  const Battlefield* arena = Battlefield::Now();
  if (!arena) return;
  for (const BulletRef& mine : Laid::Ins().mines)
    if (mine && !mine->BulletOwer()) mine->ChangeOwner(arena->GetVehicle(mine->Values.OwnerId));
  for (const auto& trap : Laid::Ins().traps) {
    // A trap that still has its owner gets null here and is skipped. One without an owner is tried
    // again each frame until the vehicle with its id has finished loading.
    const Ref<VehicleBase> owner = trap->VehicleOwer ? nullptr : arena->GetVehicle(trap->OwnerId);
    if (owner && owner->VehicleResLoadFinished) trap->VehicleOwer = owner;  // smoke may follow its position
  }
}

}  // namespace

void TrapManager::CreateRemoteMine(PROTO_ARENA_LOGIC::TTrap Mine) {
  const auto* row = GetMetaData<StdTrap>(Mine.trapStdID);
  const Battlefield* arena = Battlefield::Now();
  if (!row || !arena) return;
  // Servers may leave out both: then it begins now, and stays there.
  if (Mine.gameTurn == 0) Mine.gameTurn = LockStepManager::Instance().GameTurn();
  // LayBullet dereferences targetPos, so it must not stay empty.
  if (!Mine.targetPos) Mine.targetPos = Mine.pos;
  const Ref<VehicleBase> owner = arena->GetVehicle(int(Mine.RemoteID));
  if (auto trap = MakeTrap(*row))
    LayTrap(std::move(trap), Mine, owner);
  else
    LayBullet(*row, Mine, owner);
}

void TrapManager::DestoryRemoteMine(std::uint32_t MineID) {
  auto& mines = Laid::Ins().mines;
  auto& traps = Laid::Ins().traps;
  // Ids are compared as int, the type in which they were stored when the trap was laid. Empty
  // references are passed over.
  const auto mine =
      std::ranges::find_if(mines, [&](const BulletRef& one) { return one && one->GetBulletGUID() == int(MineID); });
  if (mine != mines.end()) {
    // The copy is needed because erase invalidates the iterator. Erasing first also means that
    // DestroyBullet runs when the list no longer contains the bullet.
    const BulletRef gone = *mine;
    mines.erase(mine);
    return gone->DestroyBullet();
  }
  const auto trap = std::ranges::find(traps, int(MineID), [](const auto& one) { return one->BulletGUID; });
  if (trap == traps.end()) return;
  const auto gone = std::move(*trap);
  traps.erase(trap);
  gone->DestroyBullet();
}

void TrapManager::DestoryRemoteMines() {
  auto& mines = Laid::Ins().mines;
  auto& traps = Laid::Ins().traps;
  // The list is emptied before the loop starts, so whatever Vanish sets off can't disturb the
  // iteration or find these traps in Laid.
  for (const BulletRef& mine : std::exchange(mines, {}))
    if (mine) mine->Vanish();
  for (const auto& trap : std::exchange(traps, {})) trap->Vanish();
}

void TrapManager::ClearRemoteMines() {
  Laid::Ins().mines.clear();
  Laid::Ins().traps.clear();
}

void TrapManager::UpdateMineManager(float DeltaTime) {
  auto& mines = Laid::Ins().mines;
  auto& traps = Laid::Ins().traps;
  std::erase_if(mines, [](const BulletRef& mine) { return !mine; });
  FindOwners();
  // Both loops run over copies, because an update may lay or remove traps and so invalidate
  // iterators into the real lists. The copied shared_ptr also keeps a trap alive until its
  // OnUpdate returns. A bullet is tested again here, since the update of an earlier one may have
  // ended it.
  for (const BulletRef& mine : std::vector(mines))
    if (mine) Guard("trap", [&] { mine->UpdateBullet(DeltaTime); });
  for (const auto& trap : std::vector(traps)) Guard("trap", [&] { trap->OnUpdate(DeltaTime); });
}
