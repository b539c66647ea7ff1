#include "battle/hud/combat/BattleFlashBombUI.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "tables/rows_battle.h"

#include <algorithm>

std::span<const int> BattleFlashBombUI::Effects() const {
  static constexpr int kEffects[] = {60007, 6213801};
  return kEffects;
}
std::span<const int> BattleFlashBombExUI::Effects() const {
  static constexpr int kEffects[] = {2000103};
  return kEffects;
}

void BattleFlashBombUI::Update(float seconds) {
  constexpr float kComes = 0.2f, kGoes = 2;  // s
  const bool blind = mVehicle && !mVehicle->IsDie() && !mVehicle->IsFreeView &&
                     std::ranges::any_of(mVehicle->EffectManager().BattleEffects(), [this](const auto& effect) {
                       return effect->EffectData && std::ranges::count(Effects(), effect->EffectData->id) > 0;
                     });
  mWhite = std::clamp(mWhite + (blind ? seconds / kComes : -seconds / kGoes), 0.f, 1.f);
  UpdateActive(mFlash, mWhite > 0);
  if (mFlash) mFlash->color.a = mWhite;
}
