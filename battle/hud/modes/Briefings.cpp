/*
 * Picks the introduction for the current battle mode and hands it to the lockstep settings as a
 * callback. When that runs, it searches the table for a row of this mode whose function returns
 * true, then starts the background music and returns true. Without such a row it returns false and
 * leaves the music alone.
 */
#include "battle/hud/modes/Briefings.h"

#include "battle/hud/modes/ArenaPveBattleGifUI.h"
#include "battle/hud/modes/PVEInterminablePreBattleDescUILogic.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/race/RaceOpening.h"
#include "battle/stage/BattleStage.h"
#include "core/state/ArenaMatch.h"

#include <algorithm>

namespace {

constexpr struct {
  EBattleMode mode;
  bool (*show)();
} kBriefings[] = {
    {EBattleMode::EBattleModePVEEscort, ArenaPveBattleGifUI::Introduce},
    {EBattleMode::EBattleModePVEDefendAthena, ArenaPveBattleGifUI::Introduce},
    {EBattleMode::EBattleModeInfinite, PVEInterminablePreBattleDescUILogic::Introduce},
    {EBattleMode::EBattleModeRacingRazi, PlayRaceOpening},
};

}  // namespace

void RegisterBriefings() {
  LockStepSettings::Ins().briefing = [] {
    const bool shown = std::ranges::any_of(
        kBriefings, [](const auto& one) { return one.mode == ArenaMatch::Ins().BattleMode && one.show(); });
    if (shown) BattleStage::PlayBGMMusic();
    return shown;
  };
}
