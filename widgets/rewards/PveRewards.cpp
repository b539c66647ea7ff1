/*
 * Fills the reward panel of a mission from its drop texts: one list for the first victory, and for
 * each victory a single best item with a list of the others.
 */
#include "widgets/rewards/PveRewards.h"

#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_match.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/rewards/PveDrops.h"

void PveRewards::LoadUI() {
  need("FirstRewards", mFirst);
  need("RewardScrollView", mEach);
  need("BestPublicItem", mBest);
}

void PveRewards::Show(const StdPveMode& mode, int difficulty) {
  const PVEDataManager& pve = PVEDataManager::Ins();
  std::vector<PublicItemData> first = PveDrops(mode, difficulty, PveVictory::First);
  UpdateActive("First", !first.empty() && pve.IsFirstCompleteByDiff(std::uint32_t(mode.id), difficulty));
  mFirst->RefreshRewardItemInfo(std::move(first));
  // A spent mission hides the rewards of each victory and shows the rest tip instead.
  const bool brings = !pve.IsSpent(std::uint32_t(mode.id));
  UpdateLabel("UI_BattleRewardLabel", L(brings ? "ID_PVECompleteReward" : "ID_PveRestTips"));
  UpdateActive("Each", brings);
  std::vector<PublicItemData> drops = PveDrops(mode, difficulty, PveVictory::Each);
  UpdateActive("Best", !drops.empty());
  if (!drops.empty()) {
    // The first item in the table's text counts as the best. It refers into drops, so it is erased
    // only after mBest has read it; left in, it would appear twice.
    const PublicItemData& best = drops.front();
    mBest->Init(ItemData::CreatItemData(best.ID, best.Count), best.MaxCount, best.CountColor);
    drops.erase(drops.begin());
  }
  mEach->RefreshRewardItemInfo(std::move(drops));
}
