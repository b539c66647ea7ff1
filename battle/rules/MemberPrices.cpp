/*
 * Works out from the tables what promoting a crew member costs and what his dismissal returns.
 */
#include "battle/rules/MemberPrices.h"

#include "tables/ids.h"
#include "tables/rows_crew.h"
#include "tables/rows_item.h"
#include "tables/store.h"

PromotionPrice PriceOfPromotion(const StdMember& member, int stage) {
  enum { kOnlyOthers = 1, kOnlyBadges = 2 };  // rank_choice
  PromotionPrice price;
  const auto* step = GetMetaData<StdMemberStage>(MemberKey(member.BeginnerFormulaID, stage));
  // Without a row, or at the last stage, both ways stay empty: no promotion.
  if (!step || stage >= member.max_stage) return price;
  Items always;
  if (step->Necessity) always.push_back({step->Necessity, step->NecessityNum});
  if (step->membercount1 > 0 && member.rank_choice != kOnlyBadges) {
    // Copied before the badges are added below, so whoever pays with others owes only the
    // necessity.
    price.withOthers = always;
    price.others = int(step->membercount1);
  }
  if (step->itemcount > 0 && member.rank_choice != kOnlyOthers) {
    always.push_back({step->itemid, step->itemcount});
    price.withBadges = std::move(always);
  }
  return price;
}

Items ReturnsOfDismissal(const StdMember& member, int level, int stage) {
  Items returns;
  // Level and stage each have their own row of returns; Summed joins both.
  for (const std::int64_t key : {MemberLevelBreak(member, level), MemberStageBreak(member, stage)})
    if (const auto more = ReturnsOf(GetMetaData<StdBreak>(key), 1)) returns.insert(returns.end(), more->begin(), more->end());
  return Summed(returns);
}
