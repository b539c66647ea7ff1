#pragma once

#include "rules/crew/Learning.h"
#include "rules/economy/Prices.h"

struct StdMember;

// Learning, promotion and dismissal of crew members, for the server and for the screens.
namespace MemberRules {

inline constexpr std::int64_t kMostMembers = 500;  // of one player, active or not

// From this level to the next; 0: it is the highest. Other games also read the sum of all before, `expTotal`.
std::int64_t ExpAfter(const StdMember& member, int level);
std::int64_t ExpToHighest(const StdMember& member, const Learning& now);
Learning Learned(const StdMember& member, const Learning& now, std::int64_t exp);

// The price of a promotion: badges, or other crew members of the same kind.
struct PromotionPrice {
  std::optional<Items> withBadges;  // none: badges can't be used
  std::optional<Items> withOthers;  // in addition to the members
  int others = 0;
};
PromotionPrice PriceOfPromotion(const StdMember& member, int stage);  // from this stage to the next

Items ReturnsOfDismissal(const StdMember& member, int level, int stage);

}  // namespace MemberRules
