#include "battle/results/pvp/PlayersTable.h"

#include "battle/results/BattleReportDataManager.h"

#include <algorithm>

void BattleNormalModeAwardLogic::LoadResource() {
  need("FirstPlayer", mBest[0]);
  need("SecondPlayer", mBest[1]);
  need("ThirdPlayer", mBest[2]);
  need("OtherScrollView", mOthers);
}

void BattleNormalModeAwardLogic::ReloadDatas() {
  BattleReportDataManager& reports = BattleReportDataManager::Ins();
  if (!reports.ArenaReportData) return;
  reports.SortReportByKillHeadAndDamage();
  const auto* own = reports.MySelfReprot();
  std::vector<PlayerFacts> others;
  int place = 0;
  for (const auto& report : reports.ArenaReportData->reports) {
    PlayerFacts facts = PlayerFacts::Of(report, ++place, own ? own->camp : 0);
    if (place <= int(mBest.size()))
      mBest[std::size_t(place - 1)]->ReloadDatas(std::move(facts));
    else
      others.push_back(std::move(facts));
  }
  for (int i = 0; i < int(mBest.size()); ++i) mBest[std::size_t(i)]->SetActive(i < place);

  // The list opens where the player finds himself.
  constexpr int kSeen = 6;
  const auto self = std::ranges::find_if(others, &PlayerFacts::own);
  const int at = self == others.end() ? 0 : int(self - others.begin());
  mOthers.Show(std::move(others), &PlayerRow::ReloadDatas, {.startIndex = std::max(0, at - kSeen + 2)});
}
