#include "battle/weapons/traps/TrapEffect.h"

#include "tables/rows_battle.h"
#include "tables/store.h"

void TrapEffect::Begin(const Ref<VehicleBase>& owner, int guid, std::int64_t stdEffect, engine::Vec3 pos) {
  const auto* row = GetMetaData<StdBattleEffect>(stdEffect);
  mOwner = owner;
  mGuid = -guid;  // positive ids belong to buffs
  if (!row || !owner) return;
  owner->EffectManager().ApplyEffect({.StdBufferID = mGuid,
                                      .StdEffectID = int(row->id),
                                      .EffectTime = row->buffer_time / 1000,
                                      .Pos = pos,
                                      .ShowBufferIcon = false,
                                      .IsCancleInview = true,
                                      .PlayType = Play_Loop});
}

void TrapEffect::End() {
  if (mOwner) mOwner->EffectManager().RemoveEffect(mGuid);
  mOwner = nullptr;
}

std::shared_ptr<BattleEffect> TrapEffect::Effect() const {
  return mOwner ? mOwner->EffectManager().FindEffect(mGuid) : nullptr;
}
void TrapEffect::Show(bool shown) const {
  if (const auto effect = Effect()) effect->Hidden = !shown;
}
Ref<engine::Node> TrapEffect::Object() const {
  const auto effect = Effect();
  return effect ? effect->GetCachedParticle() : nullptr;
}
