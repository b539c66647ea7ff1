/*
 * Supplies a table with a single row, the voice panel, left out of four modes.
 */
#include "battle/hud/status/VoicePanel.h"

std::span<const HudPanelRow> VoiceHudPanels() {
  using enum EBattleMode;
  // Static, because the returned span points into it.
  static constexpr HudPanelRow kPanels[] = {PanelIn<VoicePanel>(
      "Corner", "VoicePanel",
      ModeSet::All().Without({EBattleModeGuide, EBattleModeTestDrive, EBattleModeRacingRazi, EBattleModeRunMap}))};
  return kPanels;
}
