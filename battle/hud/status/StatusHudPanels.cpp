/*
 * Gathers the status panels of the battle display in one constant table. Each row ties a panel
 * class to the names it is found by, and some rows add the modes or the sorting layer.
 */
#include "battle/hud/minimap/MapDropsUI.h"
#include "battle/hud/status/BattleBufferUI.h"
#include "battle/hud/status/BattleReliveInfo.h"
#include "battle/hud/status/CountersUI.h"
#include "battle/hud/status/SkillCountersUI.h"
#include "battle/hud/status/SpectatorsUI.h"
#include "battle/hud/status/VehicleStateUI.h"

namespace {

constexpr HudPanelRow kPanels[] = {
    Panel<VehicleStateUI>("CanvasVehicleState"),
    Panel<CountersUI>("CanvasCounters"),
    Panel<SpectatorsUI>("CanvasSpectators", ModeSet::All(), GameUtil::ECANVAS_SORTING_LAYER::CANVAS_AREAN_LAYER_DIE),
    Panel<BattleBufferUI>("CanvasBuffs"),
    Panel<SkillCountersUI>("CanvasSkillCounters"),
    PanelIn<MapDropsUI>("Flags", "MapDrops", ModeSet::All()),
    Panel<BattleReliveInfo>("CanvasRelive", ModeSet::All(), GameUtil::ECANVAS_SORTING_LAYER::CANVAS_AREAN_LAYER_DIE),
};

}  // namespace

// The span stays valid after the call because the table has static storage.
std::span<const HudPanelRow> StatusHudPanels() { return kPanels; }
