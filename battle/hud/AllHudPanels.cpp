/*
 * Lists the panels that a battle can show, as one constant table. A row ties a panel class to the
 * name of its node, to the battle modes that use it and, where given, to a sorting layer; PanelIn
 * names a parent and a child below it instead of a single canvas. The mode sets at the top are
 * shared by several rows or explain a choice, and a panel for a new mode usually means a change to
 * one of these sets rather than a new row.
 */
#include "battle/hud/ArenaWinReasonUI.h"
#include "battle/hud/KeyLegendUI.h"
#include "battle/hud/combat/AimedTargetUI.h"
#include "battle/hud/combat/BattleFlashBombUI.h"
#include "battle/hud/combat/BattleHitInfoUI.h"
#include "battle/hud/combat/BattleKillEffectUI.h"
#include "battle/hud/combat/DamageTip.h"
#include "battle/hud/combat/FireLightsUI.h"
#include "battle/hud/combat/HeadBarsUI.h"
#include "battle/hud/combat/HitBadgesUI.h"
#include "battle/hud/combat/MissileWarningUI.h"
#include "battle/hud/combat/OwnTasksUI.h"
#include "battle/hud/combat/SkillButtonsUI.h"
#include "battle/hud/combat/SpottedUI.h"
#include "battle/hud/combat/VehicleCollimator.h"
#include "battle/hud/minimap/MapDropsUI.h"
#include "battle/hud/minimap/MapFlagsUI.h"
#include "battle/hud/minimap/MipmapUI.h"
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
#include "battle/hud/status/BattleBufferUI.h"
#include "battle/hud/status/BattlePlayerStateInfoUI.h"
#include "battle/hud/status/BattleReliveInfo.h"
#include "battle/hud/status/CountersUI.h"
#include "battle/hud/status/MatchStateUI.h"
#include "battle/hud/status/SkillCountersUI.h"
#include "battle/hud/status/SpectatorsUI.h"
#include "battle/hud/status/VehicleStateUI.h"
#include "battle/hud/status/VoicePanel.h"
#include "battle/offline/GuideTaskUI.h"

