#include "battle/hud/modes/BattleNormalModeTopUI.h"

namespace {

using enum EBattleMode;
constexpr ModeSet kTwoSides{EBattleModeNormal,        EBattleModeCenterFlag,      EBattleModeKillCount,
                            EBattleModeMultiFlag,     EBattleModePVPDefendAthena, EBattleModeArmyBattle,
                            EBattleModeArmyBattleGame};
constexpr HudPanelRow kPanels[] = {
    PanelIn<BattleNormalModeTopUI>("TopBar", "NormalModeObj", kTwoSides),
};

}  // namespace

std::span<const HudPanelRow> ModeHudPanels() { return kPanels; }
