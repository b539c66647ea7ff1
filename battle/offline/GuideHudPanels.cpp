/*
 * Ties the panel CanvasGuide to GuideTaskUI, for battles in guide mode.
 */
#include "battle/offline/GuideTaskUI.h"

namespace {
constexpr HudPanelRow kPanels[] = {Panel<GuideTaskUI>("CanvasGuide", {EBattleMode::EBattleModeGuide})};
}  // namespace

std::span<const HudPanelRow> GuideHudPanels() { return kPanels; }