// The rows are constants in static storage, so the returned span stays valid for the whole run and
// callers need no copy. The two using declarations bring in the modes and layers by their bare
// names, which keeps the rows short; a name that exists in both enums would clash here.
std::span<const HudPanelRow> AllHudPanels() {
  using enum EBattleMode;
  using enum GameUtil::ECANVAS_SORTING_LAYER;
  // These modes share the bar NormalModeObj. EBattleModeInfinite is absent although it uses the
  // same class, BattleNormalModeTopUI: it has a row of its own with another node,
  // InterminableModeObj. Adding it here as well would give that mode two such bars.
  static constexpr ModeSet kTwoSides{EBattleModeNormal,        EBattleModeCenterFlag,      EBattleModeKillCount,
                                     EBattleModeMultiFlag,     EBattleModePVPDefendAthena, EBattleModeArmyBattle,
                                     EBattleModeArmyBattleGame};
  // Modes with flags on the map. The circle of a melee counts as a flag, too.
  static constexpr ModeSet kFlags{EBattleModeCenterFlag, EBattleModeMultiFlag, EBattleModeNormalScuffle};
  // The first side with a number of kills wins.
  static constexpr ModeSet kKills{EBattleModeNormal, EBattleModeKillCount, EBattleModeArmyBattle};
  // Decides who gets BattleTargetUI below ModeState. EBattleModePVPDefendAthena doesn't belong
  // here, because BattleBasesUI fills that place in it.
  static constexpr ModeSet kAboutOne{EBattleModePVEEscort, EBattleModePVEDefendAthena, EBattleModeClimbingTower,
                                     EBattleModeInfinite};  // a single target to protect or destroy
  // The modes of kAboutOne and, in addition, EBattleModePVPDefendAthena, which also needs markers
  // in the field though its state panel is a different one. A mode added to kAboutOne has to be
  // added here, too, if it is to show the markers.
  static constexpr ModeSet kMarked{EBattleModePVEEscort, EBattleModePVEDefendAthena, EBattleModeClimbingTower,
                                   EBattleModeInfinite, EBattleModePVPDefendAthena};
  // No mode has two rows below TopBar, nor two below ModeState, so these panels never compete for
  // the same place; keep it so when a mode joins a set. Below Flags they do overlap, since
  // MapDrops is there in all modes. As an example, EBattleModeCenterFlag selects NormalModeObj in
  // TopBar, BattleModeCenterFlag in ModeState, CanvasFlags, and MapFlags in Flags, besides the
  // rows for all modes. EBattleModeNormal takes the same bar, but BattleModeKillCount in ModeState
  // and nothing for flags.
  static constexpr HudPanelRow kPanels[] = {
      Panel<HeadBarsUI>("CanvasHeads", ModeSet::All(), DEFAULT),
      Panel<AimedTargetUI>("CanvasAimedTarget", ModeSet::All(), DEFAULT),
      Panel<FireLightsUI>("CanvasFireLights", ModeSet::All(), DEFAULT),
      Panel<DamageTip>("CanvasDamageTipUI", ModeSet::All(), DEFAULT),
      Panel<VehicleCollimator>("CanvasCollimation", ModeSet::All(), CANVAS_AREAN_LAYER_HUD),
      Panel<BattleFlashBombUI>("CanvasBattleFlashBomb", ModeSet::All(), CANVAS_AREAN_LAYER_HUD),
      Panel<BattleFlashBombExUI>("CanvasBattleFlashBomb2", ModeSet::All(), CANVAS_AREAN_LAYER_HUD),
      // Under the badges, which reach there on narrow screens. In races the ranking of the racers occupies its place.
      Panel<KeyLegendUI>("KeyLegend", ModeSet::All().Without({EBattleModeGuide, EBattleModeRacingRazi})),
      Panel<SkillButtonsUI>("CanvasSkills"),
      Panel<BattleHitInfoUI>("CanvasVehicleBattleInfo"),
      Panel<OwnTasksUI>("CanvasTasks"),
      Panel<HitBadgesUI>("CanvasHitBadges"),
      Panel<BattleKillEffectUI>("CanvasKillEffect"),
      Panel<SpottedUI>("CanvasSpotted"),
      // also over the large map
      Panel<MissileWarningUI>("CanvasMissile", ModeSet::All(), CANVAS_AREAN_LAYER_EFFECT),
      Panel<BattlePlayerStateInfoUI>("CanvasVehicleInfo", ModeSet::All().Without({EBattleModeRacingRazi})),
      Panel<MatchStateUI>("CanvasMatchState", ModeSet::All().Without({EBattleModeGuide})),
      Panel<MipmapUI>("CanvasMipmap", ModeSet::All(), CANVAS_AREAN_LAYER_MINMAP),
      Panel<ArenaWinReasonUI>("CanvasWinReason"),
      Panel<GuideTaskUI>("CanvasGuide", {EBattleModeGuide}),
      PanelIn<BattleNormalModeTopUI>("TopBar", "NormalModeObj", kTwoSides),
      PanelIn<BattleMeleeModeTopUI>("TopBar", "MeleeModeObj", {EBattleModeNormalScuffle}),
      PanelIn<BattleModeCenterFlag>("ModeState", "BattleModeCenterFlag", {EBattleModeCenterFlag}),
      PanelIn<BattleModeMultiFlag>("ModeState", "BattleModeMultiFlag", {EBattleModeMultiFlag}),
      PanelIn<BattleNormalModeTopUI>("TopBar", "InterminableModeObj", {EBattleModeInfinite}),
      PanelIn<BattleTargetUI>("ModeState", "PveEscortObj", kAboutOne),
      PanelIn<BattleBasesUI>("ModeState", "BattleModeBases", {EBattleModePVPDefendAthena}),
      Panel<TargetMarkerUI>("CanvasMissionTarget", kMarked, DEFAULT),
      PanelIn<ArenaPvePataMainUI>("TopBar", "BattleModePata", {EBattleModeClimbingTower}),
      Panel<MissionProgressUI>("CanvasMission", MissionProgressUI::kModes),
      PanelIn<MissionWayUI>("Flags", "MapWay", {EBattleModePVEEscort}),
      Panel<ArenaPveNoticeUI>("CanvasBattlePveNotice", {EBattleModePVEEscort, EBattleModePVEDefendAthena}),
      Panel<ArenaBattleBroadcastNoticeUI>("CanvasBattleBroadcastNotice", {EBattleModeArmyBoss, EBattleModeInfinite}),
      PanelIn<BattleModeKillCount>("ModeState", "BattleModeKillCount", kKills),
      Panel<FlagMarkersUI>("CanvasFlags", kFlags, DEFAULT),
      PanelIn<MapFlagsUI>("Flags", "MapFlags", kFlags),
      Panel<ArenaChatUI>("CanvasArenaChat",
                         ModeSet::All().Without({EBattleModeRacingRazi, EBattleModeClimbingTower, EBattleModeGuide})),
      Panel<AreanRacePveUI>("CanvasPVERaceUI", {EBattleModeRacingRazi}),
      Panel<TestDriveUI>("CanvasTestDrive", {EBattleModeTestDrive}),
      Panel<VehicleStateUI>("CanvasVehicleState"),
      Panel<CountersUI>("CanvasCounters"),
      Panel<SpectatorsUI>("CanvasSpectators", ModeSet::All(), CANVAS_AREAN_LAYER_DIE),
      Panel<BattleBufferUI>("CanvasBuffs"),
      Panel<SkillCountersUI>("CanvasSkillCounters"),
      PanelIn<MapDropsUI>("Flags", "MapDrops", ModeSet::All()),
      Panel<BattleReliveInfo>("CanvasRelive", ModeSet::All(), CANVAS_AREAN_LAYER_DIE),
      PanelIn<VoicePanel>(
          "Corner", "VoicePanel",
          ModeSet::All().Without({EBattleModeGuide, EBattleModeTestDrive, EBattleModeRacingRazi, EBattleModeRunMap})),
  };
  // The array converts to a span that carries its length, so a new row needs no count to be
  // adjusted.
  return kPanels;
}
