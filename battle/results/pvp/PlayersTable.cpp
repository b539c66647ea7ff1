/*
 * Turns the places of a battle's report into PlayerFacts and lays them out in three ways: cards
 * for the best with a list, two sides with a card each, or a single list. Each table's ReloadDatas
 * first runs that of PlayersPanel, then takes its players from PlayersByPlace and relies on their
 * order. Taps on cards and rows alike go through ListenTo to OnClickEventChat.
 */
#include "battle/results/pvp/PlayersTable.h"

#include <algorithm>

namespace {

// The list opens at the player's own row. `seen`: how many rows fit.
void ShowFromOwn(CellList<PlayerRow>& list, std::vector<PlayerFacts> players, int seen) {
  const auto self = std::ranges::find_if(players, &PlayerFacts::own);
  const int at = self == players.end() ? 0 : int(self - players.begin());
  // With 5 rows in view and the player at index 7, the list starts at 7 - 5 + 2 = 4, so his row is
  // the fourth seen and one more follows. Near the top, or when he isn't in the list, it starts at
  // 0.
  list.Show(std::move(players), &PlayerRow::ReloadDatas, {.startIndex = std::max(0, at - seen + 2)});
}

}  // namespace

std::vector<PlayerFacts> PlayersPanel::PlayersByPlace() const {
  const Shown report = Report();
  std::vector<PlayerFacts> players;
  for (const auto* entry : report.places)
    players.push_back(PlayerFacts::Of(*entry, int(players.size()) + 1, report.own ? report.own->camp : 0));
  NumberTeams(players);
  return players;
}

// What the badges of the best mean, if anybody has one: nobody scores in a battle that ends at once.
void PlayersPanel::ReloadDatas() {
  UpdateActive("MvpDes", std::ranges::any_of(Report().places, [](const auto* player) { return player->mvp > 0; }));
}

void PlayersPanel::ListenTo(PlayerRow& row) {
  // The facts are read at the tap, not when the listener is set, so a row that has been filled
  // anew reports the player it shows now.
  AddWidgetClickCallback(row.GetItemObj(), {row, [this, &row](const Ref<engine::Node>& object) {
                                              OnClickEventChat(row.ItemDatas(), object);
                                            }});
}

void BattleNormalModeAwardLogic::LoadResource() {
  need("FirstPlayer", mBest[0]);
  need("SecondPlayer", mBest[1]);
  need("ThirdPlayer", mBest[2]);
  need("OtherScrollView", mOthers);
  for (const auto& best : mBest) ListenTo(*best);
  mOthers.OnNew([this](PlayerRow& row) { ListenTo(row); });
}

void BattleNormalModeAwardLogic::ReloadDatas() {
  PlayersPanel::ReloadDatas();
  std::vector<PlayerFacts> others = PlayersByPlace();
  // With two players, two cards are filled, the third is hidden and the list stays empty.
  const std::size_t best = std::min(others.size(), mBest.size());
  for (std::size_t i = 0; i < best; ++i) mBest[i]->ReloadDatas(others[i]);
  for (std::size_t i = 0; i < mBest.size(); ++i) mBest[i]->SetActive(i < best);
  // The list goes on behind the cards, from place 4. A player who is on a card isn't found in it,
  // so it opens at the top.
  others.erase(others.begin(), others.begin() + std::ptrdiff_t(best));

  UpdateActive("Heads", !others.empty());

  ShowFromOwn(mOthers, std::move(others), 5);
}

// ---- ladder battles and melees

void BattleRankModeBattleLogic::LoadResource() {
  need("OwnerScrollView", mMyCamp);
  need("EnemyScrollView", mOtherCamp);
  need("MyPlayer", mMyPlayerCard);
  need("OtherPlayer", mOtherPlayerCard);
  for (const auto& card : {mMyPlayerCard, mOtherPlayerCard}) ListenTo(*card);
  for (CellList<PlayerRow>* list : {&mMyCamp, &mOtherCamp}) list->OnNew([this](PlayerRow& row) { ListenTo(row); });
}

void BattleRankModeBattleLogic::ReloadDatas() {
  PlayersPanel::ReloadDatas();
  std::vector<PlayerFacts> all = PlayersByPlace();
  // One player with a ladder score or a change is enough to show the score columns for both sides.
  const bool scored =
      std::ranges::any_of(all, [](const PlayerFacts& one) { return one.ladderScore || one.ladderChange; });
  for (PlayerFacts& one : all) one.scored = scored;
  for (const char* const side : {"OwnColumns", "OtherColumns"})
    UpdateActive(GetUIGameObject(Find<engine::Node>(side), "Score"), scored);
  UpdateActive("Heads", scored);
  // Puts the player's side first and keeps the order by place within each side, which showBest
  // needs. others.begin() is the border between the two.
  const auto others = std::ranges::stable_partition(all, &PlayerFacts::ownCamp);
  // A whole number: 1000 and 1001 give 1000. An empty side gives 0 instead of a division by zero.
  const auto mean = [](std::span<const PlayerFacts> camp) {
    std::int64_t sum = 0;
    for (const PlayerFacts& player : camp) sum += player.ladderScore;
    return std::to_string(camp.empty() ? 0 : sum / std::int64_t(camp.size()));
  };
  UpdateLabel("MyRankmean", mean({all.begin(), others.begin()}));
  UpdateLabel("OtherRankmean", mean({others.begin(), all.end()}));
  const auto showBest = [](PlayerRow& card, std::span<const PlayerFacts> camp) {
    card.SetActive(!camp.empty());
    // The first of a side is its best. He stays in the list below as well.
    if (!camp.empty()) card.ReloadDatas(camp.front());
  };
  showBest(*mMyPlayerCard, {all.begin(), others.begin()});
  showBest(*mOtherPlayerCard, {others.begin(), all.end()});
  ShowFromOwn(mMyCamp, std::vector(all.begin(), others.begin()), 5);
  // The player is never on this side, so there is no row of his to open at.
  mOtherCamp.Show(std::vector(others.begin(), all.end()), &PlayerRow::ReloadDatas);
}

void BattleNormalMvpScoreDetailsUILogic::LoadResource() {
  need("ScoreScrollView", mPlayers);
  mPlayers.OnNew([this](PlayerRow& row) { ListenTo(row); });
}
void BattleNormalMvpScoreDetailsUILogic::ReloadDatas() {
  PlayersPanel::ReloadDatas();
  // This list has room for 8 rows, against 5 in the others.
  ShowFromOwn(mPlayers, PlayersByPlace(), 8);
}
