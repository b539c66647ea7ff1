#include "battle/hud/combat/HitBadgesUI.h"

#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/combat/BattleStatLooks.h"
#include "battle/hud/combat/DamageTipLooks.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/visual/SideColors.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

namespace {
// Both sides hear it, from where the attacker is. Not when a plate or a shield took the hit, nor for missiles and
// mines.
void PlayCritical(const BattleEvents::Hit& hit) {
  constexpr int kCriticalHit = 10008, kDetonation = 10023;  // StdBattleEffect
  const DamageTipType kind = GetDamageTipType(hit);
  const bool critical = kind == DamageTipType::Tip_Crit;
  if (hit.change < 0 && (critical || kind == DamageTipType::Tip_Xunbao))
    hit.hitter->EffectManager().PlayEffect(
        {.StdEffectID = critical ? kCriticalHit : kDetonation, .PlayerTrigger = hit.hitter->IsCameraFocused()});
}
}  // namespace

void HitBadgesUI::Bind() {
  need("DamageSum", mDamageSum);
  for (std::size_t i = 0; i < mSlots.size(); ++i)
    mSlots[i].object = GetUIGameObject(mRoot, "DamegeInfo" + std::to_string(i + 1));
  BattleEvents::Ins().hit += {this, &HitBadgesUI::OnHit};
  BattleEvents::Ins().stats += {this, &HitBadgesUI::OnStats};
  // After a reconnection the old ones may come before the display is there.
  for (const auto& [id, stat] : ArenaRoster::Ins().OwnStats) mKnown[id] = stat.value;
}

// A spectator goes on to another player, whose hits don't add to those of the one before.
void HitBadgesUI::Follow(const Ref<VehicleBase>&) {
  for (Slot& slot : mSlots) slot.time = 0;
  mDamage = 0;
  mDamageTime = 0;
  UpdateLabel(mDamageSum, "");
}

void HitBadgesUI::Update(float seconds) {
  if (mDamageTime > 0 && (mDamageTime -= seconds) <= 0) {
    mDamage = 0;
    UpdateLabel(mDamageSum, "");
  }
  for (Slot& slot : mSlots) {
    if (slot.stat == 0 || (slot.time -= seconds) > 0) continue;
    slot = {.object = slot.object};
    UpdateActive(slot.object, false);
  }
}

// Adds up hits in quick succession, for example of a machine gun.
void HitBadgesUI::OnHit(const BattleEvents::Hit& hit) {
  constexpr float kShown = 1.3f;  // s
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  if (!own || !hit.hitter || hit.hitter == hit.vehicle || hit.change > 0) return;
  if (hit.hitter == own || hit.vehicle == own) PlayCritical(hit);
  // While a screen covers the battle, there is no sum: it would appear when that closes.
  if (hit.hitter != own || !mDamageSum || !mRoot->Active()) return;
  mDamage -= hit.change;
  mDamageTime = kShown;
  UpdateLabel(mDamageSum, mDamage > 0 ? std::to_string(mDamage) : L("ID_Hit_NoDamage"),
              hit.record.DamageType == PROTO_ARENA_LOGIC::eDamage_BaoJi ? kEnemyColor : engine::Color{1, 1, 1, 1});
  UICommonUtil::PlayAnimation(Ref<engine::Node>(&mDamageSum->Node()));
}

// What comes before the start was done before a reconnection. A destroyed player's mines may still hit somebody: while
// they watch a teammate, the badge would seem to be the teammate's.
void HitBadgesUI::OnStats(std::span<const PROTO_ARENA_LOGIC::TStat> stats) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  const bool isNew = arena && arena->IsGameStart() && followed && followed->IsLocalVehicle();
  for (const auto& stat : stats) {
    std::uint32_t& known = mKnown[stat.statID];
    if (isNew && stat.value > known && BattleStatLook::Of(stat.statID).HasBadge())
      ShowMissileDamageInfo(stat.statID, stat.value - known);
    known = stat.value;
  }
}

void HitBadgesUI::ShowMissileDamageInfo(std::uint32_t stat, std::uint32_t more) {
  constexpr float kShown = 3;  // s
  auto slot = std::ranges::find(mSlots, stat, &Slot::stat);
  if (slot == mSlots.end()) slot = std::ranges::min_element(mSlots, {}, &Slot::time);  // a free one, or the oldest
  if (slot->stat != stat) slot->count = 0;
  const bool isNew = slot->count == 0;
  slot->stat = stat;
  slot->count += more;
  slot->time = kShown;
  const BattleStatLook& look = BattleStatLook::Of(stat);
  if (const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle(); own && look.effect)
    own->EffectManager().PlayEffect(look.effect);
  UpdateActive(slot->object, true);
  UpdateSprite(GetUIComponet<engine::Sprite>(slot->object, "Image"), look.icon);
  if (slot->object) UpdateSprite(slot->object->Get<engine::Sprite>(), look.ground);
  UpdateLabel(slot->object, "Desc", L(look.text));
  UpdateLabel(slot->object, "HitDesc", slot->count > 1 ? "×" + std::to_string(slot->count) : "");
  // A machine gun counts on several times a second: then only the count moves, not the whole badge.
  UICommonUtil::PlayAnimation(isNew ? slot->object : GetUIGameObject(slot->object, "HitDesc"));
}
