#include "battle/hud/modes/ArenaChatUI.h"
#include "battle/hud/modes/BattleNormalModeTopUI.h"
#include "battle/hud/modes/TestDriveUI.h"

namespace {

using enum EBattleMode;
constexpr ModeSet kTwoSides{EBattleModeNormal,        EBattleModeCenterFlag,      EBattleModeKillCount,
                            EBattleModeMultiFlag,     EBattleModePVPDefendAthena, EBattleModeArmyBattle,
                            EBattleModeArmyBattleGame};
constexpr HudPanelRow kPanels[] = {
    PanelIn<BattleNormalModeTopUI>("TopBar", "NormalModeObj", kTwoSides),
    Panel<ArenaChatUI>("CanvasArenaChat", ModeSet::All().Without({EBattleModeRacingRazi, EBattleModeClimbingTower})),
    Panel<TestDriveUI>("CanvasTestDrive", {EBattleModeTestDrive}),
};

}  // namespace

std::span<const HudPanelRow> ModeHudPanels() { return kPanels; }
