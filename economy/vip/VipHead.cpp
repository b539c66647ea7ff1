/*
 * Shows the player's level, a bar towards the next one and what is still to be paid for it. LoadUI
 * subscribes Refresh to onVipUpdate and also calls it once, as the event tells only of later
 * changes.
 */
#include "economy/vip/VipHead.h"

#include "base/Format.h"
#include "resources/looks/Players.h"
#include "rules/economy/VipRewards.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/economy/vip/VipDatas.h"
#include "tables/rows_shop.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

void VipHead::LoadUI() {
  VipEvents::Ins().onVipUpdate += {this, &VipHead::Refresh};
  Refresh();
}

void VipHead::Refresh() {
  const std::uint32_t level = VipDatas::Ins().GetVipLv();
  const std::int64_t exp = VipDatas::Ins().GetVipExp();
  const StdVip *row = VipRewards::RowOf(level), *next = VipRewards::RowOf(level + 1);
  UpdateSprite("VipIcon", UICommonUtil::GetNewVipSprite(level));
  UpdateActive("NextVipIcon", next);
  UpdateSprite("NextVipIcon", UICommonUtil::GetNewVipSprite(level + 1));
  const std::int64_t step = row ? row->lvUpNeedExp : 0;
  // `exp` counts from the present level on: 50 of 200 fills a quarter. The bar is full at the
  // highest level, and a step of 0 is never divided by.
  UpdateValue(Part<engine::Slider>("VipBar"), !next || step <= 0 ? 1.0f : float(exp) / float(step));
  if (!next) return UpdateLabel("NeedTip", L("ID_VipHighest"));
  // At least 1 is converted, even if `exp` has already reached the step.
  const std::uint32_t cents = row ? VipRewards::Cents(*row, std::max<std::int64_t>(1, step - exp)) : 0;
  UpdateLabel("NeedTip", Format(L("ID_RechargeMore"), ChargeDatas::Ins().Amount(cents), level + 1));
}
