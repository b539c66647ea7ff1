/*
 * Turns a blinding effect on the followed vehicle into a white sprite. Update searches the
 * vehicle's effects for the ids from Effects, which the derived class replaces, and moves mWhite
 * between 0 and 1.
 */
#include "battle/hud/combat/BattleFlashBombUI.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "tables/rows_battle.h"

#include <algorithm>
#include <utility>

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
  std::shared_ptr<const BattleEffect> cause;
  if (mVehicle && !mVehicle->IsDie() && !mVehicle->IsFreeView)
    for (const auto& effect : mVehicle->EffectManager().BattleEffects())
      if (effect->EffectData && std::ranges::count(Effects(), effect->EffectData->id) > 0) cause = effect;
  // Another effect object starts a new whitening, even if its kind is the same.
  if (std::exchange(mCause, cause) != cause) mBegins = cause != nullptr;
  // For as long as the buff was announced: a server may remove it much later.
  const bool blind = cause && (mBegins || cause->TimeLeft() > 0);
  // Whitening fully takes 0.2 s and clearing 2 s, so a 0.1 s frame adds 0.5 or removes 0.05.
  mWhite = std::clamp(mWhite + (blind ? seconds / kComes : -seconds / kGoes), 0.f, 1.f);
  mBegins = mBegins && mWhite < 1;
  UpdateActive(mFlash, mWhite > 0);
  if (mFlash) mFlash->color.a = mWhite;
}
