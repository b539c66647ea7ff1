#include "battle/hud/modes/BattleMeleeModeTopUI.h"

#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/vehicle/BattleEvents.h"
#include "ui/language/StringMessageLoc.h"

void BattleMeleeModeTopUI::Bind() {
  BattleEvents::Ins().score += {this, &BattleMeleeModeTopUI::SyncMeleeScore};
  SyncMeleeScore();
}

void BattleMeleeModeTopUI::SyncMeleeScore() {
  const ArenaRoster& roster = ArenaRoster::Ins();
  const int place = roster.OwnPlace();
  if (!place) return;
  UpdateLabel(mRoot, "Score", std::to_string(roster.ArenaLoadingPlayers[std::size_t(place - 1)].MeleeScore));
  UpdateLabel(mRoot, "SelfRank", L(Format("ID_ScufflePlayer_Rank_{0}", place)));
}
