/*
 * Shows the map, the rules and both sides while a battle loads. ReloadDatas fills everything once;
 * after that the roster event redraws only the players, and the score event only the rules.
 * Subclasses change how the players are split by overriding Players().
 */
#include "battle/results/loading/ArenaLoadingUI.h"

#include "battle/hud/HudModes.h"
#include "battle/vehicle/BattleEvents.h"
#include "core/state/ArenaMatch.h"
#include "platform/phones/PhoneHints.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/loading/LoadingTexture.h"

#include <numeric>

namespace {

// A whole number, cut off: 1990 and 2001 give 3991 / 2 = 1995. The sum has 64 bits, and an empty
// camp is divided by 1, so it shows 0.
std::string MeanScore(const std::vector<PlayerFacts>& camp) {
  const auto add = [](std::uint64_t sum, const PlayerFacts& player) { return sum + player.ladderScore; };
  return std::to_string(std::accumulate(camp.begin(), camp.end(), std::uint64_t(0), add) /
                        std::max(camp.size(), std::size_t(1)));
}

}  // namespace

void ArenaLoadingUI::LoadResource() {
  need("BluePlayers", mOwn);
  need("RedPlayers", mOthers);
  BattleEvents::Ins().roster += {*this, [this] {
                                   if (IsVisible()) ShowPlayers();
                                 }};
  // Unlike the players, the rules are written even while the screen is hidden.
  BattleEvents::Ins().score += {*this, [this] { ShowRules(); }};
}

void ArenaLoadingUI::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  PhoneHints::WriteHints(PhoneHints::Moment::ToBattle);
}

PlayerCamps ArenaLoadingUI::Players() const {
  PlayerCamps camps = PlayerCamps::Of(ArenaRoster::Ins().ArenaLoadingPlayers);
  camps.SortByMatchTeam();
  return camps;
}

void ArenaLoadingUI::ReloadDatas() {
  const ArenaMatch& match = ArenaMatch::Ins();
  LoadingTextureManager::ShowMap(Find<engine::Picture>("MapTexture1"), match.ClientSceneName);
  UpdateLabel("ArenaName", L(match.ArenaMapName));
  ShowRules();
  ShowPlayers();
  constexpr double kMeet = 0.5;  // s
  // Only ReloadDatas starts the effect. The events call ShowRules and ShowPlayers directly, so it
  // does not play again whenever somebody gets ready.
  After(kMeet, [this] { UIHelper::PlayParitcle(Find<engine::Node>("VSParticle"), true); });
}

// They may come from the battle's server only now.
void ArenaLoadingUI::ShowRules() {
  const HudMode& mode = HudMode::Of(ArenaMatch::Ins().BattleMode);
  UpdateLabel("ModeName", L("ID_" + std::string(mode.name)));
  UpdateLabel("WinCondition", mode.HowToWin());
}

// Again whenever somebody is ready, or has taken the place of a computer player.
void ArenaLoadingUI::ShowPlayers() {
  const PlayerCamps camps = Players();
  const bool ladder = ArenaMatch::Ins().MatchMode == EMatchMode::EMatchModeLadder;
  // Outside the ladder the labels are emptied, not skipped, so that no score stays from an earlier
  // battle.
  UpdateLabel("LScore", ladder ? MeanScore(camps.own) : "");
  UpdateLabel("RScore", ladder ? MeanScore(camps.others) : "");
  mOwn.Show(camps.own);
  mOthers.Show(camps.others);
}

void ArenaMeleeLoadingUI::LoadResource() {
  ArenaLoadingUI::LoadResource();
  // Once is enough, since the base class does not touch these captions when it reloads.
  for (const char* caption : {"LLabel", "RLabel"}) UpdateActive(caption, false);
}

PlayerCamps ArenaMeleeLoadingUI::Players() const {
  return PlayerCamps::SplitInHalves(ArenaRoster::Ins().ArenaLoadingPlayers);
}
