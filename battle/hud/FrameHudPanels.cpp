/*
 * Supplies the table rows for panels that frame the battle display, each pairing a class with its
 * layout, rule sets and layer.
 */
#include "battle/hud/ArenaWinReasonUI.h"
#include "battle/hud/KeyLegendUI.h"
#include "battle/hud/minimap/MipmapUI.h"
#include "battle/hud/status/BattlePlayerStateInfoUI.h"
#include "battle/hud/status/MatchStateUI.h"

namespace {

constexpr auto kMap = GameUtil::ECANVAS_SORTING_LAYER::CANVAS_AREAN_LAYER_MINMAP;
// Without a mode set a row holds for every rule set, and without a layer it goes on the main UI
// layer; CanvasWinReason relies on both defaults.
constexpr HudPanelRow kPanels[] = {
    Panel<BattlePlayerStateInfoUI>("CanvasVehicleInfo", ModeSet::All().Without({EBattleMode::EBattleModeRacingRazi})),
    Panel<MatchStateUI>("CanvasMatchState", ModeSet::All().Without({EBattleMode::EBattleModeGuide})),
    Panel<MipmapUI>("CanvasMipmap", ModeSet::All(), kMap),
    Panel<ArenaWinReasonUI>("CanvasWinReason"),
    // In races the ranking of the racers occupies this place.
    Panel<KeyLegendUI>("KeyLegend",
                       ModeSet::All().Without({EBattleMode::EBattleModeGuide, EBattleMode::EBattleModeRacingRazi})),
};

}  // namespace

std::span<const HudPanelRow> FrameHudPanels() { return kPanels; }
