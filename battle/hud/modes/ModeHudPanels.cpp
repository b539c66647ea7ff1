/*
 * Lists which panels of the battle display belong to which modes, as a constant table that
 * ModeHudPanels() hands out. A row ties a panel class to the names of its objects and to a set of
 * modes. The sets above the table are shared by rows or give a name to a longer group.
 */
#include "battle/hud/minimap/MapFlagsUI.h"
#include "battle/hud/modes/AreanRacePveUI.h"
#include "battle/hud/modes/ArenaChatUI.h"
#include "battle/hud/modes/BasePanels.h"
#include "battle/hud/modes/BattleMeleeModeTopUI.h"
#include "battle/hud/modes/BattleModeKillCount.h"
#include "battle/hud/modes/BattleNormalModeTopUI.h"
#include "battle/hud/modes/FlagPanels.h"
#include "battle/hud/modes/MissionPanels.h"
#include "battle/hud/modes/NoticePanels.h"
#include "battle/hud/modes/SpecialPanels.h"
#include "battle/hud/modes/TestDriveUI.h"

namespace {

using enum EBattleMode;
// Decides about the usual top bar alone. The endless mode uses the same class with another object
// and has a row of its own.
constexpr ModeSet kTwoSides{EBattleModeNormal,        EBattleModeCenterFlag,      EBattleModeKillCount,
                            EBattleModeMultiFlag,     EBattleModePVPDefendAthena, EBattleModeArmyBattle,
                            EBattleModeArmyBattleGame};
// Modes with flags on the map. The circle of a melee counts as a flag, too.
constexpr ModeSet kFlags{EBattleModeCenterFlag, EBattleModeMultiFlag, EBattleModeNormalScuffle};
// The first side with a number of kills wins.
constexpr ModeSet kKills{EBattleModeNormal, EBattleModeKillCount, EBattleModeArmyBattle};
constexpr ModeSet kAboutOne{EBattleModePVEEscort, EBattleModePVEDefendAthena, EBattleModeClimbingTower,
                            EBattleModeInfinite};  // a single target to protect or destroy
// The modes of kAboutOne and the defence between players. That one has bases instead of a single
// target, so it gets BattleBasesUI in place of BattleTargetUI but needs the markers, too. A mode
// added to kAboutOne usually belongs here as well.
constexpr ModeSet kMarked{EBattleModePVEEscort, EBattleModePVEDefendAthena, EBattleModeClimbingTower,
                          EBattleModeInfinite, EBattleModePVPDefendAthena};
// A mode gets the panels of all rows that contain it. EBattleModeInfinite, for example, has
// BattleNormalModeTopUI, BattleTargetUI, TargetMarkerUI, MissionProgressUI,
// ArenaBattleBroadcastNoticeUI and ArenaChatUI. The chat's row names the modes without it, so a
// new mode has the chat unless it is excluded there, while the other rows must name it.
constexpr HudPanelRow kPanels[] = {
    PanelIn<BattleNormalModeTopUI>("TopBar", "NormalModeObj", kTwoSides),
    PanelIn<BattleMeleeModeTopUI>("TopBar", "MeleeModeObj", {EBattleModeNormalScuffle}),
    PanelIn<BattleModeCenterFlag>("ModeState", "BattleModeCenterFlag", {EBattleModeCenterFlag}),
    PanelIn<BattleModeMultiFlag>("ModeState", "BattleModeMultiFlag", {EBattleModeMultiFlag}),
    PanelIn<BattleNormalModeTopUI>("TopBar", "InterminableModeObj", {EBattleModeInfinite}),
    PanelIn<BattleTargetUI>("ModeState", "PveEscortObj", kAboutOne),
    PanelIn<BattleBasesUI>("ModeState", "BattleModeBases", {EBattleModePVPDefendAthena}),
    Panel<TargetMarkerUI>("CanvasMissionTarget", kMarked, GameUtil::ECANVAS_SORTING_LAYER::DEFAULT),
    PanelIn<ArenaPvePataMainUI>("TopBar", "BattleModePata", {EBattleModeClimbingTower}),
    Panel<MissionProgressUI>("CanvasMission", MissionProgressUI::kModes),
    PanelIn<MissionWayUI>("Flags", "MapWay", {EBattleModePVEEscort}),
    Panel<ArenaPveNoticeUI>("CanvasBattlePveNotice", {EBattleModePVEEscort, EBattleModePVEDefendAthena}),
    Panel<ArenaBattleBroadcastNoticeUI>("CanvasBattleBroadcastNotice", {EBattleModeArmyBoss, EBattleModeInfinite}),
    PanelIn<BattleModeKillCount>("ModeState", "BattleModeKillCount", kKills),
    Panel<FlagMarkersUI>("CanvasFlags", kFlags, GameUtil::ECANVAS_SORTING_LAYER::DEFAULT),
    PanelIn<MapFlagsUI>("Flags", "MapFlags", kFlags),
    Panel<ArenaChatUI>("CanvasArenaChat",
                       ModeSet::All().Without({EBattleModeRacingRazi, EBattleModeClimbingTower, EBattleModeGuide})),
    Panel<AreanRacePveUI>("CanvasPVERaceUI", {EBattleModeRacingRazi}),
    Panel<TestDriveUI>("CanvasTestDrive", {EBattleModeTestDrive}),
};

}  // namespace

// The span points into the constant table and copies nothing, so callers may keep it.
std::span<const HudPanelRow> ModeHudPanels() { return kPanels; }
