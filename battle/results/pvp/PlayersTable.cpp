#include "battle/results/pvp/PlayersTable.h"

#include "battle/results/BattleReportDataManager.h"

#include <algorithm>

namespace {

std::vector<PlayerFacts> PlayersByPlace() {
  BattleReportDataManager& reports = BattleReportDataManager::Ins();
  reports.SortReportByKillHeadAndDamage();
  const bool endless = reports.ReprotMatchMode == EMatchMode::EMatchModeInfinite;
  const auto* own = endless ? reports.MySelfEndlessReport() : reports.GetTRoleReportByMatchMode();
  std::vector<PlayerFacts> players;
  const auto take = [&](const auto& report) {
    if (!report) return;
    for (const auto& entry : report->reports)
      players.push_back(PlayerFacts::Of(entry, int(players.size()) + 1, own ? own->camp : 0));
  };
  if (endless)
    take(reports.EndlessReportData);
  else if (reports.IsPve())
    take(reports.PVEReportData);
  else
    take(reports.ArenaReportData);
  return players;
}

}  // namespace

void PlayersPanel::Hear(PlayerRow& row) {
  AddWidgetClickCallback(row.GetItemObj(), {row, [this, &row](const Ref<engine::Node>& object) { OnClickEventChat(row.ItemDatas(), object); }});
}

void BattleNormalModeAwardLogic::LoadResource() {
  need("FirstPlayer", mBest[0]);
  need("SecondPlayer", mBest[1]);
  need("ThirdPlayer", mBest[2]);
  need("OtherScrollView", mOthers);
  for (const auto& best : mBest) Hear(*best);
  mOthers.OnNew([this](PlayerRow& row) { Hear(row); });
}

void BattleNormalModeAwardLogic::ReloadDatas() {
  std::vector<PlayerFacts> others = PlayersByPlace();
  const std::size_t best = std::min(others.size(), mBest.size());
  for (std::size_t i = 0; i < best; ++i) mBest[i]->ReloadDatas(others[i]);
  for (std::size_t i = 0; i < mBest.size(); ++i) mBest[i]->SetActive(i < best);
  others.erase(others.begin(), others.begin() + std::ptrdiff_t(best));

  UpdateActive("Heads", !others.empty());

  // The list opens where the player finds himself.
  constexpr int kSeen = 6;
  const auto self = std::ranges::find_if(others, &PlayerFacts::own);
  const int at = self == others.end() ? 0 : int(self - others.begin());
  mOthers.Show(std::move(others), &PlayerRow::ReloadDatas, {.startIndex = std::max(0, at - kSeen + 2)});
}

// ---- the ladder, and melees

void BattleRankModeBattleLogic::LoadResource() {
  need("OwnerScrollView", mMyCamp);
  need("EnemyScrollView", mOtherCamp);
  for (CellList<PlayerRow>* list : {&mMyCamp, &mOtherCamp}) list->OnNew([this](PlayerRow& row) { Hear(row); });
}

void BattleRankModeBattleLogic::ReloadDatas() {
  std::vector<PlayerFacts> all = PlayersByPlace();
  const auto others = std::ranges::stable_partition(all, &PlayerFacts::ownCamp);
  const auto mean = [](std::span<const PlayerFacts> camp) {
    std::int64_t sum = 0;
    for (const PlayerFacts& player : camp) sum += player.ladderScore;
    return std::to_string(camp.empty() ? 0 : sum / std::int64_t(camp.size()));
  };
  UpdateLabel("MyRankmean", mean({all.begin(), others.begin()}));
  UpdateLabel("OtherRankmean", mean({others.begin(), all.end()}));
  mMyCamp.Show(std::vector(all.begin(), others.begin()), &PlayerRow::ReloadDatas);
  mOtherCamp.Show(std::vector(others.begin(), all.end()), &PlayerRow::ReloadDatas);
}

void BattleNormalMvpScoreDetailsUILogic::LoadResource() {
  need("ScoreScrollView", mPlayers);
  mPlayers.OnNew([this](PlayerRow& row) { Hear(row); });
}
void BattleNormalMvpScoreDetailsUILogic::ReloadDatas() { mPlayers.Show(PlayersByPlace(), &PlayerRow::ReloadDatas); }
