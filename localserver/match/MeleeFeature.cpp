/*
 * Registers a board whose period is the lobby's current week, asked anew through a callback, and
 * at the end of a normal scuffle adds the scuffle score of each seat with a nonzero role.
 */
#include "localserver/battle/Fights.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "tables/row_names.h"

using namespace localserver;

// Adds up the points of melees for a weekly leaderboard.
void MeleeFeature(Lobby& lobby) {
  Scores& scores = lobby.Part<Scores>();
  scores.Has(BoardId::Melee, {.period = [&lobby] { return lobby.Week(); }, .mail = kMeleeMail});
  lobby.Part<Fights>().OnEnded([&scores](BattleResult& result) {
    if (result.matchMode != EMatchMode::EMatchModeNormalScuffle) return;
    for (const BattleResult::Of& of : result.seats)
      if (const RoleId role = RoleOf(of.role)) scores.Add(BoardId::Melee, role, of.report.scuffle_score);
  });
}
