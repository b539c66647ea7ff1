#pragma once

#include "battle/rules/Prices.h"

struct StdMember;

// What promotes somebody of a crew: badges, or others like him.
struct PromotionPrice {
  std::optional<Items> withBadges;  // none: it can't be had that way
  std::optional<Items> withOthers;  // on top of them
  int others = 0;
};
PromotionPrice PriceOfPromotion(const StdMember& member, int stage);  // from this stage to the next

Items ReturnsOfDismissal(const StdMember& member, int level, int stage);
