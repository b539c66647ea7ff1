/*
 * Lists the combat panels of the battle display, and hands the list out as a span. Each row ties a
 * panel class to the name of a canvas and, where stated, to battle modes and a sorting layer. Rows
 * that give only a name leave the rest to the defaults of Panel.
 */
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

namespace {

// In the one mode that has BattleFlashBombExUI, BattleFlashBombUI is listed as well. They don't
// disturb each other, since each has its own canvas and reacts to other effect ids.
constexpr HudPanelRow kPanels[] = {
    Panel<HeadBarsUI>("CanvasHeads", ModeSet::All(), GameUtil::ECANVAS_SORTING_LAYER::DEFAULT),
    Panel<AimedTargetUI>("CanvasAimedTarget", ModeSet::All(), GameUtil::ECANVAS_SORTING_LAYER::DEFAULT),
    Panel<FireLightsUI>("CanvasFireLights", ModeSet::All(), GameUtil::ECANVAS_SORTING_LAYER::DEFAULT),
    Panel<DamageTip>("CanvasDamageTipUI", ModeSet::All(), GameUtil::ECANVAS_SORTING_LAYER::DEFAULT),
    Panel<VehicleCollimator>("CanvasCollimation", ModeSet::All(),
                             GameUtil::ECANVAS_SORTING_LAYER::CANVAS_AREAN_LAYER_HUD),
    Panel<BattleFlashBombUI>("CanvasBattleFlashBomb", ModeSet::All(),
                             GameUtil::ECANVAS_SORTING_LAYER::CANVAS_AREAN_LAYER_HUD),
    Panel<BattleFlashBombExUI>("CanvasBattleFlashBomb2", {EBattleMode::EBattleModeRacingRazi},
                               GameUtil::ECANVAS_SORTING_LAYER::CANVAS_AREAN_LAYER_HUD),
    Panel<SkillButtonsUI>("CanvasSkills"),
    Panel<BattleHitInfoUI>("CanvasVehicleBattleInfo"),
    Panel<OwnTasksUI>("CanvasTasks"),
    Panel<HitBadgesUI>("CanvasHitBadges"),
    Panel<BattleKillEffectUI>("CanvasKillEffect"),
    Panel<SpottedUI>("CanvasSpotted"),
    // also over the large map
    Panel<MissileWarningUI>("CanvasMissile", ModeSet::All(),
                            GameUtil::ECANVAS_SORTING_LAYER::CANVAS_AREAN_LAYER_EFFECT),
};

}  // namespace

// The table is constant and static, so the span stays valid; a new combat panel needs its header
// and a row above.
std::span<const HudPanelRow> CombatHudPanels() { return kPanels; }
