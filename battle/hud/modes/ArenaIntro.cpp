/*
 * Ties battle modes to the introductions that can open them. The function stored by
 * RegisterBriefings looks up the mode when it is called, not when it is registered, and returns
 * whether an introduction has started.
 */
#include "battle/hud/modes/ArenaIntro.h"

#include "battle/hud/modes/ArenaPveBattleGifUI.h"
#include "battle/hud/modes/PVEInterminablePreBattleDescUILogic.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/race/RaceOpening.h"
#include "core/state/ArenaMatch.h"

#include <algorithm>

namespace {

constexpr struct {
  EBattleMode mode;
  bool (*show)();
} kOpenings[] = {
    {EBattleMode::EBattleModePVEEscort, ArenaPveBattleGifUI::Introduce},
    {EBattleMode::EBattleModePVEDefendAthena, ArenaPveBattleGifUI::Introduce},
    {EBattleMode::EBattleModeInfinite, PVEInterminablePreBattleDescUILogic::Introduce},
    {EBattleMode::EBattleModeRacingRazi, PlayRaceOpening},
};

}  // namespace

void RegisterBriefings() {
  LockStepSettings::Ins().briefing = [] {
    // show runs only for a row with the current mode, as && stops before it otherwise.
    return std::ranges::any_of(
        kOpenings, [](const auto& intro) { return intro.mode == ArenaMatch::Ins().BattleMode && intro.show(); });
  };
}
