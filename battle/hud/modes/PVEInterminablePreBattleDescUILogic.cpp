/*
 * Opens the briefing of the endless mode and supplies its words, which come from that mode's table
 * row. The words are updated two seconds after the base class has shown the window.
 */
#include "battle/hud/modes/PVEInterminablePreBattleDescUILogic.h"

#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

bool PVEInterminablePreBattleDescUILogic::Introduce() {
  UISubsystem::PushUIPlugin<PVEInterminablePreBattleDescUILogic>();
  return true;
}

void PVEInterminablePreBattleDescUILogic::ShowUI(const Param& param) {
  constexpr double kWindowOpens = 2;  // s until the window has opened
  MissionBriefing::ShowUI(param);
  After(kWindowOpens, [this] { UpdateMissionDes(); });
}

MissionBriefing::Words PVEInterminablePreBattleDescUILogic::Mission() const {
  const auto* mode = GetMetaData<StdPveMode>(int(EMatchMode::EMatchModeInfinite));
  // Without a table row, the briefing gets empty words.
  if (!mode) return {};
  return {L(mode->name), L(mode->fight_bg), L(mode->fightdesc)};
}
