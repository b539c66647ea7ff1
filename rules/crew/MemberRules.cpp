/*
 * Reads the level, stage and dismissal tables of crew members and answers with experience, prices
 * and returns. The learning functions hand the level table to the templates of Learning.h as a
 * callback, so the cap in ExpAfter also ends their loops. Nothing is kept between calls.
 */
#include "rules/crew/MemberRules.h"

#include "rules/economy/ItemSums.h"
#include "tables/ids.h"
#include "tables/rows_crew.h"
#include "tables/rows_item.h"
#include "tables/store.h"

namespace MemberRules {

std::int64_t ExpAfter(const StdMember& member, int level) {
  const auto* row = GetMetaData<StdMemberLevel>(MemberKey(member.LevelFormulaID, level));
  // 0 ends the loops of the callers, so a missing row or a negative value acts like the highest
  // level.
  return row && level < member.max_level ? std::max<std::int64_t>(0, row->exp) : 0;
}
std::int64_t ExpToHighest(const StdMember& member, const Learning& now) {
  return ::ExpToHighest(now, [&member](int level) { return ExpAfter(member, level); });
}
Learning Learned(const StdMember& member, const Learning& now, std::int64_t exp) {
  // The leading `::` picks the template; without it the name would mean this namespace's own
  // function.
  return ::Learned(now, exp, [&member](int level) { return ExpAfter(member, level); });
}

PromotionPrice PriceOfPromotion(const StdMember& member, int stage) {
  enum { kOnlyOthers = 1, kOnlyBadges = 2 };  // rank_choice
  PromotionPrice price;
  const auto* step = GetMetaData<StdMemberStage>(MemberKey(member.BeginnerFormulaID, stage));
  if (!step || stage >= member.max_stage) return price;
  Items always;
  if (step->Necessity) always.push_back({step->Necessity, step->NecessityNum});
  if (step->membercount1 > 0 && member.rank_choice != kOnlyBadges) {
    // Copied before the badges join `always`, so each way has the necessary item but only one has
    // the badges.
    price.withOthers = always;
    price.others = int(step->membercount1);
  }
  if (step->itemcount > 0 && member.rank_choice != kOnlyOthers) {
    always.push_back({step->itemid, step->itemcount});
    price.withBadges = std::move(always);
  }
  // Some promotions take nothing else.
  if (!price.withBadges && !price.withOthers && !always.empty()) price.withBadges = std::move(always);
  return price;
}

Items ReturnsOfDismissal(const StdMember& member, int level, int stage) {
  Items returns;
  for (const std::int64_t key : {MemberLevelBreak(member, level), MemberStageBreak(member, stage)})
    AddTo(returns, ReturnsOf(GetMetaData<StdBreak>(key), 1));
  return returns;
}

}  // namespace MemberRules
