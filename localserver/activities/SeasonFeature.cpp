/*
 * Numbers the seasons and settles each player's last one when a new one begins. The number is the
 * month's plus a count of skipped seasons kept under player 0, and each player's own tally holds
 * the season they last reached.
 */
#include "localserver/activities/Seasons.h"
#include "localserver/match/Scores.h"

using namespace localserver;

namespace {
Counter Skipped(Lobby& lobby) { return lobby.Of(0).Tally("seasons skipped", Period::Ever); }
}  // namespace

Seasons::Seasons(Lobby& lobby) : lobby_(lobby) {}

std::int64_t Seasons::Now() const { return Scores::MonthOf(lobby_.Time()) + Skipped(lobby_); }
std::int64_t Seasons::Begins() { return Scores::MonthBegins(Scores::Month()); }
std::int64_t Seasons::Ends() { return Scores::MonthBegins(Scores::Month() + 1); }

void Seasons::Begin(const Player& player) const {
  Counter last = player.Tally("season", Period::Ever);
  const std::int64_t ended = last, now = Now();
  if (ended == now) return;
  Player self = player;
  lobby_.EndDays(self);  // what was earned on the season's last day still counts for it
  last = now;
  // A player with no stored season has 0 here and nothing to settle.
  if (ended && ended < now)  // else the clock was ahead
    for (const Settle& settle : settles_) settle(player, ended);
}

void Seasons::Skip() const {
  // Raised first, so that Begin sees the new number for each player.
  ++Skipped(lobby_);
  lobby_.ForAll([this](const Player& player) { Begin(player); });
}

void SeasonFeature(Lobby& lobby) {
  Seasons& seasons = lobby.Part<Seasons>();
  lobby.OnNewDay([&seasons](Player& player) { seasons.Begin(player); });
  lobby.Cheat("season", [&seasons](Player&, const Lobby::Words&) {
    seasons.Skip();
    return "the next season has begun";
  });
}
